#include "game/presentation/motion/Followers.h"

namespace brawl {

void KeepLocalPositionButStayInDimention::Start() { localPosition = get_object()->get_localPosition(); }

void KeepLocalPositionButStayInDimention::LateUpdate() {
    Ref<SceneObject> parent = get_object()->get_parent();
    if (!parent) return;
    Vector3 place = parent->TransformPoint(localPosition);
    get_object()->set_position({0, place.y, place.z});
}

void StayInDimension::LateUpdate() {
    Ref<SceneObject> object = get_object(), parent = object->get_parent();
    if (type != Type::rotation) {
        Vector3 place = object->get_position();
        object->set_position({0, place.y, place.z});
    }
    if (type != Type::position && parent) {
        Vector3 forward = parent->get_forward();
        object->set_rotation(Quaternion::LookRotation({0, forward.y, forward.z}));
    }
}

void FollowRotation::Update() {
    if (target) get_object()->set_rotation(target->get_rotation());
}

/// Limits a value. If "low" is greater than "high", "low" is used.
static float Between(float value, float low, float high) { return value < low ? low : std::min(value, high); }

void FollowTransform::LateUpdate() {
    if (!target) return;
    Ref<SceneObject> object = get_object();
    Vector3 place = target->get_position() * multiplier;
    local ? object->set_localPosition(place) : object->set_position(place);
    if (cap == Vector2()) return;
    place = object->get_position();
    object->set_position({place.x, Between(place.y, cap.y, capTop.y), Between(place.z, cap.x, capTop.x)});
}

void NoRotation::LateUpdate() { get_object()->set_rotation({}); }
void OrigoMeBro::LateUpdate() { get_object()->set_position({}); }
void Billboard::LateUpdate() { get_object()->set_rotation(Quaternion::LookRotation(Vector3::left)); }

void SetWorldPosition::Created() { LateUpdate(); }
void SetWorldPosition::LateUpdate() { get_object()->set_position(worldPosition); }

void PostionTracer::Update() {
    if (!target || !tracer) return;
    Vector3 to = target->get_position();
    tracer->set_position({isFixtX ? fixX : to.x, isFixY ? fixY : to.y, isFixZ ? fixZ : to.z});
}

}  // namespace brawl
