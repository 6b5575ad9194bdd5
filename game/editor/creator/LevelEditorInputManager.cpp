#include "game/editor/creator/LevelEditorInputManager.h"

#include "engine/input/Input.h"

namespace brawl::LevelEditor {

using engine::Input;
using engine::Key;
using engine::TouchPhase;

static bool canMouse = true, canKeyboard = false;
static CallbackList<bool, bool> onChanged;
static Vector2 startScalePosition;

constexpr int kPrimary = 0, kSecondary = 1;

static bool FirstTouchIs(TouchPhase phase) {
    const auto& touches = Input::get_touches();
    return !touches.empty() && touches[0].phase == phase;
}
static bool PinchesWithMouse() { return canMouse && Input::IsHeld(Key::LeftControl) && Input::IsMouseHeld(kPrimary); }

bool LevelEditorInputManager::get_CanUseMouse() { return canMouse; }
bool LevelEditorInputManager::get_CanUseKeyBoard() { return canKeyboard; }

void LevelEditorInputManager::SetNewInputState(bool canUseMouse, bool canUseKeyBoard) {
    canMouse = canUseMouse;
    canKeyboard = canUseKeyBoard;
    onChanged(canMouse, canKeyboard);
}
void LevelEditorInputManager::SetNewKeyboardInputState(bool to) { SetNewInputState(canMouse, to); }
void LevelEditorInputManager::SetNewMouseInputState(bool to) { SetNewInputState(to, canKeyboard); }
void LevelEditorInputManager::AddOnInputStateChangedAction(Callback<bool, bool> action) {
    onChanged.Add(std::move(action));
}
void LevelEditorInputManager::Destruct() { onChanged.Clear(); }

bool LevelEditorInputManager::DidClickPlace() {
    return (canMouse && Input::WasMousePressed(kPrimary)) || FirstTouchIs(TouchPhase::Began);
}
bool LevelEditorInputManager::IsHoldingPlace() {
    return (canMouse && Input::IsMouseHeld(kPrimary)) || FirstTouchIs(TouchPhase::Moved);
}
bool LevelEditorInputManager::DidReleasedMouse() {
    return (canMouse && Input::WasMouseReleased(kPrimary)) || FirstTouchIs(TouchPhase::Ended);
}
bool LevelEditorInputManager::DidClickDelete() { return canMouse && Input::WasMousePressed(kSecondary); }
bool LevelEditorInputManager::IsHoldingDelete() { return canMouse && Input::IsMouseHeld(kSecondary); }

bool LevelEditorInputManager::DidScaleBegan() {
    if (PinchesWithMouse() && Input::WasMousePressed(kPrimary)) {
        startScalePosition = Input::get_mousePosition() - Vector2(500, 0);
        return true;
    }
    const auto& touches = Input::get_touches();
    return touches.size() == 2 && (touches[0].phase == TouchPhase::Began || touches[1].phase == TouchPhase::Began);
}
bool LevelEditorInputManager::IsHoldingScale() { return PinchesWithMouse() || Input::get_touches().size() == 2; }

float LevelEditorInputManager::GetTouchDistance() {
    if (PinchesWithMouse()) return (Input::get_mousePosition() - startScalePosition).get_magnitude();
    const auto& touches = Input::get_touches();
    return touches.size() == 2 ? (touches[0].position - touches[1].position).get_magnitude() : 0;
}

bool LevelEditorInputManager::DidPressSpace() { return canKeyboard && Input::WasPressed(Key::Space); }
bool LevelEditorInputManager::DidPressEscape() { return Input::WasPressed(Key::Escape); }

}  // namespace brawl::LevelEditor
