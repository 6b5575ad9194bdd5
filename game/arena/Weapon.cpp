/*
 * Reads and stores the scale of the gradual rotation speed, initially 1.
 */
#include "game/arena/Weapon.h"

namespace brawl {

float Weapon::GetGradualRotationSpeedScale() { return gradualRotationSpeedScale; }
void Weapon::SetGradualRotationSpeedScale(float to) { gradualRotationSpeedScale = to; }

}  // namespace brawl
