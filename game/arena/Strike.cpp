#include "game/arena/Strike.h"

#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void Strike(const Ref<BodyPart>& limb, const Blow& blow) {
    bool bleeds = blow.direction != Vector3::zero;
    Corvale::ISceneManager::Get().RecordAttack(blow.weapon, blow.cause, blow.isFixed,
                                               bleeds ? limb->get_object()->get_name() : "");
    if (bleeds)
        limb->TakeDamageWithParticle(blow.damage, blow.position, blow.direction, blow.damager, blow.type);
    else
        limb->TakeDamage(blow.damage, blow.damager);
}

void Strike(const Ref<HealthHandler>& fighter, const Blow& blow) {
    Corvale::ISceneManager::Get().RecordAttack(blow.weapon, blow.cause, blow.isFixed, "");
    fighter->TakeDamage(blow.damage, blow.damager, blow.type, false);
}

void Push(const Ref<Rigidbody>& body, Vector3 push, engine::ForceMode mode, const Ref<Controller>& by) {
    if (by && !by->ActsHere()) return;
    engine::AddForce(body, push, mode);
}

}  // namespace brawl
