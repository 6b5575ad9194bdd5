/*
 * Collects four kinds of movements from the child objects in Start, and GO starts them one kind
 * after the other in a routine. Start must run first, because the lists are empty before.
 */
#include "game/arena/movers/PlayMoveAnimations.h"

#include "game/arena/movers/MoveAlongPathUsingForce.h"
#include "game/fighter/body/PhysicsAnimation.h"
#include "game/presentation/motion/CodeAnimation.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void PlayMoveAnimations::Start() {
    animations = GetComponentsInChildren<MoveAlongPathUsingForce>();
    anims = GetComponentsInChildren<PhysicsAnimation>();
    codeAnims = GetComponentsInChildren<CodeAnimation>();
    codeStateAnim = GetComponentsInChildren<CodeStateAnimation>();
}

void PlayMoveAnimations::GO() { StartRoutine(PlayAllAnimations()); }

void PlayMoveAnimations::Stop() {
    for (const Ref<PhysicsAnimation>& motion : anims)
        if (motion) motion->Stop();
}

Routine PlayMoveAnimations::PlayAllAnimations() {
    for (const Ref<PhysicsAnimation>& motion : anims) {
        if (motion) motion->Play();
        // The delay also passes for objects that no longer exist, so the later starts keep their
        // times. With two entries here and a delay of 0.5, the first path movement starts after 1
        // second.
        co_await Seconds{delay};
    }
    for (const Ref<MoveAlongPathUsingForce>& motion : animations) {
        if (motion) motion->canPlay = true;
        co_await Seconds{delay};
    }
    for (const Ref<CodeAnimation>& motion : codeAnims) {
        if (motion) motion->Play();
        co_await Seconds{delay};
    }
    for (const Ref<CodeStateAnimation>& motion : codeStateAnim) {
        // The state is toggled, so the next GO switches it back.
        if (motion) motion->state1 = !motion->state1;
        co_await Seconds{delay};
    }
}

}  // namespace brawl
