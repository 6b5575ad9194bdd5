/*
 * Keeps a clock that moves only when `AdvanceOneFrame` is called: it adds one scaled step to the
 * game time and to a store of unsimulated time, from which fixed steps are taken in units of 0.02
 * seconds. After it, the caller repeats `TryBeginFixedStep` and `EndFixedStep` until the first
 * returns false. Between these two calls, `get_time` and `get_deltaTime` answer for the physics
 * simulation instead of the frame.
 */
#include "engine/scene/Time.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <stdexcept>
#include <string>

namespace brawl::engine {
namespace {

std::map<std::string, float> factors;
// `unsimulatedTime` is the game time that fixed steps haven't simulated yet.
double gameTime = 0, fixedTime = 0, unsimulatedTime = 0;
double levelLoadedAt = 0;
float scale = 1, frameScale = 1;  // a new scale takes effect in the next frame
int frames = 0;
bool inFixedStep = false, hasFixedStep = false;

constexpr double kStep = 0.02, kTolerance = 1e-9;
constexpr float kMaxScale = 100;  // with this factor, each frame runs a hundred fixed steps

}  // namespace

float Time::get_deltaTime() { return inFixedStep ? kFrame : kFrame * frameScale; }
float Time::get_unscaledDeltaTime() { return kFrame; }
float Time::get_fixedDeltaTime() { return kFrame; }
double Time::get_time() { return inFixedStep ? fixedTime : gameTime; }
double Time::get_unscaledTime() { return frames * kStep; }
double Time::get_fixedTime() { return fixedTime; }
double Time::get_timeSinceLevelLoad() { return gameTime - levelLoadedAt; }
int Time::get_frameCount() { return frames; }

double Time::get_realtimeSinceStartup() {
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration<double>(Clock::now() - start).count();
}

float Time::get_timeScale() { return scale; }

void Time::SetScale(const char* owner, float factor) {
    if (!(factor <= kMaxScale))  // written this way to reject NaN, too
        throw std::invalid_argument(
            fmt::format("time can't run {} times as fast; the maximum is {}", factor, kMaxScale));
    factors[owner] = std::max(factor, 0.f);
    scale = 1;
    // The product is built anew from all factors, so an owner that ends its pause by setting 1
    // leaves the factors of the others in force.
    for (const auto& [name, f] : factors) scale *= f;
    // Two factors of 100 would give 10000, so the product is limited as well.
    scale = std::min(scale, kMaxScale);
}

float Time::get_sinceFixedStep() { return static_cast<float>(unsimulatedTime); }
bool Time::get_frameHasFixedStep() { return hasFixedStep; }

void Time::AdvanceOneFrame() {
    frameScale = scale;
    ++frames;
    gameTime += kStep * frameScale;
    unsimulatedTime += kStep * frameScale;
    // At a scale of 0.5 a frame adds 0.01, so every second frame has a step. The tolerance accepts
    // a sum that rounding left just below 0.02.
    hasFixedStep = unsimulatedTime + kTolerance >= kStep;
}

bool Time::TryBeginFixedStep() {
    if (unsimulatedTime + kTolerance < kStep) return false;
    unsimulatedTime -= kStep;
    fixedTime += kStep;
    return inFixedStep = true;
}

void Time::EndFixedStep() { inFixedStep = false; }

void Time::ResetTimeSinceLevelLoad() { levelLoadedAt = gameTime; }

}  // namespace brawl::engine
