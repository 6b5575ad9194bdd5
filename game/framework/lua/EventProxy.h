#pragma once
#include "game/framework/boot/EventManager.h"

namespace brawl::GameRuntime {

/// Forwards events of the game to the Lua table "EventManager". Only events that scripts have subscribed to are
/// forwarded.
class SCRIPT EventProxy {
public:
    /// Called when the game starts. Does nothing, but a patch can replace it.
    SCRIPT static void Init();
    SCRIPT static void Subscribe(int id);
    SCRIPT static void Unsubscribe(int id);
    SCRIPT static void EventHandler(Ref<Object> sender, EventArguments args);
    /// Clears the last event. Called once per frame.
    SCRIPT static void Update();

    // Arguments and sender of the last event. Scripts can read them until the next call of `Update`.
    SCRIPT static EventArguments get_LastEventArgs();
    SCRIPT static Ref<Object> get_LastSender();
};

}  // namespace brawl::GameRuntime
