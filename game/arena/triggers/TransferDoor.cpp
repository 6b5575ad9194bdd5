#include "game/arena/triggers/TransferDoor.h"

#include "engine/physics/Rigidbody.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl {

void TransferDoor::Update() { t += Time::get_deltaTime(); }

void TransferDoor::ContactBegin(const Contact& contact) {
    constexpr int kOpponents = 12;
    if (t <= 1 || !contact.rigidbody) return;
    const SceneObject& who = *contact.rigidbody->get_object();
    if (who.get_tag() != "Player" || who.get_layer() == kOpponents) return;
    Corvale::ISceneManager::Get().ChangeSceneFromDoor(get_object()->get_name());
    t = 0;
}

}  // namespace brawl
