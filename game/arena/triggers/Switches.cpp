#include "game/arena/triggers/Switches.h"

#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

void EnableAfterFrame::Start() { StartRoutine(Show()); }

Routine EnableAfterFrame::Show() {
    co_await EndOfFrame{};
    if (obj) obj->SetActive(true);
}

void EnableAll::Created() {
    for (const Ref<EnableOnAwake>& marked : GetComponentsInChildren<EnableOnAwake>(true))
        marked->get_object()->SetActive(true);
}

void EnableObjectsOnAwake::Created() {
    for (const Ref<SceneObject>& object : objects)
        if (object) object->SetActive(true);
}

void EnableComponent::Enable() {
    if (component) component->set_enabled(true);
}
void EnableComponent::Disable() {
    if (component) component->set_enabled(false);
}

void EnableObjectEvent::Enable() {
    if (obj) obj->SetActive(true);
}
void EnableObjectEvent::Disable() {
    if (obj) obj->SetActive(false);
}

void DisableIfNetwork::Enabled() { Check(); }
void DisableIfNetwork::Check() {
    bool staysHere = mDisableIfClientOnly && MapInfoSyncableBase::get_m_NetworkControl();
    get_object()->SetActive(!MatchmakingHandler::get_IsNetworkMatch() || staysHere);
}

void SetRandomEnabledObjects::Update() {
    counter -= Time::get_deltaTime();
    if (counter < 0) ChangeMode();
}

void SetRandomEnabledObjects::ChangeMode() {
    counter = static_cast<float>(Random::Whole(10, 20));
    for (const Ref<SceneObject>& child : get_object()->get_children()) child->SetActive(false);
    for (const Ref<SceneObject>& child : get_object()->get_children())
        if (Random::Range(0, 1) > 0.9f) child->SetActive(true);
}

}  // namespace brawl
