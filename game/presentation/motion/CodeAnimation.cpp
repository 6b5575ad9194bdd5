#include "game/presentation/motion/CodeAnimation.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "engine/render/Renderer.h"
#include "game/framework/util/TimeHandler.h"
#include "game/presentation/motion/RandomProperties.h"

namespace brawl {

void CodeAnimation::Created() {
    if (hasStarted) return;
    hasStarted = true;
    if (Ref<RandomValue> random = GetComponent<RandomValue>()) duration *= random->value;
    duration += Random::Range(0, aditionalRandomDuration);
    const SceneObject& self = *get_object();
    base = animationType == AnimationType::Position ? self.get_localPosition() : self.get_localScale();
}

void CodeAnimation::Enabled() {
    if (playOnAwake) StartRoutine(PlayOnce());
}

void CodeAnimation::Disabled() {
    StopRoutines();
    m_IsPlaying = false;
    if (animationType == AnimationType::Position)
        get_object()->set_localPosition(base);
    else
        get_object()->set_localScale(base);
}

void CodeAnimation::Play() {
    Created();
    StartRoutine(PlayOnce());
    currentLoops = loops;
}

bool CodeAnimation::get_IsPlaying() { return m_IsPlaying; }

void CodeAnimation::ShowWithoutAnimation() {
    if (m_IsPlaying) MoveOrScaleObject(animationType == AnimationType::Position ? 0 : 1);
}

Routine CodeAnimation::PlayOnce() {
    m_IsPlaying = true;
    while (firstDelay > 0) {
        firstDelay -= Time::get_deltaTime();
        co_await NextFrame{};
    }
    float t = 0;
    do {  // show at least one frame; otherwise an animation with a duration of 0 would loop forever
        // If "ignoreTimeScale" is true, slow motion doesn't affect the animation, but a pause still stops it.
        t += ignoreTimeScale ? TimeHandler::get_playedDeltaTime() : Time::get_deltaTime();
        if (Time::Reached(t, duration)) t = std::max(t, duration);  // otherwise, some loops would pause for one frame
        MoveOrScaleObject(curve.Evaluate(duration > 0 ? t / duration : 1) * multiplier);
        co_await EndOfFrame{};
    } while (t < duration);
    m_IsPlaying = false;  // the next run sets it to true again
    if (currentLoops > 0) {
        --currentLoops;
        StartRoutine(PlayOnce());
    } else if (looping) {
        // If the curve ends at another value than it begins, the object jumps back. Don't show it on its way.
        if (std::abs(curve.Evaluate(1) - curve.Evaluate(0)) > 0.001f)
            engine::Renderer::SkipInterpolationOnce(get_object());
        Play();
    }
    if (disableObjectAfterAnimation) get_object()->SetActive(false);
    EndEvent.Invoke();
}

void CodeAnimation::MoveOrScaleObject(float curveValue) {
    SceneObject& self = *get_object();
    if (animationType == AnimationType::Position) {
        Vector3 current = self.get_localPosition();
        self.set_localPosition({useX ? base.x + curveValue : current.x, useY ? base.y + curveValue : current.y,
                                useZ ? base.z + curveValue : current.z});
    } else {
        if (curveValue == 0) curveValue = 0.001f;  // with a scale of 0, children couldn't be moved in the world
        Vector3 current = self.get_localScale();
        self.set_localScale({useX ? base.x * curveValue : current.x, useY ? base.y * curveValue : current.y,
                             useZ ? base.z * curveValue : current.z});
    }
}

void CodeAnimation::RecieveMapInfo(const std::vector<uint8_t>& data) {
    if (data.size() < 5 || data[0] != (get_name().size() & 0xff)) return;
    float seconds;
    std::memcpy(&seconds, data.data() + 1, sizeof seconds);
    if (std::isfinite(seconds) && seconds > 0) duration = seconds;
}

}  // namespace brawl
