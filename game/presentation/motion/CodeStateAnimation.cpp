/*
 * Animates objects in two ways. CodeStateAnimation moves or scales its object between two states:
 * others set state1, Update notices the difference from isState1, and Animate plays the curve of
 * the new state relative to the initial value. SequenceAnim shows a list of sprites one after
 * another while it is enabled.
 */
#include "game/presentation/motion/CodeStateAnimation.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Rectangle.h"
#include "game/framework/util/TimeHandler.h"

namespace brawl {

constexpr float kLongestStep = 0.02f;  // maximum time step, so that the animation doesn't jump after a slow frame

void CodeStateAnimation::Start() {
    // Must come before GetPositionOrScale, which uses rectTrans to choose what it reads.
    rectTrans = GetComponent<engine::Rectangle>();
    base = GetPositionOrScale();
    if (state1) return;
    if (animationType == AnimationType::Position) {
        if (!rectTrans) return;  // Update animates the object to state 2
        MoveOrScaleObject(curve2.Evaluate(1) * multiplier2, false);
    } else {
        // The initial size of interface elements depends on "multiplier", not on "multiplier2".
        MoveOrScaleObject(curve2.Evaluate(1) * (rectTrans && rectScale ? multiplier : 1), false);
    }
    isState1 = false;
}

void CodeStateAnimation::Update() {
    if (dontPlayFor > 0) dontPlayFor -= Time::get_deltaTime();
    // A change during an animation isn't lost; it is noticed here after the animation has ended.
    if (isAnimating || state1 == isState1) return;
    isState1 = state1;
    // While dontPlayFor is above 0, the new state is recorded without being animated.
    if (dontPlayFor <= 0) StartRoutine(Animate(state1));
}

/// Ends a running animation by showing its final state.
void CodeStateAnimation::Disabled() {
    if (!isAnimating) return;
    StopRoutines();
    // The stopped routine can't reset this itself, and Update would never start another animation.
    isAnimating = false;
    MoveOrScaleObject(isState1 ? curve.Evaluate(1) * multiplier : curve2.Evaluate(1) * multiplier2, true);
}

void CodeStateAnimation::Switch() { state1 = !state1; }
bool CodeStateAnimation::get_isAnimating() { return isAnimating; }
// Comparing the states is necessary too, because after Switch no animation runs until the next
// Update.
bool CodeStateAnimation::get_hasArrived() { return !isAnimating && state1 == isState1; }

Routine CodeStateAnimation::Animate(bool toState1) {
    isAnimating = true;
    const Curve& stateCurve = toState1 ? curve : curve2;
    float stateDuration = toState1 ? duration : duration2, stateMultiplier = toState1 ? multiplier : multiplier2;
    float t = 0;
    do {  // show at least one frame; otherwise a duration of 0 would have no effect
        // Interface elements use unscaled time and so move during a pause as well. Other objects
        // ignore slow motion but stop in a pause.
        float step = scaleWithTimeScale ? Time::get_deltaTime()
                     : rectTrans        ? Time::get_unscaledDeltaTime()
                                        : TimeHandler::get_playedDeltaTime();
        // At 25 frames per second, each frame of 0.04 seconds counts as 0.02, so a duration of 1
        // second takes 2 seconds.
        t += Clamp(step, 0, kLongestStep);
        MoveOrScaleObject(stateCurve.Evaluate(stateDuration > 0 ? t / stateDuration : 1) * stateMultiplier, true);
        co_await EndOfFrame{};
    } while (t < stateDuration);
    isAnimating = false;
}

Vector3 CodeStateAnimation::GetPositionOrScale() {
    const SceneObject& self = *get_object();
    if (animationType == AnimationType::Position) {
        if (!rectTrans) return self.get_localPosition();
        return {rectTrans->anchoredPosition.x, rectTrans->anchoredPosition.y, 0};
    }
    if (!rectTrans || !rectScale) return self.get_localScale();
    return {rectTrans->get_width(), rectTrans->get_height(), 0};
}

// Chooses between the same four properties as GetPositionOrScale, so that a value read there can
// be written back here.
void CodeStateAnimation::SetPositionOrScale(Vector3 value) {
    SceneObject& self = *get_object();
    bool position = animationType == AnimationType::Position;
    if (position && rectTrans)
        rectTrans->anchoredPosition = {value.x, value.y};
    else if (position)
        self.set_localPosition(value);
    else if (rectTrans && rectScale)
        rectTrans->set_size({value.x, value.y});
    else
        self.set_localScale(value);
}

void CodeStateAnimation::MoveOrScaleObject(float curveValue, bool addInitialValue) {
    Vector3 currentValue = GetPositionOrScale();
    auto computeAxis = [&](bool used, float baseValue, float current) {
        // Unused axes keep their current value, not the initial one, so other code can change them
        // meanwhile.
        if (!used) return current;
        // A scale of 2 with a curve value of 1.5 gives 3. A position of 100 with a curve value of
        // 20 gives 120, or just 20 without addInitialValue.
        if (animationType == AnimationType::Scale) return curveValue * baseValue;
        return addInitialValue ? curveValue + baseValue : curveValue;
    };
    SetPositionOrScale({computeAxis(useX, base.x, currentValue.x), computeAxis(useY, base.y, currentValue.y),
                        computeAxis(useZ, base.z, currentValue.z)});
}

// --- SequenceAnim

void SequenceAnim::Created() {
    image = GetComponent<engine::Image>();
    // Stays hidden until start_time has passed in Play.
    image->set_enabled(false);
}

void SequenceAnim::Enabled() { StartRoutine(Play()); }

void SequenceAnim::Disabled() {
    image->set_enabled(false);
    StopRoutines();
}

Routine SequenceAnim::Play() {
    co_await RealSeconds{start_time};
    image->set_enabled(true);
    // With three sprites, a loop runs 0, 1, 2, 0. Without a loop, the last sprite remains visible
    // until the component is disabled. An empty list ends at once, before the modulo.
    for (size_t i = 0; i < arr.size(); i = loop ? (i + 1) % arr.size() : i + 1) {
        image->sprite = arr[i];
        image->ResizeToSprite();
        co_await RealSeconds{intervar};
    }
}

}  // namespace brawl
