#include "game/match/menus/MenuFocus.h"

#include <algorithm>

#include "engine/canvas/Button.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Text.h"
#include "engine/input/Input.h"
#include "game/match/menus/OptionsButton.h"
#include "game/match/menus/PauseManager.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

using engine::EventSystem;

static void SetFocus(Ref<SceneObject> to) {
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(to);
}

static Ref<SceneObject> GetFocus() {
    Ref<EventSystem> events = EventSystem::get_current();
    return events ? events->get_selected() : nullptr;
}

// --- SelectMe

void SelectMe::Created() { pause = get_object()->get_root()->GetComponent<PauseManager>(); }

bool SelectMe::IsOnOpenPanel() {
    const std::string name = get_name();
    bool isMapOpen = pause->get_isMapOpen();
    if (name == "OptionsButton") return pause->isInOptionsMenu && !isMapOpen;
    if (name == "Play") return !pause->isInOptionsMenu && !isMapOpen;
    return name == "BackButtonMap" && isMapOpen;
}

void SelectMe::Update() {
    if (!pause || pause->sinceTransition <= 0.5f || !PauseManager::isPaused || GetFocus() || !IsOnOpenPanel()) return;
    for (const std::shared_ptr<engine::Gamepad>& pad : engine::Input::get_gamepads()) {
        float push = std::max(pad->get_leftStick().get_magnitude(), pad->get_rightStick().get_magnitude());
        if (!pad->get_anyButton() && push <= 0.1f) continue;
        Select();
        PauseManager::usedKeyboard = false;
    }
}

void SelectMe::Select() {
    if (pause) pause->sinceTransition = 0;
    StartRoutine(MoveFocusToThisButton());
}

Routine SelectMe::MoveFocusToThisButton() {
    SetFocus(nullptr);
    co_await EndOfFrame{};
    SetFocus(get_object());
}

// --- ArrowHandler

void ArrowHandler::Created() {
    codeAnim = GetComponent<CodeAnimation>();
    pause = get_object()->get_root()->GetComponent<PauseManager>();
}

/// Lets the player reach this arrow from every option by pushing the stick to the side.
void ArrowHandler::Start() {
    Ref<engine::Selectable> own = GetComponent<engine::Selectable>();
    Ref<SceneObject> panel = get_object()->get_parent()->get_parent();
    for (const Ref<OptionsButton>& option : panel->GetComponentsInChildren<OptionsButton>(true))
        if (Ref<engine::Selectable> control = option->GetComponent<engine::Selectable>())
            (right ? control->right : control->left) = own;
}

void ArrowHandler::Update() {
    Ref<SceneObject> focused = GetFocus();
    Ref<OptionsButton> option = focused ? focused->GetComponent<OptionsButton>() : nullptr;
    if (right && lastOptionsButton)
        get_object()->get_parent()->set_position(lastOptionsButton->get_object()->GetChild(0)->get_position());
    if (option) lastOptionsButton = option;
    if (focused == get_object()) StartRoutine(SelectValueInArrowDirection());
}

Routine ArrowHandler::SelectValueInArrowDirection() {
    if (pause) pause->sinceTransition = 0;
    SetFocus(nullptr);
    if (!lastOptionsButton) co_return;
    co_await EndOfFrame{};
    if (!lastOptionsButton) co_return;
    SetFocus(lastOptionsButton->get_object());
    if (lastOptionsButton->get_Locked()) co_return;
    if (right)
        lastOptionsButton->MoveIndexRight();
    else
        lastOptionsButton->MoveIndexLeft();
    if (codeAnim) codeAnim->Play();
}

// --- ConstrainSelectionToChildren

void ConstrainSelectionToChildren::Update() {
    Ref<SceneObject> focused = GetFocus();
    if (!isActive || !focused) return;
    if (focused->GetComponentInParent<ConstrainSelectionToChildren>())
        lastAcceptedGameObject = focused;
    else
        Select(lastAcceptedGameObject);
}

void ConstrainSelectionToChildren::Select(Ref<SceneObject> go) { StartRoutine(MoveFocusTo(go)); }

Routine ConstrainSelectionToChildren::MoveFocusTo(Ref<SceneObject> go) {
    SetFocus(nullptr);
    co_await EndOfFrame{};
    SetFocus(go);
}

// --- GunButtonUI

void GunButtonUI::Init(const std::string& weaponName, int index, Callback<std::string, int> onChosen) {
    m_WeaponName = weaponName;
    m_WeaponIndex = index;
    if (Ref<engine::Text> label = GetComponentInChildren<engine::Text>()) {
        label->text = weaponName;
        std::transform(weaponName.begin(), weaponName.end(), label->text.begin(),
                       [](unsigned char letter) { return static_cast<char>(std::toupper(letter)); });
    }
    GetComponent<engine::Button>()->onClick.AddListener([this, onChosen] { onChosen(m_WeaponName, m_WeaponIndex); });
}

}  // namespace brawl
