/*
 * Stores handlers by event id and delivers events to them. Fire only adds an event to the queue,
 * and Update takes the whole queue and dispatches it, while FireNow dispatches at once. The lock
 * covers the queue but not the handlers, so only Fire and get_Count are meant for other threads.
 */
#include "game/framework/boot/EventManager.h"

#include <algorithm>

#include "engine/scene/Loop.h"

namespace brawl {

BaseEventArgs::~BaseEventArgs() = default;
IEventManager::~IEventManager() = default;
EventManager::EventManager() = default;

int EventManager::get_Count() {
    std::lock_guard guard(lock);
    return static_cast<int>(waiting.size());
}

bool EventManager::Check(int id, const EventHandler& handler) {
    const auto& subscribed = handlers[id];
    return std::find(subscribed.begin(), subscribed.end(), handler) != subscribed.end();
}

// Duplicates are kept. A handler that subscribes twice is called twice, and each Unsubscribe
// removes one of the entries.
void EventManager::Subscribe(int id, const EventHandler& handler) { handlers[id].push_back(handler); }

void EventManager::Unsubscribe(int id, const EventHandler& handler) {
    auto& subscribed = handlers[id];
    auto found = std::find(subscribed.begin(), subscribed.end(), handler);
    if (found != subscribed.end()) subscribed.erase(found);
}

void EventManager::SetDefaultHandler(const EventHandler& handler) { defaultHandler = handler; }

void EventManager::Fire(Ref<Object> sender, EventArguments arguments) {
    // Throws here, where the caller is still known, and not later in Update.
    if (!arguments) engine::NullReference::Throw(typeid(GameEventArgs));
    std::lock_guard guard(lock);
    waiting.push_back({std::move(sender), std::move(arguments)});
}

void EventManager::FireNow(Ref<Object> sender, EventArguments arguments) {
    if (!arguments) engine::NullReference::Throw(typeid(GameEventArgs));
    // Runs the handlers before returning, ahead of events that are still waiting.
    Dispatch({std::move(sender), std::move(arguments)});
}

void EventManager::Update(float, float) {
    std::vector<Event> events;
    {
        std::lock_guard guard(lock);
        if (waiting.empty()) return;
        // Empties the queue and releases the lock before handlers run. A handler can therefore
        // call Fire without a deadlock, and its event waits for the next update.
        events.swap(waiting);
    }
    for (const Event& event : events) Dispatch(event);
}

void EventManager::Dispatch(const Event& event) {
    // A copy, because handlers may subscribe or unsubscribe others.
    std::vector<EventHandler> receivers = handlers[event.arguments->get_ID()];
    if (receivers.empty() && defaultHandler) receivers.push_back(defaultHandler);
    for (const EventHandler& handler : receivers) {
        try {
            handler(event.sender, event.arguments);
        } catch (...) {
            // An exception ends only the handler that threw it. The remaining receivers still get
            // the event.
            engine::Loop::LogException(event.sender.get(), "an event handler");
        }
    }
}

}  // namespace brawl
