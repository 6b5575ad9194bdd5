#pragma once
#include <limits>

#include "game/Engine.h"

namespace brawl {

/// Does something when its time has come.
class TimeEvent : public Component {
public:
    float time = 5;  ///< seconds
    engine::EventList timeEvent;
    bool repeat = false;
    float counter = 0;                                            ///< seconds counted so far
    float disableAfter = std::numeric_limits<float>::infinity();  ///< seconds; later nothing happens any more
    bool canOnlyBeCalledOnce = false;                             ///< `Go` does nothing once it has happened

    void Update() override;
    /// Now, and no more after that.
    void Go();
    void Stop();

private:
    void Happen();
    bool called = false;
};

/// Does something once its object has left a part of the arena.
class OutOfBoundsEvent : public Component {
public:
    engine::EventList outOfBoundsEvent;
    Vector2 min, max;  ///< z, then height

    void Update() override;
    void Go();

private:
    bool hasCalledEvent = false;
};

}  // namespace brawl
