#pragma once
#include <map>

#include "game/Engine.h"

namespace brawl {

class BlockAnimation;
class Controller;
class Fighting;

/// Raises and lowers the block of an unarmed fighter. What a blocked hit does is decided where hits are judged.
class BlockHandler : public Component {
public:
    /// What a landed block leaves in the fighter's memory.
    struct BlockData {
        Ref<Controller> blocker;
        float blockTimeStamp = 0;  ///< since the level was loaded
    };

    float weight_scale = 10;     ///< of the body while blocking
    float protect_scale = 0.5f;  ///< of damage while blocking
    float sinceBlockStart = 1;
    bool isBlocking = false;
    float blockForce = 0;  ///< the hits that are blocked come from within 40 degrees times this
    Vector3 blockAngle;    ///< where it faces
    std::vector<Ref<AudioClip>> clips;
    std::vector<Ref<AudioClip>> blockConnectClips;

    void Start() override;
    void Update() override;

    void StartBlock();
    void EndBlock();
    float GetProtectedScale();
    /// Shows that a hit was blocked.
    void DoBlock();
    /// Whether a hit along `direction` meets the block.
    bool Covers(Vector3 direction);

private:
    void ScaleBodyWeight(float scale);

    std::vector<std::pair<Ref<Rigidbody>, float>> defualt_weights_;  // before the block
    float c = 0;                                                     // since the last start
    Ref<SceneObject> target;
    Ref<Fighting> fighting;
    Ref<BlockAnimation> anim;
    Ref<ParticleSystem> blockPart, blockPart2;
};

}  // namespace brawl
