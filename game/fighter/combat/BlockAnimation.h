#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class CodeAnimation;

/// Keeps the block's power, and shows it as two arcs in front of the fighter: together they are as wide as the block.
class BlockAnimation : public Component {
public:
    bool isBlocking = false;
    Ref<LineRenderer> img1, img2;
    float radius = 0.95f;
    float blockPower = 1;
    float blockRange = 1;  ///< the power's upper bound is 1.5 times this

    void Start() override;
    void Update() override;

private:
    void Show(bool on);
    void Paint(Color color);
    void Fill(float amount);

    bool currentlyBlocking = false;
    bool isWhite = false;
    float sinceBlockStart = 1;
    float blinkCounter = 0;
    Ref<CodeAnimation> anim;
    Ref<CharacterInformation> char_info_;
};

}  // namespace brawl
