#include "game/fighter/opponents/BossHealth.h"

#include "engine/canvas/Image.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void BossHealth::Start() {
    codeAnim = GetComponentInChildren<CodeStateAnimation>();
    AttachBoss(bossHealth);
}

float BossHealth::get_share() { return bossHealth->maxHealth > 0 ? bossHealth->health / bossHealth->maxHealth : 0; }

void BossHealth::AttachBoss(Ref<HealthHandler> boss) {
    if (!boss) return;
    bossHealth = boss;
    bossHp = boss->health;
    red->fillAmount = white->fillAmount = get_share();
}

void BossHealth::Update() {
    if (!bossHealth || !codeAnim || !codeAnim->state1 || bossHealth->health == bossHp) return;
    if (bossHealth->health > bossHp) return AttachBoss(bossHealth);
    StartRoutine(ShowDamage(bossHp - bossHealth->health));
    bossHp = bossHealth->health;
}

Routine BossHealth::ShowDamage(float) {
    float before = red->fillAmount, lost = before - std::max(get_share(), 0.0f);
    for (float passed = 0; passed < 1;) {
        passed += Time::get_deltaTime() / duration;
        red->fillAmount = before - lost * std::min(redCurve.Evaluate(passed), 1.0f);
        co_await NextFrame{};
    }
    co_await Seconds{0.3f};
    float last = 0;
    for (float passed = 0; passed < 1;) {
        passed += Time::get_deltaTime() / duration;
        float now = whiteCurve.Evaluate(passed);
        white->fillAmount -= (now - last) * lost;
        last = now;
        co_await NextFrame{};
    }
}

}  // namespace brawl
