#pragma once
#include "game/Engine.h"

namespace brawl {

/// Turns an object to look along a direction as it is seen in the plane of the fight.
void LookInPlane(SceneObject& object, Vector3 direction);
/// Turned back by a surface.
Vector3 Reflect(Vector3 direction, Vector3 normal);
/// What a shot may hit that this fighter sends: everything but himself.
int LayersForShotsOf(const SceneObject& fighter);

}  // namespace brawl
