/*
 * Turns calls for running, flying and jumping into pushes on the body parts collected in Start.
 * Running goes through ApplyRunForce and flying through MoveFly; both end in PushBodyParts, which
 * adds accelerations scaled by the time step of the caller. Jumping changes the velocities
 * directly instead. FixedStep resets the push counter of remote fighters and, while the fighter
 * can fly, applies the velocity that Fly has built up. In world coordinates, left is forward and
 * right is back.
 */
#include "game/fighter/body/Movement.h"

#include "engine/audio/AudioClip.h"
#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

void Movement::Start() {
    standing = GetComponent<Standing>();
    info = GetComponent<CharacterInformation>();
    controller = GetComponent<Controller>();
    grabHandler = GetComponent<GrabHandler>();
    fighting = GetComponent<Fighting>();
    for (const Ref<BodyPart>& part : GetComponentsInChildren<BodyPart>())
        if (Ref<Rigidbody> rig = part->GetComponent<Rigidbody>()) rigidbodies.push_back(rig);
    leftHand = FindOn<Rigidbody, LeftHand>(get_object());
    rightHand = FindOn<Rigidbody, RightHand>(get_object());
    // Computed once, so a later change of jumpForceMultiplier affects the upward speed of wall
    // jumps, but not the push away from the wall.
    wallForceMultiplier = jumpForceMultiplier * 0.7f;
}

// --- Running

void Movement::PushBodyParts(Vector3 direction, float strength) {
    strength *= fighting->movementMultiplier;
    for (const Ref<Rigidbody>& rig : rigidbodies)
        engine::AddForce(rig, direction * (forceMultiplier * strength), ForceMode::Acceleration);
    // These pushes come on top of the ones above: a body that is in both lists gets the sum of the
    // two.
    for (const RigidbodyMovement& bodyPart : rigsToMove)
        engine::AddForce(bodyPart.rigidbody, direction * (bodyPart.forceMultiplier * strength),
                         ForceMode::Acceleration);
}

// All run functions end up here. A fighter on the ground returns before the counter, so it doesn't
// use up its pushes.
void Movement::ApplyRunForce(Vector3 direction, float strength, float deltaTime) {
    if (info->sinceFallen < 0) return;
    // After a network delay, many states of a remote fighter arrive in one frame. If all of them pushed the fighter, it
    // would be flung away.
    constexpr int kMaxRemotePushes = 5;
    // The counter grows only for remote fighters, because && stops at a local one. FixedStep sets
    // it back to 0.
    if (!controller->IsLocalFighter() && ++pushesSinceFixedStep > kMaxRemotePushes) return;
    if (grabHandler->isHoldingSomething) strength *= 0.1f;
    PushBodyParts(direction, strength * deltaTime);
}

/// Returns the running strength, from 0 to 1, for a displacement of the touch stick. A displacement of 1 is enough for
/// the full strength. For an AI, the result is always 1.
float Movement::GetRunStrengthFromStick(float stickOffset) {
    return controller->isAI ? 1 : std::min(std::abs(stickOffset), 1.0f);
}

/// Returns the running strength, from 0 to 1. For a remote fighter, this is only an estimate: 0 while it ducks,
/// otherwise 0.6.
float Movement::GetRunStrength() {
    if (controller->isAI) return 1;
    if (controller->get_HasControl()) return std::abs(controller->GetPlayerActionsMovementX());
    return standing->get_LeftStickYValue() < -0.5f ? 0 : 0.6f;
}

// The side comes from "direction" alone. The stick only adds the size of its displacement, without
// the sign.
void Movement::Move(float direction) {
    float runStrength = controller->isAI ? 1 : std::abs(controller->GetPlayerActionsMovementX());
    ApplyRunForce(Vector3::forward * direction, runStrength, Time::get_deltaTime());
}

void Movement::MoveLeft() { ApplyRunForce(Vector3::forward, GetRunStrength(), Time::get_fixedDeltaTime()); }
void Movement::MoveRight() { ApplyRunForce(Vector3::back, GetRunStrength(), Time::get_fixedDeltaTime()); }

void Movement::MoveLeftForLua(float deltaX, float) {
    ApplyRunForce(Vector3::forward, GetRunStrengthFromStick(deltaX), Time::get_fixedDeltaTime());
}
void Movement::MoveRightForLua(float deltaX, float) {
    ApplyRunForce(Vector3::back, GetRunStrengthFromStick(deltaX), Time::get_fixedDeltaTime());
}
void Movement::MoveDownForLua(float, float deltaY) {
    ApplyRunForce(Vector3::down, GetRunStrengthFromStick(deltaY), Time::get_deltaTime());
}

// --- Flying

void Movement::Fly(Vector3 direction) { flyVelocity += direction * Time::get_deltaTime(); }

void Movement::MoveFly(Vector3 direction) {
    if (info->sinceFallen >= 0) PushBodyParts(direction, Time::get_deltaTime());
}

void Movement::FixedStep() {
    pushesSinceFixedStep = 0;
    // Without new calls of Fly, about half of the velocity is left after 14 steps (0.95^14 =
    // 0.49). It also fades while canFly is false, because the check comes later.
    flyVelocity *= 0.95f;
    if (!controller->canFly) return;
    MoveFly(flyVelocity);
    MoveFly(Vector3::up * AutoFlyUpForce);
    // Spread the arms by accelerating the hands by 40 units/s² downwards and to the sides.
    constexpr float kArmAcceleration = 2000;
    float step = Time::get_fixedDeltaTime();
    engine::AddForce(leftHand, (Vector3::down + Vector3::forward) * (kArmAcceleration * step), ForceMode::Acceleration);
    engine::AddForce(rightHand, (Vector3::down + Vector3::back) * (kArmAcceleration * step), ForceMode::Acceleration);
}

// --- Jumping

bool Movement::Jump(bool isTwoPahseJump) {
    AudioManager::PlayFrom(get_object(), jumpClips);
    return DoJump(isTwoPahseJump);
}

bool Movement::DoJump(bool isTwoPahseJump) {
    standing->gravity = jumpTime * 0.5f;
    // A jump in the air ignores the wall, even if the fighter touches one.
    bool fromWall = !isTwoPahseJump && info->wallNormal != Vector3::zero;
    Vector3 jumpVelocity = Vector3::up * jumpForceMultiplier;
    if (isTwoPahseJump) jumpVelocity *= twoPhasejumpForceMultiplier;
    // With a jumpForceMultiplier of 10, wallForceMultiplier is 7, so the fighter gets 8.5 units/s
    // upwards and 5.25 along a normal of length 1.
    if (fromWall) jumpVelocity = jumpVelocity * 0.85f + info->wallNormal * (wallForceMultiplier * 0.75f);
    for (const Ref<Rigidbody>& rig : rigidbodies) {
        if (!rig) continue;
        Vector3 velocity = rig->get_velocity();
        // Clear the vertical speed first. Otherwise, a falling fighter would jump lower and a
        // rising one higher, because VelocityChange adds to the current velocity.
        rig->set_velocity({velocity.x, 0, velocity.z});
        rig->AddForce(jumpVelocity, ForceMode::VelocityChange);
    }
    ScreenshakeHandler::Shake({0, 0.01f, 0});
    return fromWall && !rigidbodies.empty();
}

}  // namespace brawl
