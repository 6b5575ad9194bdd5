/*
 * Turns objects within the plane of the fight by dropping the x part, mirrors directions, and
 * builds hit masks.
 */
#include "game/arena/shots/ShotDirection.h"

#include "game/framework/util/Layer.h"

namespace brawl {

void RotateInPlane(SceneObject& object, Vector3 direction) {
    object.set_rotation(Quaternion::LookRotation({0, direction.y, direction.z}));
}

// The normal must have length 1.
Vector3 Reflect(Vector3 direction, Vector3 normal) { return direction - normal * (2 * Dot(direction, normal)); }

int GetHittableLayers(const SceneObject& fighter) {
    return AllLayersExcept({Layer::HeldWeapons, static_cast<Layer>(fighter.get_layer())});
}

}  // namespace brawl
