#include "game/fighter/body/Standing.h"

#include "engine/physics/ConstantForce.h"
#include "engine/physics/Physics.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/touch/TouchStick.h"
#include "game/framework/util/Layer.h"
#include "game/match/menus/PauseManager.h"
#include "game/netplay/MatchmakingHandler.h"

namespace brawl {

using engine::ForceMode;

// Acceleration in units/s² that pulls a ducking fighter down. If the stick is pushed down completely, half of this
// value is applied. That is enough to overcome the upward force of Stand().
constexpr float kDuckAcceleration = 2400;

void Standing::Start() {
    info = GetComponent<CharacterInformation>();
    controller = GetComponent<Controller>();
    grabbing = GetComponent<GrabHandler>();
    leftKneeForce = FindOn<ConstantForce, LeftKnee>(get_object());
    rightKneeForce = FindOn<ConstantForce, RightKnee>(get_object());
    for (const Ref<Rigidbody>& rig : GetComponentsInChildren<Rigidbody>())
        if (!HasIgnoreRigidbodyTag(*rig)) rigs.push_back(rig);
    if (!MatchmakingHandler::get_IsNetworkMatch()) mHasControl = true;
}

float Standing::get_LeftStickYValue() { return mLeftStickYValue; }
void Standing::SetNewLeftStickYValue(float yValue) { mLeftStickYValue = yValue; }
void Standing::TakeLocalControl() { mHasControl = true; }
void Standing::StartGravity() { useGravity = true; }
void Standing::StopGravity() { useGravity = false; }

void Standing::FixedStep() {
    if (Time::get_timeScale() < 0.1f) return;
    Duck();
    PressFeetToGround();
    bool isSupported = info->isGrounded || grabbing->isHoldingSomethingAnchored || !useGravity || controller->canFly;
    gravity = isSupported ? 0 : gravity + Time::get_fixedDeltaTime();
    if (info->sinceFallen <= 0) return;
    ApplyGravity();
    if (info->isGrounded) Stand();
}

float Standing::GetStickY() { return mHasControl ? controller->GetPlayerActionsMovementY() : mLeftStickYValue; }

bool Standing::IsStickUpOrDown() {
    return TouchStick::IsInBottomOrTopArea(controller->GetPlayerActionsMovementX(),
                                           controller->GetPlayerActionsMovementY());
}

void Standing::Duck() {
    if (controller->canFly || controller->isAI || grabbing->isHoldingSomething || !controller->get_HasControl()) return;
    if (TouchStick::get_Use_new_input() && !IsStickUpOrDown()) return;
    float y = mHasControl && PauseManager::isPaused ? 0 : GetStickY();
    // Pull less if the torso is tilted by more than 25 degrees, and not at all from 60 degrees. Otherwise, a fighter
    // could stay on the ground as long as the stick is pushed down.
    float uprightness = Clamp((info->mainRig->get_object()->get_up().y - 0.5f) / 0.4f, 0, 1);
    float pull = kDuckAcceleration * Clamp(y + 0.5f, -1, 0) * uprightness;
    engine::AddForce(duckRig, Vector3::up * pull, ForceMode::Acceleration);
}

/// Presses the feet onto the ground while the fighter stands. The forces are switched off while it lies down or is in
/// the air.
void Standing::PressFeetToGround() {
    if (!leftKneeForce || !rightKneeForce) return;
    bool isStanding = info->sinceGrounded < 0.3f && info->sinceFallen > 0;
    leftKneeForce->set_enabled(isStanding);
    rightKneeForce->set_enabled(isStanding);
}

void Standing::ApplyGravity() {
    Vector3 pull = Vector3::down * (Time::get_fixedDeltaTime() * gravity * gravityForceMultiplayer);
    if (pull == Vector3::zero) return;
    for (const Ref<Rigidbody>& rig : rigs) engine::AddForce(rig, pull, ForceMode::Acceleration);
}

/// Returns how deep the fighter ducks: 0 = not at all, -1 = completely. The deeper it ducks, the less Stand() lifts its
/// head.
float Standing::GetDuckDepth() {
    if (controller->isAI || grabbing->isHoldingSomething || PauseManager::isPaused) return 0;
    if (TouchStick::get_Use_new_input() && !(mHasControl && IsStickUpOrDown())) return 0;
    // Lift the head again if it is less than one unit above the ground, and completely at half a unit. Otherwise, the
    // fighter would fall over while it ducks, and couldn't get up as long as the stick is pushed down.
    float headHeight = info->headTransform->get_position().y - info->landPosition.y;
    return 2 * Clamp(GetStickY() + 0.5f, -1, 0) * Clamp(2 * headHeight - 1, 0, 1);
}

void Standing::Stand() {
    float force = standForceCurve.Evaluate(info->shortestDistanceFromHeadToGround - GetDuckDepth());
    force *= standForceMultiplier;
    if (info->sinceFallen < 1) force *= getUpCurve.Evaluate(info->sinceFallen);
    for (const RigidbodyMovement& bodyPart : rigsToLift) {
        if (!bodyPart.rigidbody) continue;
        float speed = bodyPart.rigidbody->get_velocity().get_magnitude();  // moving body parts are lifted more
        float push = (force + speed * 100) * bodyPart.forceMultiplier * Time::get_fixedDeltaTime();
        bodyPart.rigidbody->AddForce(Vector3::up * push, ForceMode::Acceleration);
    }
    if (info->paceState == 0) PushBackFromEdge();
}

/// Pushes a fighter back onto the ground if it stands still with its torso beyond an edge. Otherwise, the fighter would
/// slowly slide off the edge.
void Standing::PushBackFromEdge() {
    constexpr float kStrength = 12;  // units/s² per unit beyond the edge; with 8, some fighters still slide off
    constexpr float kFootLength = 0.25f, kDepth = 2;
    constexpr int kGround = AllLayersExcept(
        {Layer::Player1, Layer::Player2, Layer::Player3, Layer::Player4, Layer::Horde, Layer::HeldWeapons});
    float overhang = info->get_overhang();
    if (overhang == 0) return;
    // Don't push the fighter back if there is also ground a little further out.
    Vector3 rayStart =
        info->mainRig->get_object()->get_position() + Vector3(0, 0, std::copysign(kFootLength, overhang));
    engine::Hit ground;
    if (engine::Physics::Raycast(rayStart, Vector3::down, ground, kDepth, kGround)) return;
    for (const Ref<Rigidbody>& rig : rigs)
        engine::AddForce(rig, Vector3(0, 0, -kStrength * overhang), ForceMode::Acceleration);
}

}  // namespace brawl
