/*
 * Answers the level editor's questions about clicks, drags and pinches by merging the mouse, the
 * keyboard and the engine's touch list. The enabled flags, the callbacks and the pinch start are
 * static, so all callers share them. Both single-device setters go through SetNewInputState, so
 * callbacks receive the complete pair of flags. The flags don't affect touches. For a mouse pinch,
 * DidScaleBegan must run when the button goes down, because GetTouchDistance measures from the
 * point stored there.
 */
#include "game/editor/creator/LevelEditorInputManager.h"

#include "engine/input/Input.h"

namespace brawl::LevelEditor {

using engine::Input;
using engine::Key;
using engine::TouchPhase;

static bool isMouseEnabled = true, isKeyboardEnabled = false;
static CallbackList<bool, bool> inputStateCallbacks;
static Vector2 startScalePosition;

constexpr int kLeftButton = 0, kRightButton = 1;

// Checks for an empty list before reading the first touch. Further fingers don't count for
// placing.
static bool IsFirstTouchInPhase(TouchPhase phase) {
    const auto& touches = Input::get_touches();
    return !touches.empty() && touches[0].phase == phase;
}
// The place queries don't look at Control, so they are also true during such a drag.
static bool IsPinchingWithMouse() {
    return isMouseEnabled && Input::IsHeld(Key::LeftControl) && Input::IsMouseHeld(kLeftButton);
}

bool LevelEditorInputManager::get_CanUseMouse() { return isMouseEnabled; }
bool LevelEditorInputManager::get_CanUseKeyBoard() { return isKeyboardEnabled; }

void LevelEditorInputManager::SetNewInputState(bool canUseMouse, bool canUseKeyBoard) {
    isMouseEnabled = canUseMouse;
    isKeyboardEnabled = canUseKeyBoard;
    // Runs after both flags are stored, so the getters already return the new values. It also runs
    // if neither flag has changed.
    inputStateCallbacks(isMouseEnabled, isKeyboardEnabled);
}
void LevelEditorInputManager::SetNewKeyboardInputState(bool canUseKeyBoard) {
    SetNewInputState(isMouseEnabled, canUseKeyBoard);
}
void LevelEditorInputManager::SetNewMouseInputState(bool canUseMouse) {
    SetNewInputState(canUseMouse, isKeyboardEnabled);
}
void LevelEditorInputManager::AddOnInputStateChangedAction(Callback<bool, bool> action) {
    inputStateCallbacks.Add(std::move(action));
}
void LevelEditorInputManager::Destruct() { inputStateCallbacks.Clear(); }

bool LevelEditorInputManager::DidClickPlace() {
    return (isMouseEnabled && Input::WasMousePressed(kLeftButton)) || IsFirstTouchInPhase(TouchPhase::Began);
}
bool LevelEditorInputManager::IsHoldingPlace() {
    return (isMouseEnabled && Input::IsMouseHeld(kLeftButton)) || IsFirstTouchInPhase(TouchPhase::Moved);
}
bool LevelEditorInputManager::DidReleasedMouse() {
    return (isMouseEnabled && Input::WasMouseReleased(kLeftButton)) || IsFirstTouchInPhase(TouchPhase::Ended);
}
bool LevelEditorInputManager::DidClickDelete() { return isMouseEnabled && Input::WasMousePressed(kRightButton); }
bool LevelEditorInputManager::IsHoldingDelete() { return isMouseEnabled && Input::IsMouseHeld(kRightButton); }

bool LevelEditorInputManager::DidScaleBegan() {
    if (IsPinchingWithMouse() && Input::WasMousePressed(kLeftButton)) {
        // The offset makes the distance start at 500 instead of 0. For example, a drag that begins
        // at x = 800 stores 300, and moving to x = 900 gives a distance of 600.
        startScalePosition = Input::get_mousePosition() - Vector2(500, 0);
        return true;
    }
    const auto& touches = Input::get_touches();
    // Either finger may start the pinch, since the two rarely land at the same moment. A third
    // finger makes this false.
    return touches.size() == 2 && (touches[0].phase == TouchPhase::Began || touches[1].phase == TouchPhase::Began);
}
bool LevelEditorInputManager::IsHoldingScale() { return IsPinchingWithMouse() || Input::get_touches().size() == 2; }

float LevelEditorInputManager::GetTouchDistance() {
    if (IsPinchingWithMouse()) return (Input::get_mousePosition() - startScalePosition).get_magnitude();
    const auto& touches = Input::get_touches();
    // Callers that divide by the distance must expect 0 when there is no pinch.
    return touches.size() == 2 ? (touches[0].position - touches[1].position).get_magnitude() : 0;
}

bool LevelEditorInputManager::DidPressSpace() { return isKeyboardEnabled && Input::WasPressed(Key::Space); }
// Ignores the keyboard flag, so Escape still works while the keyboard is disabled.
bool LevelEditorInputManager::DidPressEscape() { return Input::WasPressed(Key::Escape); }

}  // namespace brawl::LevelEditor
