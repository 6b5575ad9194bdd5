#pragma once
#include <limits>

#include "game/Engine.h"

namespace brawl {

/// Invokes an event list after a number of seconds.
class TimeEvent : public Component {
public:
    float time = 5;  ///< seconds until the event
    engine::EventList timeEvent;
    bool repeat = false;
    float counter = 0;                                            ///< seconds since the start or the last event
    float disableAfter = std::numeric_limits<float>::infinity();  ///< no events after this number of seconds
    bool canOnlyBeCalledOnce = false;                             ///< true: after one event, Go only stops the timer

    void Update() override;
    /// Invokes the event immediately, and stops the timer.
    void Go();
    void Stop();

private:
    void InvokeEvent();
    bool called = false;
};

/// Invokes an event list when its object leaves a rectangular area of the arena.
class OutOfBoundsEvent : public Component {
public:
    engine::EventList outOfBoundsEvent;
    Vector2 min, max;  ///< corners of the area; x contains the z coordinate, and y the height

    void Update() override;
    void Go();

private:
    bool hasCalledEvent = false;
};

}  // namespace brawl
