#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class CodeAnimation;

/// Calculates the angle that a fighter's block covers, and shows this angle as two arcs in front of the fighter.
class BlockAnimation : public Component {
public:
    bool isBlocking = false;
    Ref<LineRenderer> img1, img2;
    float radius = 0.95f;
    /// Determines the angle that the block covers, see BlockHandler::blockForce. Each block reduces this value by 0.3.
    /// Between blocks, it recovers by 0.3 per second.
    float blockPower = 1;
    float blockRange = 1;  ///< limits blockPower to 1.5 times this value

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
