/*
 * Runs coroutines in steps across frames. Starting a routine puts its Run into `active` and steps
 * it to its first wait; each co_await turns its operand into a Wait, which the awaiter stores in
 * the Run. Routines::Resume compares these waits with the current moment, frame or time and steps
 * the routines that are ready. A routine that waits for another one isn't polled, but stepped by
 * Finish of the nested routine. Finished entries stay in `active` until the pass for Wait::Last
 * removes them.
 */
#include "engine/scene/Routine.h"

#include <algorithm>
#include <exception>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

// Owned by Routine objects, by `active` and by the Wait of an outer routine. The promise and
// `waiter` hold weak pointers, so a coroutine frame doesn't keep its own Run alive.
struct Routine::Run {
    std::coroutine_handle<promise_type> handle;
    Ref<Component> owner;
    Wait wait{Wait::Frame};
    std::weak_ptr<Run> waiter;  // the routine that waits until this one has finished
    std::exception_ptr error;
    bool started = false, stepping = false, stopped = false, done = false;

    explicit Run(std::coroutine_handle<promise_type> handle) : handle(handle) {}
    Run(const Run&) = delete;
    ~Run() {
        if (handle) handle.destroy();
    }
};

namespace {

using Run = Routine::Run;
std::vector<std::shared_ptr<Run>> active;  // in the order in which they were started

void Step(const std::shared_ptr<Run>& run);

// Destroying the frame also destroys the routine's local variables. The exception survives,
// because it is kept in the Run: a waiting routine rethrows it in await_resume, otherwise it is
// logged.
void Finish(const std::shared_ptr<Run>& run) {
    run->done = true;
    run->handle.destroy();
    run->handle = nullptr;
    auto waiter = run->waiter.lock();
    if (waiter && !waiter->done) {
        if (!waiter->stepping) Step(waiter);  // if it is just starting this routine, it continues anyway
    } else if (run->error) {
        try {
            std::rethrow_exception(run->error);
        } catch (...) {
            Loop::LogException(run->owner.get(), "a routine");
        }
    }
}

// A routine may stop itself while it runs. Its frame can't be destroyed during resume, so Stop
// just sets `stopped`, and Finish follows here at the next suspension.
void Step(const std::shared_ptr<Run>& run) {
    if (run->stopped || run->done) return;
    run->stepping = true;
    run->handle.resume();
    run->stepping = false;
    if (run->stopped || run->handle.done()) Finish(run);
}

void Stop(const std::shared_ptr<Run>& run) {
    if (run->done || run->stopped) return;
    // Set before the nested routine is stopped, because its Finish calls Step for this one, which
    // must return without resuming it.
    run->stopped = true;
    run->error = nullptr;
    if (run->wait.nested) Stop(run->wait.nested);
    if (!run->stepping) Finish(run);
}

bool IsReady(const Wait& wait) {
    switch (wait.kind) {
        case Wait::Frame: return Time::get_frameCount() >= wait.until;
        case Wait::Game: return Time::get_time() + Time::kRounding >= wait.until;
        case Wait::Real: return Time::get_unscaledTime() + Time::kRounding >= wait.until;
        case Wait::Condition: return wait.condition();
        case Wait::Nested: return false;  // continued by `Finish` of the nested routine
        case Wait::Fixed:
        case Wait::Last: return true;
    }
    return true;
}

}  // namespace

void Routines::Start(const Routine& routine, Ref<Component> owner) {
    if (!routine.run || routine.run->started) return;
    routine.run->started = true;
    routine.run->owner = owner;
    active.push_back(routine.run);
    Step(routine.run);
}

void Routines::StopAll(const Component& owner) {
    for (size_t i = 0; i < active.size(); ++i)
        if (active[i]->owner == &owner) Stop(std::shared_ptr<Run>(active[i]));
}

void Routines::Resume(Wait::Kind moment) {
    // `count` is fixed up front, so routines started during this pass aren't stepped by it. The
    // copied pointer keeps the Run valid if `active` grows and reallocates.
    for (size_t i = 0, count = active.size(); i < count; ++i) {
        std::shared_ptr<Run> run = active[i];
        bool perFrame = run->wait.kind != Wait::Fixed && run->wait.kind != Wait::Last;
        if (run->done || run->stepping || (perFrame ? moment != Wait::Frame : moment != run->wait.kind)) continue;
        try {
            if (!IsReady(run->wait)) continue;
        } catch (...) {  // an exception in the condition ends the routine
            Loop::LogException(run->owner.get(), "a routine");
            Stop(run);
            continue;
        }
        Step(run);
    }
    if (moment == Wait::Last) std::erase_if(active, [](const auto& run) { return run->done; });
}

void Routines::Clear() {
    auto all = std::move(active);
    active.clear();
    for (const auto& run : all) Stop(run);
}

bool Routine::get_hasStarted() const { return run && run->started; }
bool Routine::get_done() const { return !run || run->done; }

void Routine::Stop() {
    if (run) engine::Stop(run);
}

Routine Routine::promise_type::get_return_object() {
    auto shared = std::make_shared<Run>(std::coroutine_handle<promise_type>::from_promise(*this));
    run = shared;
    return Routine(shared);
}

void Routine::promise_type::unhandled_exception() { run.lock()->error = std::current_exception(); }

RoutineAwaiter Routine::promise_type::await_transform(NextFrame) {
    // In frame 10 this waits for frame 11, so another check in frame 10 doesn't continue it.
    return {{Wait::Frame, Time::get_frameCount() + 1.0}};
}
RoutineAwaiter Routine::promise_type::await_transform(NextFixedStep) { return {{Wait::Fixed}}; }
RoutineAwaiter Routine::promise_type::await_transform(EndOfFrame) { return {{Wait::Last}}; }
RoutineAwaiter Routine::promise_type::await_transform(Seconds time) {
    return {{Wait::Game, Time::get_time() + time.seconds}};
}
RoutineAwaiter Routine::promise_type::await_transform(RealSeconds time) {
    return {{Wait::Real, Time::get_unscaledTime() + time.seconds}};
}
RoutineAwaiter Routine::promise_type::await_transform(Until until) {
    return {{Wait::Condition, 0, std::move(until.condition)}};
}
RoutineAwaiter Routine::promise_type::await_transform(Routine nested) {
    return {{Wait::Nested, 0, nullptr, nested.run}};
}

// Returning false continues the routine at once. This happens if the nested routine is empty or
// has finished, possibly during Start. Start ignores a routine that was started earlier, so that
// one is merely waited for.
bool RoutineAwaiter::await_suspend(std::coroutine_handle<Routine::promise_type> handle) {
    auto run = handle.promise().run.lock();
    run->wait = wait;
    if (wait.kind != Wait::Nested) return true;
    if (!wait.nested || wait.nested->done) return false;
    // Must be set before Start, so that an immediate exception is kept for await_resume instead of
    // being logged.
    wait.nested->waiter = run;
    Routines::Start(Routine(wait.nested), run->owner);
    return !wait.nested->done;
}

void RoutineAwaiter::await_resume() {
    if (wait.nested && wait.nested->error) std::rethrow_exception(std::exchange(wait.nested->error, nullptr));
}

}  // namespace brawl::engine
