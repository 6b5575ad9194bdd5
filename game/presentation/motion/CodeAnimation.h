#pragma once
#include "game/Engine.h"

namespace brawl {

/// Plays a curve on its object's scale or place.
class SCRIPT CodeAnimation : public Component {
public:
    enum class AnimationType { Scale, Position };

    AnimationType animationType = AnimationType::Scale;
    SCRIPT bool looping = false;
    bool playOnAwake = true;
    bool disableObjectAfterAnimation = false;
    bool ignoreTimeScale = false;
    bool useX = true, useY = true, useZ = true;
    Curve curve;                        ///< over 0 to 1: a factor on the scale, or a way from the place
    SCRIPT float duration = 1;          ///< seconds
    float aditionalRandomDuration = 0;  ///< at most, by chance, so that neighbours don't move alike
    float multiplier = 1;               ///< of the curve's values
    float firstDelay = 0;               ///< seconds before the first pass
    int loops = 0;                      ///< further passes that `Play` asks for
    SCRIPT engine::EventList EndEvent;

    void Created() override;
    void Enabled() override;
    void Disabled() override;
    SCRIPT void Play();
    SCRIPT bool get_IsPlaying();
    /// Where it begins, until the frame ends.
    void ShowRest();
    void RecieveMapInfo(const std::vector<uint8_t>& data);

private:
    Routine Pass();
    void Show(float value);

    Vector3 base;  // scale or place at the beginning
    int currentLoops = 0;
    bool m_IsPlaying = false;
    bool hasStarted = false;
};

}  // namespace brawl
