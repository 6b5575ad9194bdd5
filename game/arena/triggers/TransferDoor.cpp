/*
 * Passes the name of a touched door to the scene manager, at most once per second and not in the
 * first second after the door appears.
 */
#include "game/arena/triggers/TransferDoor.h"

#include "engine/physics/Rigidbody.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/Layer.h"

namespace brawl {

void TransferDoor::Update() { t += Time::get_deltaTime(); }

void TransferDoor::ContactBegin(const Contact& contact) {
    if (t <= 1 || !contact.rigidbody) return;
    const SceneObject& object = *contact.rigidbody->get_object();
    if (object.get_tag() != "Player" || IsOnLayer(object, Layer::Horde)) return;
    Corvale::ISceneManager::Get().ChangeSceneFromDoor(get_object()->get_name());
    // Several body parts can touch the door shortly after each other, and the reset keeps them
    // from requesting the change again.
    t = 0;
}

}  // namespace brawl
