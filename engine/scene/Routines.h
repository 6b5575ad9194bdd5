#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace brawl::engine {

/// Starts all routines. Continues them when the event that they are waiting for has happened.
class Routines {
public:
    /// Runs the routine up to its first `co_await`. Exceptions are logged, unless another routine waits for this one.
    static void Start(const Routine& routine, Ref<Component> owner);
    static void StopAll(const Component& owner);
    /// Continues the routines that wait for this moment in the frame. `Wait::Frame` also continues routines that wait
    /// for a time or a condition.
    static void Resume(Wait::Kind moment);
    static void Clear();
};

}  // namespace brawl::engine
