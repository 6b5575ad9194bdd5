/*
 * Runs repeated actions against the clock of a timer that is set from outside. `AddTick` plans the
 * first call one interval ahead, and `Update` calls the ticks that are due and plans their next
 * call. Killing a tick just marks it as invalid; the next pass of `Update` skips it and then
 * removes it from the list.
 */
#include "game/framework/boot/TickSystem.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/scene/Loop.h"
#include "game/framework/boot/GameException.h"

namespace brawl {

GameTick::GameTick() = default;
GameTick::~GameTick() = default;
void GameTick::OnTick() {}
void GameTick::Kill() { is_valid_ = false; }
bool GameTick::IsValid() const { return is_valid_; }
void GameTick::SetValid(bool to) { is_valid_ = to; }
const std::string& GameTick::GetTickName() const { return tick_name_; }
void GameTick::SetTickName(const std::string& to) { tick_name_ = to; }
uint32_t GameTick::GetInterval() const { return interval_; }
void GameTick::SetInterval(uint32_t milliseconds) { interval_ = milliseconds; }
uint64_t GameTick::GetNextTickTime() const { return next_tick_time_; }
void GameTick::SetNextTickTime(uint64_t milliseconds) { next_tick_time_ = milliseconds; }

ITimer::~ITimer() = default;
ITickSystem::~ITickSystem() = default;
TickSystem::TickSystem() = default;

ITimer* TickSystem::GetTimer() { return timer; }
void TickSystem::SetTimer(ITimer* newTimer) { timer = newTimer; }

void TickSystem::SetFrameTime(uint32_t time) {
    if (time == 0)
        throw GameException(fmt::format("TickSystem::SetFrameTime frame_time must larger than 1 '{}'.", time));
}

void TickSystem::AddTick(std::shared_ptr<GameTick> tick, uint32_t milliseconds, const std::string& name) {
    if (!tick) throw GameException("TickSystem::AddTick tick should not be null.");
    if (name.empty()) throw GameException("TickSystem::AddTick tick_name should not be empty or null.");
    // An interval of 0 becomes 1, so that the next planned time is later than the current one.
    tick->SetInterval(std::max(milliseconds, 1u));
    tick->SetTickName(name);
    // Without a timer the plan starts at 0, so the tick may be due as soon as a timer is set.
    tick->SetNextTickTime((timer ? timer->GetTime() : 0) + tick->GetInterval());
    tick->SetValid(true);
    ticks.push_back(std::move(tick));
}

void TickSystem::Update(float, float) {
    if (!timer || ticks.empty()) return;
    uint64_t now = timer->GetTime();
    // Uses an index and reads the size again in each round, because `OnTick` may add ticks and so
    // move the vector's storage. The copied pointer keeps the running tick alive meanwhile.
    for (size_t i = 0; i < ticks.size(); ++i) {
        std::shared_ptr<GameTick> tick = ticks[i];
        if (!tick->IsValid() || tick->GetNextTickTime() > now) continue;
        // The next time is based on the planned time instead of the current time, so that small delays don't add up.
        // Calls that were missed in a long pause are skipped.
        uint64_t next = tick->GetNextTickTime() + tick->GetInterval();
        // With an interval of 50 and a planned time of 100, a call at 120 plans 150. A call at 300
        // plans 350, because 150 has already passed.
        tick->SetNextTickTime(next > now ? next : now + tick->GetInterval());
        try {
            tick->OnTick();
        } catch (...) {
            // A failing tick doesn't stop the others. It stays valid and is called again after its
            // interval.
            engine::Loop::LogException(nullptr, "tick " + tick->GetTickName());
        }
    }
    std::erase_if(ticks, [](const auto& tick) { return !tick->IsValid(); });
}

}  // namespace brawl
