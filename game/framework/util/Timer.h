#pragma once
#include <vector>

#include "game/Engine.h"

namespace brawl {

/// Calls a script function regularly, and others once after a delay.
class SCRIPT Timer : public Component {
public:
    SCRIPT Callback<float> onUpdate;    ///< receives the duration of the frame or fixed step, in game seconds
    SCRIPT float delta = 0.032f;        ///< minimum time between two calls of `onUpdate`, in unscaled seconds
    SCRIPT bool isFixedUpdate = false;  ///< true: calls `onUpdate` in each fixed step and ignores `delta`

    /// Returns the timer of an object, and adds it if it doesn't exist.
    SCRIPT static Ref<Timer> Get(Ref<SceneObject> object);
    /// Calls the handler once, after `delaySeconds` unscaled seconds. The handler receives the time that has passed.
    SCRIPT void AddTimer(float delaySeconds, Callback<float> handler);
    /// Removes the handlers that were already called, and those without a delay.
    SCRIPT void RemoveTimer();

    void Start() override;
    void Update() override;
    void FixedStep() override;

private:
    struct TimerItem {
        float DelayTime;  // seconds; 0 after the handler was called
        Callback<float> handler;
        double since;  // unscaled time at which the timer was added
    };

    double preTime = 0;  // unscaled time of the last call of `onUpdate`
    std::vector<TimerItem> timerItemList;
};

}  // namespace brawl
