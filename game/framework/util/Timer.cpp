/*
 * Runs one-time delayed handlers and a repeated `onUpdate` callback. Delays count unscaled time,
 * so slow motion doesn't stretch them. Update marks expired items with a DelayTime of 0, which
 * RemoveTimer then erases.
 */
#include "game/framework/util/Timer.h"

#include <utility>

namespace brawl {

static double GetUnscaledTime() { return Time::get_unscaledTime(); }

Ref<Timer> Timer::Get(Ref<SceneObject> object) {
    Ref<Timer> timer = object->GetComponent<Timer>();
    return timer ? timer : object->AddComponent<Timer>();
}

void Timer::AddTimer(float delaySeconds, Callback<float> handler) {
    timerItemList.push_back({delaySeconds, std::move(handler), GetUnscaledTime()});
}

void Timer::RemoveTimer() {
    std::erase_if(timerItemList, [](const TimerItem& item) { return item.DelayTime <= 0; });
}

void Timer::Start() { preTime = GetUnscaledTime(); }

void Timer::Update() {
    for (size_t i = 0; i < timerItemList.size(); ++i) {  // no iterators, because a handler may add timers
        double passed = GetUnscaledTime() - timerItemList[i].since;
        if (passed + Time::kRounding < timerItemList[i].DelayTime) continue;
        timerItemList[i].DelayTime = 0;
        // The handler is moved out before the call, because a timer added by it may reallocate the
        // list and destroy the running function.
        std::exchange(timerItemList[i].handler, {})(static_cast<float>(passed));
    }
    RemoveTimer();

    if (isFixedUpdate || GetUnscaledTime() - preTime + Time::kRounding < delta) return;
    // Restarts from the current time, so a late frame causes one call, not several.
    preTime = GetUnscaledTime();
    onUpdate(Time::get_deltaTime());
}

void Timer::FixedStep() {
    if (isFixedUpdate) onUpdate(Time::get_deltaTime());
}

}  // namespace brawl
