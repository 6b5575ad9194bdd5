#include "game/arena/weapons/Weapon.h"

#include "game/arena/weapons/WeaponPickUp.h"

namespace brawl {

uint8_t Weapon::get_Rarity() { return m_Rarity; }

int Weapon::get_WeaponId() {
    Ref<SceneObject> drop = weaponDrop;
    Ref<WeaponPickUp> pickUp = drop ? drop->GetComponent<WeaponPickUp>() : nullptr;
    return pickUp ? pickUp->id : -1;
}

float Weapon::GetGradualRotationSpeedScale() { return gradual_rotation_speed_scale_; }
void Weapon::SetGradualRotationSpeedScale(float to) { gradual_rotation_speed_scale_ = to; }
void Weapon::SetTorsoRecoilScale(float to) { torso_recoil_scale_ = to; }

}  // namespace brawl
