#pragma once
#include <concepts>
#include <coroutine>
#include <functional>
#include <memory>

#include "engine/types/Script.h"

namespace brawl::engine {

class Component;

// The things that a routine can wait for, for example: `co_await Seconds{2};`
struct NextFrame {};
struct NextFixedStep {};
struct EndOfFrame {};
struct Seconds {
    float seconds;  ///< in game time, which depends on the time scale
};
struct RealSeconds {
    float seconds;  ///< also continues while the game is paused
};
struct Until {
    template <std::invocable F>
    Until(F&& condition) : condition(std::forward<F>(condition)) {
        static_assert(
            std::is_lvalue_reference_v<F> || std::is_trivially_destructible_v<F>,
            "store the lambda in a variable before co_await, because g++ 12 would destroy its captures twice");
    }
    std::function<bool()> condition;  ///< checked once per frame
};

/// A coroutine that runs over several frames. `component->StartRoutine(...)` starts it. All copies of a Routine object
/// refer to the same coroutine.
///
///     Routine HealthHandler::Revive() {
///         co_await Seconds{2};
///         health = 100;
///     }
class SCRIPT Routine {
public:
    struct promise_type;
    struct Run;  // the state of one coroutine, see Routine.cpp

    Routine() = default;
    explicit Routine(std::shared_ptr<Run> run) : run(std::move(run)) {}

    SCRIPT bool get_hasStarted() const;
    SCRIPT bool get_done() const;
    SCRIPT void Stop();
    explicit operator bool() const { return run != nullptr; }
    bool operator==(const Routine&) const = default;

private:
    friend class Routines;
    friend struct RoutineAwaiter;
    std::shared_ptr<Run> run;
};

/// The event, time or condition that a routine is waiting for.
struct Wait {
    enum Kind { Frame, Fixed, Last, Game, Real, Condition, Nested } kind;
    double until = 0;  // for `Frame`, the number of a frame; for `Game` and `Real`, a time in seconds
    std::function<bool()> condition;
    std::shared_ptr<Routine::Run> nested;
};

struct RoutineAwaiter {
    Wait wait;
    bool await_ready() const noexcept { return false; }
    bool await_suspend(std::coroutine_handle<Routine::promise_type> handle);
    void await_resume();  // throws the exception of a nested routine, if there was one
};

struct Routine::promise_type {
    std::weak_ptr<Run> run;

    Routine get_return_object();
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    RoutineAwaiter await_transform(NextFrame);
    RoutineAwaiter await_transform(NextFixedStep);
    RoutineAwaiter await_transform(EndOfFrame);
    RoutineAwaiter await_transform(Seconds);
    RoutineAwaiter await_transform(RealSeconds);
    RoutineAwaiter await_transform(Until);
    RoutineAwaiter await_transform(Routine nested);
};

}  // namespace brawl::engine
