#include "game/framework/util/Timer.h"

#include <utility>

namespace brawl {

static double Now() { return Time::get_preciseUnscaledTime(); }

Ref<Timer> Timer::Get(Ref<SceneObject> go) {
    Ref<Timer> known = go->GetComponent<Timer>();
    return known ? known : go->AddComponent<Timer>();
}

void Timer::AddTimer(float deltaTime, Callback<float> handler) {
    timerItemList.push_back({deltaTime, std::move(handler), Now()});
}

void Timer::RemoveTimer() {
    std::erase_if(timerItemList, [](const TimerItem& item) { return item.DelayTime <= 0; });
}

void Timer::Start() { preTime = Now(); }

void Timer::Update() {
    for (size_t i = 0; i < timerItemList.size(); ++i) {  // no iterators, because a handler may add timers
        double passed = Now() - timerItemList[i].since;
        if (passed + Time::kRounding < timerItemList[i].DelayTime) continue;
        timerItemList[i].DelayTime = 0;
        std::exchange(timerItemList[i].handler, {})(static_cast<float>(passed));
    }
    RemoveTimer();

    if (isFixedUpdate || Now() - preTime + Time::kRounding < delta) return;
    preTime = Now();
    onUpdate(Time::get_deltaTime());
}

void Timer::FixedStep() {
    if (isFixedUpdate) onUpdate(Time::get_deltaTime());
}

}  // namespace brawl
