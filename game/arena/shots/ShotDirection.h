#pragma once
#include "game/Engine.h"

namespace brawl {

/// Rotates an object so that it points in this direction, without the part of the direction that leaves the plane of
/// the fight.
void RotateInPlane(SceneObject& object, Vector3 direction);
/// Returns the direction after a bounce off a surface with this normal.
Vector3 Reflect(Vector3 direction, Vector3 normal);
/// Returns the layers that this fighter's projectiles can hit, as a bit mask: everything except the fighter's own layer
/// and weapons in hand.
int GetHittableLayers(const SceneObject& fighter);

}  // namespace brawl
