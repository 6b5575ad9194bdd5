/*
 * Steadies a grounded fighter with a horizontal push on one knee per frame. Update takes the knee
 * of the leg that is closer to vertical and pushes it the way both legs lean together.
 */
#include "game/fighter/body/Balance.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CharacterInformation.h"

namespace brawl {

void Balance::Start() {
    info = GetComponent<CharacterInformation>();
    leftKnee = FindOn<Rigidbody, LeftKnee>(get_object());
    rightKnee = FindOn<Rigidbody, RightKnee>(get_object());
    leftLeg = FindOn<Rigidbody, LeftLeg>(get_object());
    rightLeg = FindOn<Rigidbody, RightLeg>(get_object());
}

void Balance::Update() {
    if (info->sinceFallen <= 0 || !info->isGrounded || !leftLeg || !rightLeg) return;
    Vector3 left = leftLeg->get_object()->get_up(), right = rightLeg->get_object()->get_up();
    const Ref<Rigidbody>& knee = Angle(left, Vector3::up) < Angle(right, Vector3::up) ? leftKnee : rightKnee;
    // The up vectors have length 1. Two legs tilted by 30 degrees to the same side give a
    // horizontal length of 0.5 + 0.5 = 1. Equal tilts to opposite sides cancel out, so evenly
    // spread legs cause no push.
    Vector3 lean = left + right;
    float strength = 10000 * balanceForce * (info->paceState == 0 ? 1.5f : 1) * Time::get_deltaTime();
    engine::AddForce(knee, Vector3(lean.x, 0, lean.z) * strength, engine::ForceMode::Acceleration);
}

}  // namespace brawl
