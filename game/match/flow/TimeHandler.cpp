/*
 * Sets the time scale "match" from two values, the match's own speed and pauseTime. Update applies
 * them again each frame, so a direct change to pauseTime also takes effect.
 */
#include "game/match/flow/TimeHandler.h"

namespace brawl {

float TimeHandler::pauseTime = 1;
static float managerTime = 1;

float TimeHandler::get_managerTime() { return managerTime; }

void TimeHandler::set_managerTime(float to) {
    Time::SetScale("match", to);
    managerTime = to;
    CheckSetTime();
}

// With managerTime 1 and pauseTime 0 the scale is 0; once pauseTime is 1 again, managerTime
// counts.
void TimeHandler::CheckSetTime() { Time::SetScale("match", pauseTime != 1 ? pauseTime : managerTime); }
// Counts unscaled time, so slow motion doesn't lengthen the wait.
engine::Until TimeHandler::Played(float seconds) {
    return {[left = seconds]() mutable {
        if (pauseTime > 0) left -= Time::get_unscaledDeltaTime();
        return left < 0.001f;
    }};
}

void TimeHandler::Update() { CheckSetTime(); }

}  // namespace brawl
