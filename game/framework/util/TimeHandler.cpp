/*
 * Merges two speeds into one time scale, where a `pauseTime` other than 1 wins; Update reapplies
 * it, so direct writes to `pauseTime` take effect.
 */
#include "game/framework/util/TimeHandler.h"

namespace brawl {

float TimeHandler::pauseTime = 1;
static float managerTime = 1;

float TimeHandler::get_managerTime() { return managerTime; }

void TimeHandler::set_managerTime(float to) {
    Time::SetScale("match", to);
    managerTime = to;
    CheckSetTime();
}

void TimeHandler::CheckSetTime() { Time::SetScale("match", pauseTime != 1 ? pauseTime : managerTime); }

float TimeHandler::get_playedDeltaTime() { return pauseTime > 0 ? Time::get_unscaledDeltaTime() : 0; }

engine::Until TimeHandler::WaitUnpausedSeconds(float seconds) {
    // Each check subtracts a whole frame's time, so it must run once per frame.
    return {[left = seconds]() mutable { return (left -= get_playedDeltaTime()) < 0.001f; }};
}

void TimeHandler::Update() { CheckSetTime(); }

}  // namespace brawl
