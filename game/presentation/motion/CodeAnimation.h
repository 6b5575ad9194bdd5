#pragma once
#include "game/Engine.h"

namespace brawl {

/// Animates the scale or position of its object with a curve.
class SCRIPT CodeAnimation : public Component {
public:
    enum class AnimationType { Scale, Position };

    AnimationType animationType = AnimationType::Scale;
    SCRIPT bool looping = false;
    bool playOnAwake = true;
    bool disableObjectAfterAnimation = false;
    bool ignoreTimeScale = false;
    bool useX = true, useY = true, useZ = true;
    Curve curve;                ///< factor for the scale, or offset from the position
    SCRIPT float duration = 1;  ///< in seconds
    /// Maximum number of random seconds that are added to the duration, so that neighboring objects move differently.
    float aditionalRandomDuration = 0;
    float multiplier = 1;      ///< factor for the values of the curve
    float firstDelay = 0;      ///< seconds before the first run
    int loops = 0;             ///< number of repetitions after Play was called
    bool m_ShallSync = false;  ///< has no effect
    SCRIPT engine::EventList EndEvent;

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    SCRIPT void Play();
    SCRIPT bool get_IsPlaying();
    /// Shows the object at its normal position and size until the end of the frame, even if the animation is running.
    void ShowWithoutAnimation();
    /// Sets the duration to the value that the host of an online match has sent.
    void RecieveMapInfo(const std::vector<uint8_t>& data);

private:
    Routine PlayOnce();
    void MoveOrScaleObject(float curveValue);

    Vector3 base;  // initial scale or position
    int currentLoops = 0;
    bool m_IsPlaying = false;
    bool hasStarted = false;
};

}  // namespace brawl
