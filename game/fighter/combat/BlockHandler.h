#pragma once
#include <map>

#include "game/Engine.h"

namespace brawl {

class BlockAnimation;
class Controller;
class Fighting;

/// Starts and ends the block of an unarmed fighter. PunchForce and ProjectileCollision determine what happens when a
/// hit is blocked.
class BlockHandler : public Component {
public:
    /// Describes the last hit that a fighter has blocked. It is stored in the fighter's `TransientMemory`.
    struct BlockData {
        Ref<Controller> blocker;
        double blockTimeStamp = 0;  ///< in seconds since the level was loaded
    };

    float weight_scale = 10;     ///< factor for the mass of the body while blocking
    float protect_scale = 0.5f;  ///< factor for damage while blocking
    float sinceBlockStart = 1;
    bool isBlocking = false;
    /// Determines the angle that the block covers. A value of 1 stops hits that come from up to 40 degrees beside the
    /// direction of the block, and 0.5 from up to 20 degrees.
    float blockForce = 0;
    Vector3 blockAngle;  ///< the direction of the block
    std::vector<Ref<AudioClip>> clips;
    std::vector<Ref<AudioClip>> blockConnectClips;

    void Start() override;
    void Update() override;

    void StartBlock();
    void EndBlock();
    float GetProtectedScale();
    /// Plays the effects of a blocked hit, and stores the hit as BlockData.
    void DoBlock();
    /// Returns whether the fighter blocks a hit that moves in the given direction.
    bool BlocksHit(Vector3 hitDirection);

private:
    void ScaleBodyWeight(float scale);

    std::vector<std::pair<Ref<Rigidbody>, float>> defualt_weights_;  // body parts with their usual masses
    float c = 0;  // seconds since the last block began, or since the fighter was created
    Ref<SceneObject> target;
    Ref<Fighting> fighting;
    Ref<BlockAnimation> anim;
    Ref<ParticleSystem> blockPart, blockPart2;
};

}  // namespace brawl
