/*
 * Animates through a component that adds up frame time and passes an eased progress value to a
 * callback. Each update subtracts the delay, splits the rest into finished loops and the share of
 * the current one, mirrors that share in backward loops, and eases it. The last update disables
 * the tween and requests its destruction before it delivers the end value.
 */
#include "engine/scene/Tween.h"

#include <cmath>
#include <numbers>

#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

float ApplyEasing(Ease ease, float time) {
    constexpr float kOvershoot = 1.70158f;  // moves a tenth of the distance too far
    auto back = [](float t) { return t * t * ((kOvershoot + 1) * t - kOvershoot); };
    // Runs the curve at double speed and half height, then mirrored: `quad` gives 0.125 at time
    // 0.25 and 0.875 at 0.75.
    auto inOut = [time](auto in) { return time < 0.5f ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2; };
    auto sine = [](float t) { return 1 - std::cos(t * std::numbers::pi_v<float> / 2); };
    auto quad = [](float t) { return t * t; };
    auto cubic = [](float t) { return t * t * t; };
    switch (ease) {
        case Ease::Linear: return time;
        case Ease::InSine: return sine(time);
        case Ease::OutSine: return 1 - sine(1 - time);
        case Ease::InOutSine: return inOut(sine);
        case Ease::InQuad: return quad(time);
        case Ease::OutQuad: return 1 - quad(1 - time);
        case Ease::InOutQuad: return inOut(quad);
        case Ease::InCubic: return cubic(time);
        case Ease::OutCubic: return 1 - cubic(1 - time);
        case Ease::InOutCubic: return inOut(cubic);
        case Ease::InBack: return back(time);
        case Ease::OutBack: return 1 - back(1 - time);
    }
    return time;
}

Ref<Tween> Tween::Animate(const Ref<SceneObject>& object, float seconds, Callback<float> step) {
    Ref<Tween> tween = object->AddComponent<Tween>();
    tween->step = std::move(step);
    tween->seconds = seconds;
    return tween;
}

void Tween::Stop() {
    set_enabled(false);  // because the tween is only destroyed at the end of the frame
    Scene::Destroy(this);
}

void Tween::Update() {
    time += params.ignoresTimeScale ? Time::get_unscaledDeltaTime() : Time::get_deltaTime();
    if (!Time::Reached(time, params.delay)) return;
    // `Reached` can accept a time slightly before the delay, so a negative rest is raised to 0.
    float passed = std::max(0.0f, time - params.delay), totalSeconds = seconds * static_cast<float>(params.loops);
    bool isDone = params.loops > 0 && Time::Reached(passed, totalSeconds);
    float loops = seconds > 0 ? passed / seconds : 0;
    // At the end of two loops, rounding down would give 2 finished loops and a progress of 0.
    // Counting one finished loop with progress 1 yields the true end, which a yoyo then turns into
    // 0.
    float finishedLoops = isDone ? static_cast<float>(params.loops - 1) : std::floor(loops);
    float progress = isDone ? 1 : loops - finishedLoops;
    if (params.isYoyo && std::fmod(finishedLoops, 2) == 1) progress = 1 - progress;
    if (isDone) Stop();
    step(ApplyEasing(params.ease, progress));
}

}  // namespace brawl::engine
