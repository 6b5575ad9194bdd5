/*
 * Passes game events on to Lua in two steps: it stores the arguments and the sender in static
 * variables, then tells the script only the event's id. The script fetches the rest through the
 * getters, until `Update` clears both.
 */
#include "game/framework/lua/EventProxy.h"

#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaServiceInterfaces.h"

namespace brawl::GameRuntime {

static EventArguments last_event_args_;
static Ref<Object> last_sender_;
static ILuaEventManager lua_event_manager_;

/// Returns the handler for all events. It is always the same object, so that `Unsubscribe` can find it.
static const brawl::EventHandler& GetSharedHandler() {
    static const brawl::EventHandler kHandler = [](Ref<Object> sender, EventArguments args) {
        EventProxy::EventHandler(sender, args);
    };
    return kHandler;
}

void EventProxy::Init() {}
void EventProxy::Subscribe(int id) { GameEntry::Event->Subscribe(id, GetSharedHandler()); }
void EventProxy::Unsubscribe(int id) { GameEntry::Event->Unsubscribe(id, GetSharedHandler()); }

void EventProxy::EventHandler(Ref<Object> sender, EventArguments args) {
    if (!args) engine::NullReference::Throw(typeid(GameEventArgs));
    // Stored before the script is called, because its handlers read these values. An event that is
    // forwarded during such a handler replaces them.
    last_event_args_ = args;
    last_sender_ = sender;
    // Looked up at the first event and then kept, so a table that replaces "EventManager" later
    // isn't noticed here.
    if (!lua_event_manager_) lua_event_manager_ = ILuaEventManager::Get();
    lua_event_manager_.FireFromCSharp(args->get_ID());
}

void EventProxy::Update() {
    last_event_args_ = nullptr;
    last_sender_ = nullptr;
}

EventArguments EventProxy::get_LastEventArgs() { return last_event_args_; }
Ref<Object> EventProxy::get_LastSender() { return last_sender_; }

}  // namespace brawl::GameRuntime
