/*
 * Keeps a ring and a text in step with a weapon's time limit. ConnectWeapon supplies the weapon
 * and rearms the countdown, and Update then polls the weapon's times.
 */
#include "game/fighter/opponents/BossTimer.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/arena/weapons/Weapon.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/match/flow/CountDown.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl {

void BossTimer::Start() { fight = get_object()->get_root()->GetComponent<Fighting>(); }

void BossTimer::ConnectWeapon(Ref<Weapon> newWeapon, std::string phase) {
    if (!newWeapon) return get_object()->SetActive(false);
    phaseText = std::move(phase);
    text->get_object()->SetActive(true);
    if (Ref<CodeAnimation> animation = text->GetComponent<CodeAnimation>()) animation->Play();
    weapon = newWeapon;
    get_object()->SetActive(true);
    hasSwitched = false;
}

void BossTimer::Update() {
    if (!weapon) return;
    float time = weapon->loseWeaponAfter, usedTime = weapon->get_usedTime();
    // A limit of 10 seconds with 5 used gives 0.5 * 0.5 = 0.25. A weapon without a limit leaves
    // the ring empty.
    phaseRing->fillAmount = weapon->loseWeaponOnReload || time <= 0 ? 0 : Clamp01(usedTime / time) * 0.5f;
    if (time > 0 && time - usedTime < 1 && !hasSwitched) {
        if (count) count->Countdown("");
        hasSwitched = true;
    }
    const std::string newText = fight && fight->counter < 0 ? "WAIT..." : phaseText;
    // The comparison uses untranslated texts, so that a translation is looked up only after a
    // change.
    if (newText != shown) text->set_text(LanguageTextComponent::Translate(newText));
    shown = newText;
}

}  // namespace brawl
