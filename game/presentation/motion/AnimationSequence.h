#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;

/// Opens several animated objects one after another, and closes them in reverse order.
class SCRIPT AnimationSequence : public Component {
public:
    std::vector<Ref<CodeStateAnimation>> stateAnimations;
    std::vector<float> delayBeforePlayingEvent;               ///< real seconds before each object opens
    std::vector<float> delayBeforePlayingEventWhenReturning;  ///< real seconds before each object closes
    SCRIPT bool selectedState = true;                         ///< true = closed

    void Update() override;
    SCRIPT void Play();
    SCRIPT void Play(bool stateToSet);

private:
    Routine Open();
    Routine Close();

    bool isPlaying = false, currentState = true;
};

}  // namespace brawl
