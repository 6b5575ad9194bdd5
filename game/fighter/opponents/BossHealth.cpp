#include "game/fighter/opponents/BossHealth.h"

#include "engine/canvas/Image.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void BossHealth::Start() {
    codeAnim = GetComponentInChildren<CodeStateAnimation>();
    AttachBoss(bossHealth);
}

float BossHealth::GetHealthFraction() {
    return bossHealth->maxHealth > 0 ? bossHealth->health / bossHealth->maxHealth : 0;
}

void BossHealth::AttachBoss(Ref<HealthHandler> boss) {
    if (!boss) return;
    bossHealth = boss;
    bossHp = boss->health;
    red->fillAmount = white->fillAmount = GetHealthFraction();
}

void BossHealth::Update() {
    if (!bossHealth || !codeAnim || !codeAnim->state1 || bossHealth->health == bossHp) return;
    if (bossHealth->health > bossHp) return AttachBoss(bossHealth);
    StartRoutine(ShowDamage(bossHp - bossHealth->health));
    bossHp = bossHealth->health;
}

Routine BossHealth::ShowDamage(float) {
    float before = red->fillAmount, lost = before - std::max(GetHealthFraction(), 0.0f);
    for (float progress = 0; progress < 1;) {
        progress += Time::get_deltaTime() / duration;
        red->fillAmount = before - lost * std::min(redCurve.Evaluate(progress), 1.0f);
        co_await NextFrame{};
    }
    co_await Seconds{0.3f};
    float lastCurveValue = 0;
    for (float progress = 0; progress < 1;) {
        progress += Time::get_deltaTime() / duration;
        float curveValue = whiteCurve.Evaluate(progress);
        // After several hits in quick succession, the values of "lost" add up to more than the boss has lost. The white
        // bar must not become shorter than the red one. Otherwise, it would stay hidden after all further hits.
        white->fillAmount = std::max(white->fillAmount - (curveValue - lastCurveValue) * lost, red->fillAmount);
        lastCurveValue = curveValue;
        co_await NextFrame{};
    }
}

}  // namespace brawl
