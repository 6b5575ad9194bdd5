#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace brawl::engine {

/// Starts all routines, and continues them when what they are waiting for has happened.
class Routines {
public:
    /// Runs the routine up to its first `co_await`. If it throws an exception and no other routine waits for it, the
    /// exception is logged.
    static void Start(const Routine& routine, Ref<Component> owner);
    static void StopAll(const Component& owner);
    /// Continues the routines that wait for this moment in the frame. `Wait::Frame` includes all conditions that are
    /// checked once per frame.
    static void Resume(Wait::Kind moment);
    static void Clear();
};

}  // namespace brawl::engine
