#pragma once
#include "game/framework/boot/EventManager.h"

namespace brawl::GameRuntime {

/// Hands the game's events on to the scripts' table "EventManager", for those events that scripts asked for.
class SCRIPT EventProxy {
public:
    /// Called when the game starts. Nothing to do; a place for patches.
    SCRIPT static void Init();
    SCRIPT static void Subscribe(int id);
    SCRIPT static void Unsubscribe(int id);
    SCRIPT static void EventHandler(Ref<Object> sender, EventArguments args);
    /// Forgets the last event. Once per frame.
    SCRIPT static void Update();

    // Scripts read these while they hear of an event, or later in the same frame.
    SCRIPT static EventArguments get_LastEventArgs();
    SCRIPT static Ref<Object> get_LastSender();
};

}  // namespace brawl::GameRuntime
