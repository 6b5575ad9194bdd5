#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class CodeAnimation;

/// Calculates how wide a fighter's block is, and shows it as two arcs in front of the fighter.
class BlockAnimation : public Component {
public:
    bool isBlocking = false;
    Ref<LineRenderer> img1, img2;
    float radius = 0.95f;
    /// Width of the block, see BlockHandler::blockForce. Each block reduces it by 0.3. It recovers by 0.3 per second.
    float blockPower = 1;
    float blockRange = 1;  ///< maximum of blockPower is 1.5 times this value

    void Start() override;
    void Update() override;

private:
    void Show(bool isShown);
    void SetColor(Color color);
    void DrawArcs(float circleFraction);

    bool currentlyBlocking = false;
    bool isWhite = false;
    float sinceBlockStart = 1;
    float blinkCounter = 0;
    Ref<CodeAnimation> anim;
    Ref<CharacterInformation> char_info_;
};

}  // namespace brawl
