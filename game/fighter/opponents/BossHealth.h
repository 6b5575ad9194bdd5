#pragma once
#include "game/Engine.h"

namespace brawl {

class CodeStateAnimation;
class HealthHandler;

/// Shows the health of a boss. After a hit, the red bar shrinks to the remaining health, and then the white bar
/// follows.
class BossHealth : public Component {
public:
    Ref<HealthHandler> bossHealth;
    Ref<engine::Image> red, white, black;
    Curve redCurve, whiteCurve;  ///< how a bar shrinks; time and value run from 0 to 1
    float duration = 1;          ///< seconds in which a bar shrinks

    void Start() override;
    void Update() override;
    void AttachBoss(Ref<HealthHandler> boss);

private:
    Routine ShowDamage(float damage);
    float GetHealthFraction();

    float bossHp = 0;                  // the health that the bar shows
    Ref<CodeStateAnimation> codeAnim;  // shows the bar while its "state1" is true
};

}  // namespace brawl
