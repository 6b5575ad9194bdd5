#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeAnimation;
class CodeStateAnimation;
class MoveAlongPathUsingForce;
class PhysicsAnimation;

/// Starts all animations and path movements of the child objects, one after another. Event lists call "GO".
class PlayMoveAnimations : public Component {
public:
    float delay = 0;  ///< seconds between two starts

    void Start() override;
    void GO();
    void Stop();

private:
    Routine PlayAllAnimations();

    std::vector<Ref<MoveAlongPathUsingForce>> animations;
    std::vector<Ref<PhysicsAnimation>> anims;
    std::vector<Ref<CodeAnimation>> codeAnims;
    std::vector<Ref<CodeStateAnimation>> codeStateAnim;
};

}  // namespace brawl
