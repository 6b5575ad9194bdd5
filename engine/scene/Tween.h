#pragma once
#include "engine/scene/Component.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// How an animation accelerates: slowly at its start (In), at its end (Out) or at both.
enum class SCRIPT Ease : uint8_t {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InBack,  ///< moves backwards a little first
    OutBack  ///< moves too far and then back
};

/// Options that several tweens can share.
struct SCRIPT TweenParams {
    Ease ease = Ease::Linear;
    float delay = 0;
    int loops = 1;                  ///< 0 means endless
    bool isYoyo = false;            ///< every second loop runs backwards
    bool ignoresTimeScale = false;  ///< also runs at normal speed during slow motion and pauses
};

/// Animates something on a scene object over a period of time. The tween is destroyed together with this object.
class SCRIPT Tween : public Component {
public:
    SCRIPT TweenParams params;

    /// Calls `step` in every frame with the progress from 0 to 1. The tween is destroyed after the last call.
    SCRIPT static Ref<Tween> Animate(const Ref<SceneObject>& object, float seconds, Callback<float> step);
    /// Stops the animation at its current state.
    SCRIPT void Stop();

    void Update() override;

private:
    Callback<float> step;
    float seconds = 0, time = 0;
};

/// Converts linear progress from 0 to 1 to the progress with this easing.
float ApplyEasing(Ease ease, float time);

}  // namespace brawl::engine
