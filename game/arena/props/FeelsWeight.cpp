/*
 * Presses a body down at the points where fighters stand on it. The contact callbacks create or
 * refresh one load per fighter, and FixedStep turns the loads into forces and lets them expire.
 */
#include "game/arena/props/FeelsWeight.h"

#include "engine/physics/Physics.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

constexpr float kFighterMass = 405;
constexpr int kStepsWithoutTouch = 6;

void FeelsWeight::Start() { body = GetComponent<Rigidbody>(); }

void FeelsWeight::ContactBegin(const Contact& contact) { ContactStay(contact); }

void FeelsWeight::ContactStay(const Contact& contact) {
    // The normal points down when something touches from above. The limit of -0.5 accepts slopes
    // up to 60 degrees.
    bool isOnTop = contact.hasPoint && contact.normal.y < -0.5f;
    if (!isOnTop || !contact.rigidbody) return;
    Ref<Controller> fighter = contact.rigidbody->get_object()->get_root()->GetComponent<Controller>();
    if (!fighter || !fighter->info) return;  // snakes can't stand
    if (!fighter->info->isGrounded || fighter->info->isDead || fighter->info->sinceFallen <= 0)
        return;  // the fighter lies on the object
    auto load = std::ranges::find(loads, fighter, &Load::fighter);
    if (load == loads.end()) load = loads.insert(loads.end(), {fighter, {}, 0});
    // Stored in local space, so that the point follows the object while it tilts between contacts.
    load->position = get_object()->InverseTransformPoint(contact.point);
    load->stepsLeft = kStepsWithoutTouch;
}

void FeelsWeight::FixedStep() {
    if (!body) return;  // the body has been removed because the object broke
    // With a share of 0.5, a fighter presses like a mass of 202.5.
    Vector3 weight = engine::Physics::get_gravity() * (kFighterMass * share);
    for (Load& load : loads) body->AddForceAtPosition(weight, get_object()->TransformPoint(load.position));
    // The force is applied before the countdown, so a load set to 6 acts in 7 steps if no contact
    // refreshes it.
    std::erase_if(loads, [](Load& load) { return --load.stepsLeft < 0 || !load.fighter; });
}

}  // namespace brawl
