#pragma once
#include <string>
#include <vector>

#include "game/framework/boot/GameModuleManager.h"

namespace brawl {

/// Base class for an action that is repeated at regular intervals until `Kill` is called.
class GameTick {
public:
    GameTick();
    virtual ~GameTick();
    virtual void OnTick();
    void Kill();

    bool IsValid() const;
    void SetValid(bool to);
    const std::string& GetTickName() const;
    void SetTickName(const std::string& to);
    uint32_t GetInterval() const;
    void SetInterval(uint32_t milliseconds);
    uint64_t GetNextTickTime() const;
    void SetNextTickTime(uint64_t milliseconds);

private:
    uint32_t interval_ = 0;
    uint64_t next_tick_time_ = 0;
    bool is_valid_ = false;
    std::string tick_name_;
};

class ITimer {
public:
    virtual ~ITimer();
    virtual uint64_t GetTime() = 0;
    virtual uint64_t GetElapseTime() = 0;
};

class ITickSystem {
public:
    virtual ~ITickSystem();
    virtual ITimer* GetTimer() = 0;
    virtual void SetTimer(ITimer* newTimer) = 0;
    /// Throws a GameException if `time` is 0. Has no other effect, because the timer sets the length of a frame.
    virtual void SetFrameTime(uint32_t time) = 0;
    virtual void AddTick(std::shared_ptr<GameTick> tick, uint32_t milliseconds, const std::string& name) = 0;
};

/// Calls the `OnTick` function of each tick when its interval has passed. Intervals are in milliseconds.
class TickSystem : public GameModule, public ITickSystem {
public:
    TickSystem();
    ITimer* GetTimer() override;
    void SetTimer(ITimer* newTimer) override;
    void SetFrameTime(uint32_t time) override;
    void AddTick(std::shared_ptr<GameTick> tick, uint32_t milliseconds, const std::string& name) override;
    void Update(float scaledSeconds, float unscaledSeconds) override;

private:
    ITimer* timer = nullptr;
    std::vector<std::shared_ptr<GameTick>> ticks;
};

}  // namespace brawl
