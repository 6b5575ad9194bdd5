/*
 * Animates an object's local position or scale along a curve. Created fixes the duration and the
 * base value, Pass advances the time, and Show applies each curve value relative to that base.
 * Disabled puts the base back.
 */
#include "game/presentation/CodeAnimation.h"

#include <cstring>

#include "game/match/TimeHandler.h"
#include "game/presentation/SmallComponents.h"

namespace brawl {

void CodeAnimation::Created() {
    // Play also calls this method. A second run would multiply the duration again, for example 2
    // to 3 to 4.5 with a factor of 1.5, and could take a half-animated value as the base.
    if (hasStarted) return;
    hasStarted = true;
    if (Ref<RandomValue> random = GetComponent<RandomValue>()) duration *= random->value;
    duration += Random::Range(0, aditionalRandomDuration);
    const SceneObject& self = *get_object();
    base = animationType == AnimationType::Position ? self.get_localPosition() : self.get_localScale();
}

void CodeAnimation::Enabled() {
    if (playOnAwake) StartRoutine(Pass());
}

void CodeAnimation::Disabled() {
    m_IsPlaying = false;
    if (animationType == AnimationType::Position)
        get_object()->set_localPosition(base);
    else
        get_object()->set_localScale(base);
}

void CodeAnimation::Play() {
    Created();
    StartRoutine(Pass());
    currentLoops = loops;
}

bool CodeAnimation::get_IsPlaying() { return m_IsPlaying; }

Routine CodeAnimation::Pass() {
    m_IsPlaying = true;
    // The delay is used up here, so later passes start at once.
    while (firstDelay > 0) {
        firstDelay -= Time::get_deltaTime();
        co_await NextFrame{};
    }
    for (float t = 0; t < duration;) {
        // Slow motion doesn't slow it if it wants so, but a pause halts everything
        bool unscaled = ignoreTimeScale && TimeHandler::pauseTime > 0;
        // Time advances before the curve is read, so the last value lies at or past its end: with
        // duration 0.5 and steps of 0.2, t / duration reaches 1.2.
        t += unscaled ? Time::get_unscaledDeltaTime() : Time::get_deltaTime();
        Show(curve.Evaluate(t / duration) * multiplier);
        co_await EndOfFrame{};
    }
    if (currentLoops > 0) {
        --currentLoops;
        StartRoutine(Pass());
    }
    if (looping) Play();
    if (disableObjectAfterAnimation) get_object()->SetActive(false);
    EndEvent.Invoke();
    m_IsPlaying = false;
}

void CodeAnimation::Show(float value) {
    SceneObject& self = *get_object();
    if (animationType == AnimationType::Position) {
        Vector3 now = self.get_localPosition();
        self.set_localPosition(
            {useX ? base.x + value : now.x, useY ? base.y + value : now.y, useZ ? base.z + value : now.z});
    } else {
        if (value == 0) value = 0.001f;  // nothing can grow back from 0
        Vector3 now = self.get_localScale();
        self.set_localScale(
            {useX ? base.x * value : now.x, useY ? base.y * value : now.y, useZ ? base.z * value : now.z});
    }
}

void CodeAnimation::RecieveMapInfo(const std::vector<uint8_t>& data) {
    // The first byte is the name's length modulo 256, so 260 is sent as 4.
    if (data.size() < 5 || data[0] != (get_name().size() & 0xff)) return;
    std::memcpy(&duration, data.data() + 1, sizeof duration);
}

}  // namespace brawl
