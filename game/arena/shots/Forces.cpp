/*
 * The components differ mainly in when they push. Some act once in Start and change the velocity
 * directly, regardless of mass. Others push in every fixed step, or while a body stays in a
 * trigger, and scale the push by an angle, a distance or a wobble. Most of the continuous ones
 * look up their body once in Start and keep it. Two of them also set the gravity of a fighter's
 * Standing to 0 while they push. AddJoints doesn't push at all, but links bodies.
 */
#include "game/arena/shots/Forces.h"

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "game/arena/shots/StickyObject.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/Standing.h"
#include "game/presentation/motion/Wobble.h"

namespace brawl {

using engine::ForceMode;

void AddForce::Start() {
    engine::AddForce(GetComponent<Rigidbody>(), get_object()->get_forward() * force, ForceMode::VelocityChange);
}

void AddForceToAllRigidbodyChildren::Start() {
    for (const Ref<Rigidbody>& body : GetComponentsInChildren<Rigidbody>())
        body->AddForce((selfForward ? body->get_object() : get_object())->get_forward() * force,
                       ForceMode::VelocityChange);
}

void AddRandomTorqueAndForce::Start() {
    Ref<Rigidbody> rig = GetComponent<Rigidbody>();
    if (!rig) return;
    auto randomize = [this](Vector3 vector) {
        // With random = 0.25, the result is 75% of the given vector plus a random vector of length
        // 0.25 at most. With random = 1, the given vector has no influence, and the length is at
        // most 1. The conversion below also turns the random portion.
        vector = vector * (1 - random) + Random::GetPointInUnitSphere() * random;
        return local ? get_object()->InverseTransformDirection(vector) : vector;
    };
    rig->AddForce(randomize(force), ForceMode::VelocityChange);
    rig->AddTorque(randomize(torque), ForceMode::VelocityChange);
}

void AddForceOverTime::Start() { rig = GetComponent<Rigidbody>(); }

void AddForceOverTime::FixedStep() {
    const SceneObject& self = *get_object();
    Vector3 axis = direction == Direction::Right ? self.get_right()
                   : direction == Direction::Up  ? self.get_up()
                                                 : self.get_forward();
    engine::AddForce(rig, axis * amount, ForceMode::Acceleration);
}

void AddForceWhenLookingDown::Start() { rig = GetComponent<Rigidbody>(); }

void AddForceWhenLookingDown::FixedStep() {
    constexpr float kMaxAngle = 30;
    Vector3 forward = get_object()->get_forward();
    // Straight down gives 1, an angle of 15 degrees gives 0.5, and 30 degrees or more gives 0.
    // Without the clamp, the force would reverse beyond 30 degrees.
    float fraction = Clamp01((kMaxAngle - Angle(Vector3::down, forward)) / kMaxAngle);
    engine::AddForce(rig, forward * (fraction * forceAmount), ForceMode::Acceleration);
}

void AddCircularForce::Start() { rig = GetComponent<Rigidbody>(); }

void AddCircularForce::FixedStep() {
    if (!center) return;
    // The cross product is perpendicular to the line to the center, so the push goes along the
    // circle and doesn't pull inward. A negative amount reverses the direction.
    Vector3 tangent = Cross(Vector3::right, get_object()->get_position() - center->get_position());
    engine::AddForce(rig, tangent.get_normalized() * amount, ForceMode::Acceleration);
}

void AddForceByWobble::Start() { wobble = GetComponentInChildren<Wobble>(); }

void AddForceByWobble::FixedStep() {
    // The force follows the sign of the wobble velocity, so it alternates between up and down.
    // This class doesn't look up "rig", which has to be assigned from outside.
    if (wobble) engine::AddForce(rig, Vector3::up * (amount * wobble->get_velocity()), ForceMode::Force);
}

void AddForceByRay::Start() {
    rig = GetComponentInParent<Rigidbody>();
    standing = GetComponentInParent<Standing>();
    // If no parent has a body but the object belongs to a fighter, the torso takes the push.
    if (!rig && standing) rig = FindOn<Rigidbody, Torso>(get_object()->get_root());
}

void AddForceByRay::Update() {
    if (!Time::get_frameHasFixedStep()) return;  // forces of several frames would add up until the next fixed step
    constexpr float kThickness = 0.3f;
    const SceneObject& self = *get_object();
    engine::Hit hit;
    if (!rig || !engine::Physics::CircleCast(self.get_position(), kThickness, self.get_forward(), hit, range)) return;
    // With range 5 and an obstacle at distance 1, the fraction is 0.8. The minus sign below pushes
    // away from the obstacle.
    float fraction = Clamp01((range - Distance(self.get_position(), hit.point)) / range);
    rig->AddForce(self.get_forward() * (-force * fraction));
    if (standing) standing->gravity = 0;
}

void AddForceToSticky::FixedStep() {
    // The body is read anew in each step, so the push starts as soon as the object sticks to
    // something.
    if (Ref<StickyObject> sticky = GetComponent<StickyObject>())
        engine::AddForce(sticky->get_hitR(), get_object()->get_forward() * force);
}

void AddForceByTrigger::TriggerStay(Ref<Collider> other) {
    Ref<Rigidbody> body = other->get_rigidbody();
    Ref<SceneObject> parent = get_object()->get_parent();
    // A range of 0 would cause a division by zero below.
    if (!body || range <= 0) return;
    Vector3 source = (parent ? parent : get_object())->get_position();
    // The distance to the parent sets only the strength. The direction is the forward axis of the
    // trigger, wherever the body is.
    float fraction = Clamp01((range - Distance(source, body->get_object()->get_position())) / range);
    body->AddForce(get_object()->get_forward() * (force * fraction));
    if (Ref<Standing> standing = body->get_object()->get_root()->GetComponent<Standing>()) standing->gravity = 0;
}

void AddJoints::Start() {
    Ref<Rigidbody> last;
    for (const Ref<Rigidbody>& body : GetComponentsInChildren<Rigidbody>()) {
        if (last) {
            // Each body except the first gets a joint to the one before it, so three bodies are
            // held by two joints. The order is that in which the bodies are returned. A single
            // body gets no joint.
            Ref<FixedJoint> link = body->get_object()->AddComponent<FixedJoint>();
            link->connectedBody = last;
            link->breakForce = link->breakTorque = breakForce;
        }
        last = body;
    }
}

}  // namespace brawl
