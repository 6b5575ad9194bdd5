#pragma once
#include <vector>

#include "game/Engine.h"

namespace brawl {

/// Ticks for the scripts that attach it to an object.
class SCRIPT Timer : public Component {
public:
    SCRIPT Callback<float> onUpdate;    ///< gets the length of the frame or of the fixed step, in game seconds
    SCRIPT float delta = 0.032f;        ///< real seconds between two ticks, at least
    SCRIPT bool isFixedUpdate = false;  ///< true: a tick at every fixed step, whatever `delta` is

    /// The object's timer, which is made if there is none.
    SCRIPT static Ref<Timer> Get(Ref<SceneObject> go);
    /// Calls the handler once, after so many real seconds, with the time that has really passed.
    SCRIPT void AddTimer(float deltaTime, Callback<float> handler);
    /// Forgets those whose time has come.
    SCRIPT void RemoveTimer();

    void Start() override;
    void Update() override;
    void FixedStep() override;

private:
    struct TimerItem {
        float DelayTime;
        Callback<float> handler;
        double since;
    };

    double preTime = 0;
    std::vector<TimerItem> timerItemList;
};

}  // namespace brawl
