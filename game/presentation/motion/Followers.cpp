/*
 * Corrects the position or rotation of scene objects again on every frame, because their parents
 * and targets may keep moving. The components share no state. KeepLocalPositionButStayInDimention
 * remembers its offset in Start and needs it in LateUpdate; the others work from the current
 * transforms and their own settings.
 */
#include "game/presentation/motion/Followers.h"

namespace brawl {

void KeepLocalPositionButStayInDimention::Start() { localPosition = get_object()->get_localPosition(); }

void KeepLocalPositionButStayInDimention::LateUpdate() {
    Ref<SceneObject> parent = get_object()->get_parent();
    if (!parent) return;
    Vector3 position = parent->TransformPoint(localPosition);
    get_object()->set_position({0, position.y, position.z});
}

void StayInDimension::LateUpdate() {
    Ref<SceneObject> object = get_object(), parent = object->get_parent();
    if (type != Type::rotation) {
        Vector3 worldPosition = object->get_position();
        object->set_position({0, worldPosition.y, worldPosition.z});
    }
    if (type != Type::position && parent) {
        // Dropping x turns the direction into the plane: a parent facing (0.6, 0, 0.8) yields (0,
        // 0, 0.8), straight along z.
        Vector3 forward = parent->get_forward();
        object->set_rotation(Quaternion::LookRotation({0, forward.y, forward.z}));
    }
}

void FollowRotation::Update() {
    if (target) get_object()->set_rotation(target->get_rotation());
}

/// Limits a value. Unlike std::clamp, this function accepts a "low" that is greater than "high".
static float Limit(float value, float low, float high) { return value < low ? low : std::min(value, high); }

void FollowTransform::LateUpdate() {
    if (!target) return;
    Ref<SceneObject> object = get_object();
    Vector3 position = target->get_position() * multiplier;
    local ? object->set_localPosition(position) : object->set_position(position);
    if (cap == Vector2()) return;
    // The limits apply to world coordinates, so the position is read back even in local mode. With
    // cap (-5, 2) and capTop (5, 8), a y of 10 becomes 8 and a z of -7 becomes -5.
    position = object->get_position();
    object->set_position({position.x, Limit(position.y, cap.y, capTop.y), Limit(position.z, cap.x, capTop.x)});
}

void NoRotation::LateUpdate() { get_object()->set_rotation({}); }
void OrigoMeBro::LateUpdate() { get_object()->set_position({}); }
void Billboard::LateUpdate() { get_object()->set_rotation(Quaternion::LookRotation(Vector3::left)); }

void SetWorldPosition::Created() { LateUpdate(); }
void SetWorldPosition::LateUpdate() { get_object()->set_position(worldPosition); }

void PostionTracer::Update() {
    if (!target || !tracer) return;
    Vector3 position = target->get_position();
    tracer->set_position({isFixtX ? fixX : position.x, isFixY ? fixY : position.y, isFixZ ? fixZ : position.z});
}

}  // namespace brawl
