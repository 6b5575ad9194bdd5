/*
 * Makes a fighter run by pushing its body parts instead of playing fixed poses. StepController
 * flips leftSideForward once the legs are spread far enough. Animations::Run passes that flag to
 * the JointAnimation components, which turn it into forces and torques on their own bodies. These
 * forces spread the legs again, which allows the next flip, so the two sides work as a loop
 * through CharacterInformation.
 */
#include "game/fighter/body/Animations.h"

#include "engine/audio/AudioClip.h"
#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

/// Returns how far the legs swing, from 0 to 1. For a local player, this is how far the stick is pushed. For all other
/// fighters, it is always 1.
static float GetLegSwing(Controller& fighter) {
    bool isLocalPlayer = !fighter.isAI && fighter.get_HasControl();
    return isLocalPlayer ? std::abs(fighter.GetPlayerActionsMovementX()) : 1;
}

// --- JointAnimation

void JointAnimation::Start() {
    rig = GetComponent<Rigidbody>();
    // The hip isn't necessarily below this joint, so the search starts at the root of the fighter.
    Ref<SceneObject> root = get_object()->get_root();
    controller = root->GetComponent<Controller>();
    hip = FindOn<Rigidbody, Hip>(root);
}

Vector3 JointAnimation::GetDirectionVector(Direction direction) {
    if (direction == Direction::SelfRight) return get_object()->get_right();
    if (direction == Direction::MainBodyVelocity && hip) return hip->get_velocity().get_normalized();
    // A zero vector makes the entry push nothing. This also happens for MainBodyVelocity if the
    // fighter has no hip.
    return {};
}

void JointAnimation::Animate(int, bool leftForward) {
    if (!rig) return;
    float legSwing = GetLegSwing(*controller);
    for (const AnimationInfo& animation : animations) {
        // If leftForward is true, left-side entries use backForceMultiplier and right-side entries
        // use forwardForceMultiplier. Multipliers with opposite signs therefore drive the two legs
        // in opposite directions.
        float strength =
            leftForward == animation.isLeftSide ? animation.backForceMultiplier : animation.forwardForceMultiplier;
        Vector3 force = GetDirectionVector(animation.direction) * -(strength * legSwing * Time::get_deltaTime());
        if (animation.type == AnimationType::Torque)
            rig->AddTorque(force, ForceMode::Acceleration);
        else
            rig->AddForce(force, ForceMode::Acceleration);
    }
}

// --- Animations

void Animations::Start() {
    jointAnimations = GetComponentsInChildren<JointAnimation>();
    info = GetComponent<CharacterInformation>();
}

void Animations::Run() {
    if (!info || info->sinceFallen < 0) return;
    for (const Ref<JointAnimation>& joint : jointAnimations)
        if (joint) joint->Animate(0, info->leftSideForward);
}

// --- StepController

void StepController::Start() {
    rightLeg = FindPart<RightLeg>(get_object());
    leftLeg = FindPart<LeftLeg>(get_object());
    info = GetComponent<CharacterInformation>();
    controller = GetComponent<Controller>();
}

void StepController::Update() {
    // The counter also runs while the fighter stands or is in the air, so the first step after a
    // pause doesn't have to wait for switchTime.
    counter += Time::get_deltaTime();
    if (!rightLeg || !leftLeg || counter <= switchTime || info->sinceGrounded >= 0.1f || info->paceState == 0) return;
    float swing = GetLegSwing(*controller);
    // Without the test for 0, a released stick would lower the required angle to 0, and the sides
    // would keep flipping.
    if (swing == 0 || Angle(leftLeg->get_up(), rightLeg->get_up()) <= legAngle * swing) return;
    info->leftSideForward = !info->leftSideForward;
    counter = 0;
    StartRoutine(PlayStepSound());
}

Routine StepController::PlayStepSound() {
    co_await Seconds{0.1f};
    // Checked after the wait, because the state may have changed in the meantime.
    if (controller && controller->get_PlayerActions())
        AudioManager::PlayFrom(get_object(), steps, std::abs(controller->GetPlayerActionsMovementX()) * 0.2f);
}

}  // namespace brawl
