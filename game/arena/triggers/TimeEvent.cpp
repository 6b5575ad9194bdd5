/*
 * Two triggers that invoke an event list when a condition checked in Update holds. TimeEvent
 * disables itself after a single event or a call of Go, while OutOfBoundsEvent stays enabled and
 * relies on hasCalledEvent.
 */
#include "game/arena/triggers/TimeEvent.h"

namespace brawl {

void TimeEvent::Update() {
    counter += Time::get_deltaTime();
    disableAfter -= Time::get_deltaTime();
    if (disableAfter < 0 || !Time::Reached(counter, time)) return;
    InvokeEvent();
    // Counting restarts from 0, so time beyond the due moment isn't carried over.
    if (repeat)
        counter = 0;
    else
        Stop();
}

void TimeEvent::Go() {
    if (!canOnlyBeCalledOnce || !called) InvokeEvent();
    Stop();
}

void TimeEvent::Stop() { set_enabled(false); }

void TimeEvent::InvokeEvent() {
    // Set first, so that Go called from the list doesn't invoke it again if canOnlyBeCalledOnce is
    // true.
    called = true;
    timeEvent.Invoke();
}

void OutOfBoundsEvent::Update() {
    // Ignore movements while the time stands still, because GameManager may then move the whole map aside.
    if (Time::get_deltaTime() == 0) return;
    Vector3 position = get_object()->get_position();
    if (position.z < min.x || position.z > max.x || position.y < min.y || position.y > max.y) Go();
}

void OutOfBoundsEvent::Go() {
    if (hasCalledEvent) return;
    hasCalledEvent = true;
    outOfBoundsEvent.Invoke();
}

}  // namespace brawl
