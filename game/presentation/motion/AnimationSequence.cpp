/*
 * Moves a group of CodeStateAnimation objects between open and closed. Play only changes the
 * wanted state; Update starts the matching routine when no other is running.
 */
#include "game/presentation/motion/AnimationSequence.h"

#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void AnimationSequence::Update() {
    // A change during a run waits until the run ends. Two changes cancel each other out.
    if (!isPlaying && selectedState != currentState) StartRoutine(selectedState ? Close() : Open());
}

void AnimationSequence::Play() { selectedState = !selectedState; }
void AnimationSequence::Play(bool stateToSet) { selectedState = stateToSet; }

// Objects without an entry in the list have no delay.
static float GetDelay(const std::vector<float>& delays, size_t i) { return i < delays.size() ? delays[i] : 0; }

Routine AnimationSequence::Open() {
    isPlaying = true;
    currentState = false;
    for (size_t i = 0; i < stateAnimations.size(); ++i) {
        co_await RealSeconds{GetDelay(delayBeforePlayingEvent, i)};
        if (stateAnimations[i]) stateAnimations[i]->state1 = false;
    }
    co_await RealSeconds{0.3f};
    isPlaying = false;
}

Routine AnimationSequence::Close() {
    isPlaying = currentState = true;
    // Checks before decrementing, because size_t can't be negative: three objects give 2, 1, 0.
    for (size_t i = stateAnimations.size(); i-- > 0;) {
        co_await RealSeconds{GetDelay(delayBeforePlayingEventWhenReturning, i)};
        if (stateAnimations[i]) stateAnimations[i]->Switch();
    }
    co_await RealSeconds{0.3f};
    isPlaying = false;
}

}  // namespace brawl
