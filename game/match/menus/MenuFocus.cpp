/*
 * Moves the focus between buttons and turns focus on an arrow into a change of value. SelectMe and
 * ConstrainSelectionToChildren both clear the focus, wait for the end of the frame and then set
 * the new one. ArrowHandler remembers the last unlocked button with a value. When the arrow itself
 * gets the focus, it returns the focus to that button and sends it a step of 1 or -1. GunButtonUI
 * is independent of this and passes its weapon to a callback.
 */
#include "game/match/menus/MenuFocus.h"

#include <algorithm>

#include "engine/canvas/Button.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Text.h"
#include "game/match/menus/OptionsButton.h"
#include "game/match/menus/PauseManager.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

using engine::EventSystem;

// Passing null clears the focus. Without an event system, nothing happens.
static void SetFocus(Ref<SceneObject> to) {
    if (Ref<EventSystem> events = EventSystem::get_current()) events->set_selected(to);
}

static Ref<SceneObject> GetFocus() {
    Ref<EventSystem> events = EventSystem::get_current();
    return events ? events->get_selected() : nullptr;
}

// --- SelectMe

void SelectMe::Created() { pause = get_object()->get_root()->GetComponent<PauseManager>(); }

void SelectMe::Select() {
    if (pause) pause->sinceTransition = 0;
    StartRoutine(MoveFocusToThisButton());
}

Routine SelectMe::MoveFocusToThisButton() {
    // Clearing the focus first means that the button receives it anew, even if it already had it.
    SetFocus(nullptr);
    co_await EndOfFrame{};
    SetFocus(get_object());
}

// --- ArrowHandler

static bool IsLocked(const engine::Button& button) {
    // A button without an OptionsButton counts as unlocked.
    Ref<OptionsButton> option = button.GetComponent<OptionsButton>();
    return option && option->get_Locked();
}

void ArrowHandler::Created() {
    codeAnim = GetComponent<CodeAnimation>();
    pause = get_object()->get_root()->GetComponent<PauseManager>();
}

/// Plays the arrow's animation whenever a value changes in its direction. Each row also has its own, white arrows. A
/// click on one of them selects the row and presses this arrow.
void ArrowHandler::Start() {
    Ref<SceneObject> panel = get_object()->get_parent()->get_parent();
    for (const Ref<engine::Button>& button : panel->GetComponentsInChildren<engine::Button>(true)) {
        // Only buttons that already have a listener are treated as value buttons, so they must
        // register before this runs. OptionsButton does so in Created.
        if (button->onValueStep.get_empty()) continue;
        // A step of 1 plays the right arrow's animation and a step of -1 the left one's, whatever
        // caused the step.
        button->onValueStep.Add({this, "OnValueStep", [this, button](int step) {
                                     if (codeAnim && (step > 0) == right && !IsLocked(*button)) codeAnim->Play();
                                 }});
        if (Ref<SceneObject> rowArrow = button->get_object()->get_parent()->Find("arrows/" + get_name()))
            rowArrow->GetComponent<engine::Button>()->onClick.AddListener({this, "OnRowArrowClick", [this, button] {
                                                                               // Getting the focus counts as the press: the next
                                                                               // Update finds this arrow focused and starts the
                                                                               // step.
                                                                               lastOptionsButton = button;
                                                                               SetFocus(get_object());
                                                                           }});
    }
}

void ArrowHandler::Update() {
    constexpr Vector3 kHidden(0, -1000, 0);  // below the screen
    Ref<SceneObject> focused = GetFocus();
    Ref<engine::Button> button = focused ? focused->GetComponent<engine::Button>() : nullptr;
    // The option may have been locked because the player has joined an online match.
    if (lastOptionsButton && IsLocked(*lastOptionsButton)) lastOptionsButton = nullptr;
    // The position follows the button remembered in the previous frame, because a newly focused
    // one is stored only below.
    if (right)
        get_object()->get_parent()->set_position(
            lastOptionsButton ? lastOptionsButton->get_object()->GetChild(0)->get_position() : kHidden);
    // Buttons without a value don't replace the remembered one. It must survive the moment when
    // the focus moves to an arrow.
    if (button && !button->onValueStep.get_empty() && !IsLocked(*button)) lastOptionsButton = button;
    if (focused == get_object()) StartRoutine(SelectValueInArrowDirection());
}

Routine ArrowHandler::SelectValueInArrowDirection() {
    if (pause) pause->sinceTransition = 0;
    // Without this, each further Update would find the arrow still focused and start another step.
    SetFocus(nullptr);
    if (!lastOptionsButton) co_return;
    co_await EndOfFrame{};
    // Checked again because Update may have forgotten the button during the wait, if its option
    // became locked.
    if (!lastOptionsButton) co_return;
    SetFocus(lastOptionsButton->get_object());
    lastOptionsButton->onValueStep(right ? 1 : -1);
}

// --- ConstrainSelectionToChildren

void ConstrainSelectionToChildren::Update() {
    Ref<SceneObject> focused = GetFocus();
    // An empty focus is left alone. This is also the state while MoveFocusTo waits, so the wait
    // doesn't start another move.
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
        // The copy gives the label the right length, and transform then overwrites it letter by
        // letter. The callback still gets the name in its original case.
        label->text = weaponName;
        std::transform(weaponName.begin(), weaponName.end(), label->text.begin(),
                       [](unsigned char letter) { return static_cast<char>(std::toupper(letter)); });
    }
    GetComponent<engine::Button>()->onClick.AddListener([this, onChosen] { onChosen(m_WeaponName, m_WeaponIndex); });
}

}  // namespace brawl
