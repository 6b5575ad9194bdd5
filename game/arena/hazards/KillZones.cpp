/*
 * Kills fighters by their position, and marks objects that have left the picture. KillingFloor
 * compares heights in each frame, OffScreenArea reacts to its trigger, and KIllAllOutOfRange acts
 * when GO is called. Both killers measure at the torso and skip fighters without one.
 */
#include "game/arena/hazards/KillZones.h"

#include "engine/physics/Collider.h"
#include "game/arena/Damage.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/AI.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

void KillingFloor::Start() { manager = GameManager::get_Instance(); }

void KillingFloor::Update() {
    if (!manager) return;
    // Copy the list, because fighters are removed from "playersAlive" when they die.
    auto livingFighters = manager->playersAlive;
    for (const Ref<Controller>& fighter : livingFighters) {
        Ref<SceneObject> torso = fighter ? fighter->get_Torso() : nullptr;
        // Fighters without control are skipped, so the floor doesn't damage them again in each
        // frame.
        if (!torso || torso->get_position().y >= get_object()->get_position().y || !fighter->get_HasControl()) continue;
        DealDamage(fighter->get_HeaderHandler(), {.damage = 200, .cause = RecordAttack::kill});
    }
}

void OffScreenArea::TriggerEnter(Ref<Collider> other) {
    Ref<SceneObject> object = other->get_object();
    // Walkable is tested first, so such a part gets the marker even if its root has a Controller.
    bool isSnakePart = bool(object->GetComponent<Walkable>());
    bool isFighterPart = !isSnakePart && object->get_root()->GetComponent<Controller>();
    if (!isFighterPart) VentrelExtension::GetOrAddComponent<IgnorePlayerWhenOffScreen>(object);
}

void KIllAllOutOfRange::GO() {
    constexpr float kRange = 2.2f;
    Ref<Controller> boss;
    // The boss can come last in the search, so the others are collected first and damaged after
    // the loop.
    std::vector<Ref<Controller>> otherFighters;
    for (const Ref<HealthHandler>& health : Scene::FindAll<HealthHandler>()) {
        Ref<Controller> fighter = health->GetComponent<Controller>();
        if (!fighter) continue;
        if (fighter->canFly)
            boss = fighter;
        else
            otherFighters.push_back(fighter);
    }
    // Without a fighter that can fly, nobody is hurt. If there are several, the last one found
    // gets the credit, and none of them is hurt.
    if (!boss) return;
    for (const Ref<Controller>& fighter : otherFighters) {
        Ref<SceneObject> torso = fighter->get_Torso();
        if (torso && Distance(get_object()->get_position(), torso->get_position()) > kRange)
            DealDamage(fighter->get_HeaderHandler(),
                       {.damage = 1000, .damager = boss, .cause = RecordAttack::kill, .isFixed = true});
    }
}

}  // namespace brawl
