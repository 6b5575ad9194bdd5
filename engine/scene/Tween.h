#pragma once
#include "engine/scene/Component.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// The acceleration of an animation. `In` starts slowly, `Out` ends slowly, and `InOut` does both.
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
    InBack,  ///< first moves backwards a little
    OutBack  ///< moves too far, and then back
};

/// Options that several tweens can share.
struct SCRIPT TweenParams {
    Ease ease = Ease::Linear;
    float delay = 0;                ///< in seconds
    int loops = 1;                  ///< 0 means endless
    bool isYoyo = false;            ///< every second loop runs backwards
    bool ignoresTimeScale = false;  ///< also runs at normal speed during slow motion and pauses
};

/// Animates a scene object over a period of time. The tween is destroyed together with this object.
class SCRIPT Tween : public Component {
public:
    SCRIPT TweenParams params;

    /// Calls `step` in every frame with the progress of the animation, from 0 to 1. With `InBack` and `OutBack`, the
    /// progress also goes slightly beyond these limits. The tween is destroyed after the last call.
    SCRIPT static Ref<Tween> Animate(const Ref<SceneObject>& object, float seconds, Callback<float> step);
    /// Stops the animation in its current state.
    SCRIPT void Stop();

    void Update() override;

private:
    Callback<float> step;
    float seconds = 0, time = 0;
};

/// Returns the progress of an animation with this easing. `time` is the elapsed share of its duration, from 0 to 1.
float ApplyEasing(Ease ease, float time);

}  // namespace brawl::engine
