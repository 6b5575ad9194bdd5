#include <algorithm>

#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/match/flow/GameManager.h"

namespace brawl {

struct Weapon::DistAngleParam {
    Vector3 way;        ///< from the muzzle to the fighter
    float dist, angle;  ///< length of "way", and its angle to the line of fire in degrees
};

/// Aim assist for online matches: returns the direction to a fighter close to the line of fire, if the scripts allow
/// this correction. Fighters with the smallest angle to the line of fire are checked first.
Vector3 Weapon::ApplyAimAssist(Vector3 start, Vector3 direction) {
    std::vector<DistAngleParam> candidates;
    for (const Ref<Controller>& other : GameManager::get_Instance()->playersAlive) {
        if (!other || other == controller || other->info->isDead) continue;
        Vector3 offset = other->GetAimer()->get_position() - start;
        offset.x = 0;
        candidates.push_back(
            {offset, offset.get_magnitude(), std::abs(SignedAngle(direction, offset, Vector3::right))});
    }
    std::stable_sort(candidates.begin(), candidates.end(),
                     [](const DistAngleParam& a, const DistAngleParam& b) { return a.angle < b.angle; });
    for (const DistAngleParam& candidate : candidates) {
        if (candidate.dist < std::numeric_limits<float>::epsilon()) break;  // the fighter is directly at the muzzle
        if (CSCallback::CallIfDefined<bool>("NeedModifyBulletDir", candidate.dist, candidate.angle))
            return candidate.way.get_normalized();
    }
    return direction;
}

}  // namespace brawl
