/*
 * Makes the event manager module available as a component. Each method passes its call on to the
 * module, so the queue and the handlers live there and not in this object.
 */
#include "game/framework/boot/EventComponent.h"

namespace brawl::GameRuntime {

void EventComponent::Created() {
    GameComponent::Created();
    // GameModuleManager creates the module on the first request and owns it. The other methods
    // need this pointer, so they can't be called before Created.
    manager = &GameModuleManager::GetModule<IEventManager>();
}

int EventComponent::Count() { return manager->get_Count(); }
bool EventComponent::Check(int id, const EventHandler& handler) { return manager->Check(id, handler); }
void EventComponent::Subscribe(int id, const EventHandler& handler) { manager->Subscribe(id, handler); }
void EventComponent::Unsubscribe(int id, const EventHandler& handler) { manager->Unsubscribe(id, handler); }
void EventComponent::SetDefaultHandler(const EventHandler& handler) { manager->SetDefaultHandler(handler); }
void EventComponent::Fire(Ref<Object> sender, EventArguments arguments) {
    manager->Fire(std::move(sender), std::move(arguments));
}
void EventComponent::FireNow(Ref<Object> sender, EventArguments arguments) {
    manager->FireNow(std::move(sender), std::move(arguments));
}

}  // namespace brawl::GameRuntime
