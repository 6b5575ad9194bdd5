#pragma once
#include "game/framework/boot/EventManager.h"
#include "game/framework/boot/GameComponent.h"

namespace brawl::GameRuntime {

/// The event bus. Handlers subscribe to the id of an event. Fired events are queued and delivered once per frame,
/// except those of `FireNow`.
class SCRIPT EventComponent : public GameComponent {
public:
    void Created() override;

    void Subscribe(int id, const EventHandler& handler);
    void Unsubscribe(int id, const EventHandler& handler);
    void Fire(Ref<Object> sender, EventArguments arguments);

    // --- Only for external scripts and patches
    int Count();
    bool Check(int id, const EventHandler& handler);
    void SetDefaultHandler(const EventHandler& handler);
    void FireNow(Ref<Object> sender, EventArguments arguments);

private:
    IEventManager* manager = nullptr;
};

}  // namespace brawl::GameRuntime
