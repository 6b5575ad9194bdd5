#pragma once
#include "engine/scene/Component.h"
#include "engine/types/Callback.h"

namespace brawl::engine {

/// How the way is spread over the time: slow at its beginning (In), at its end (Out) or at both.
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
    InBack,  ///< takes a run-up
    OutBack  ///< overshoots
};

/// What several tweens may have in common.
struct SCRIPT TweenParams {
    Ease ease = Ease::Linear;
    float delay = 0;
    int loops = 1;                  ///< 0 = for ever
    bool isYoyo = false;            ///< every second loop runs backwards
    bool ignoresTimeScale = false;  ///< goes on in slow motion and pauses
};

/// Takes something from one state to another, bit by bit. It goes with the object that it was started on.
class SCRIPT Tween : public Component {
public:
    SCRIPT TweenParams params;

    /// Calls `step` in every frame with the share of the way that is done. After that of 1 the tween is destroyed.
    SCRIPT static Ref<Tween> On(const Ref<SceneObject>& object, float seconds, Callback<float> step);
    /// Where it is.
    SCRIPT void Stop();

    void Update() override;

private:
    Callback<float> step;
    float seconds = 0, time = 0;
};

/// The share of the way after a share of the time.
float Eased(Ease ease, float time);

}  // namespace brawl::engine
