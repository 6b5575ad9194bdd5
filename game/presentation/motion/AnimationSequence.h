#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;

/// Opens a group of animations one after another, and closes them the other way round.
class SCRIPT AnimationSequence : public Component {
public:
    std::vector<Ref<CodeStateAnimation>> stateAnimations;
    std::vector<float> delayBeforePlayingEvent;               ///< real seconds, one for each, to open
    std::vector<float> delayBeforePlayingEventWhenReturning;  ///< to close
    SCRIPT bool selectedState = true;                         ///< closed

    void Update() override;
    SCRIPT void Play();
    SCRIPT void Play(bool stateToSet);

private:
    Routine Open();
    Routine Close();

    bool isPlaying = false, currentState = true;
};

}  // namespace brawl
