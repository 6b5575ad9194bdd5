/*
 * Keeps the crown on its owner's head by copying the head's pose in each LateUpdate. SetNewKing
 * chooses the head and activates the object of the current level.
 */
#include "game/match/flow/Crown.h"

#include "engine/console/Log.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void Crown::Start() { HideAll(); }

void Crown::LateUpdate() {
    if (!target) return HideAll();  // hide the crown until the next fighter wins it
    get_object()->set_pose({target->get_position(), target->get_rotation()});
    bool isVisible = target->get_activeInHierarchy();  // the fighter may be hidden, and the crown with it
    // Scale 0 hides the crown without changing which level is active, so it reappears together
    // with the fighter.
    get_object()->set_localScale(Vector3(1, 1, 1) * (isVisible ? 1.0f : 0.0f));
}

void Crown::SetNewKing(Ref<Controller> character, bool) {
    if (!character) return;
    target = FindPart<HeadRenderer>(character->get_object());
    crownBarrer = character;
    if (crownLevel >= 0 && crownLevel < static_cast<int>(crownLevels.size())) crownLevels[crownLevel]->SetActive(true);
}

void Crown::HideAll() {
    for (const Ref<SceneObject>& level : crownLevels)
        if (level) level->SetActive(false);
}

void Crown::ResetKing() {
    crownLevel = 0;
    SetCrownLevel(0);
}

void Crown::SetCrownLevel(int index) {
    if (crownLevels.empty()) return;
    // With three levels, index 3 leads to ResetKing, which calls back with 0, and that is in
    // range. The check for an empty list must come first: without levels, 0 >= 0 would make both
    // functions call each other endlessly.
    if (index >= static_cast<int>(crownLevels.size())) return ResetKing();
    HideAll();
    if (index == static_cast<int>(crownLevels.size()) - 1) BeKing();
}

void Crown::BeKing() { engine::Log::Info("IS KING"); }
Routine Crown::ChangeOwner() { co_await Seconds{1}; }

}  // namespace brawl
