#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;
class HealthHandler;

/// The bar of a boss: what a hit took off drains in red at once, and in white a moment later.
class BossHealth : public Component {
public:
    Ref<HealthHandler> bossHealth;
    Ref<engine::Image> red, white, black;
    Curve redCurve, whiteCurve;  ///< of a loss, over 0 to 1
    float duration = 1;          ///< seconds of each

    void Start() override;
    void Update() override;
    void AttachBoss(Ref<HealthHandler> boss);

private:
    Routine ShowDamage(float damage);
    float get_share();

    float bossHp = 0;                  // the health last shown
    Ref<CodeStateAnimation> codeAnim;  // state 1: the bar is shown
};

}  // namespace brawl
