#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"

namespace brawl::engine {

/// Resumes routines when what they wait for has come.
class Routines {
public:
    /// Runs the first step at once. Errors of a routine that nobody waits for are logged.
    static void Start(const Routine& routine, Ref<Component> owner);
    static void StopAll(const Component& owner);
    /// `Wait::Frame` stands for all waits that are asked once per frame.
    static void Resume(Wait::Kind moment);
    static void Clear();
};

}  // namespace brawl::engine
