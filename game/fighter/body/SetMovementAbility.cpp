/*
 * Switches a fighter between sets of abilities: flying, extra objects, toughness and the boss's
 * health bar. SetAbility applies one entry of the list and then revives the players. Reset hides
 * the objects of all entries and ends flying. Created fetches the controller and the health that
 * both functions use, so it has to run first.
 */
#include "game/fighter/body/SetMovementAbility.h"

#include <algorithm>

#include "engine/console/Log.h"
#include "engine/render/Material.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/BossHealth.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

void SetMovementAbility::Created() {
    controller = GetComponent<Controller>();
    health = GetComponent<HealthHandler>();
}

/// Shows or hides the boss's health bar. If "bossHealth" isn't set, this uses the health bar that it finds in the
/// scene.
void SetMovementAbility::ShowBossHealthBar(bool isShown) {
    Ref<BossHealth> healthBar =
        bossHealth ? bossHealth->GetComponentInChildren<BossHealth>() : Scene::FindFirst<BossHealth>();
    // The animation is looked up until it is found and then kept, so a later change of bossHealth
    // doesn't replace it.
    if (!anim && healthBar) anim = healthBar->GetComponentInChildren<CodeStateAnimation>();
    if (anim) anim->state1 = isShown;
}

// Objects of an ability that was set earlier stay active here, because only Reset hides them. An
// index outside the list changes nothing.
void SetMovementAbility::SetAbility(int i) {
    if (i < 0 || i >= static_cast<int>(abilities.size())) return;
    const MovementAbility& ability = abilities[i];
    controller->pickUpWeaponCB(true);
    for (const Ref<SceneObject>& object : ability.objects) {
        object->SetActive(true);
        if (!ability.wingMat) continue;
        for (const Ref<ParticleSystem>& particles : object->GetComponentsInChildren<ParticleSystem>(true))
            particles->sharedMaterial = ability.wingMat;
    }
    controller->canFly = ability.canFly;
    controller->flySpeed = ability.flySpeed;
    ShowBossHealthBar(ability.showHPBar);
    auto players = ControllerHandler::get_players();
    std::erase(players, nullptr);  // remove empty player slots
    // The toughness grows with the number of players: a maxHP of 100 and 3 players give 300, so
    // the fighter takes a third of the damage. Without players, the factor is 1 instead of 0.
    health->bossHealthZ = ability.maxHP * std::max(static_cast<float>(players.size()), 1.0f);
    engine::Log::Info("reviving all players!");
    if (GameManager::get_Instance()) GameManager::get_Instance()->ReviveAllPlayers(false);
}

void SetMovementAbility::Reset() {
    controller->pickUpWeaponCB(false);
    for (const MovementAbility& ability : abilities)
        for (const Ref<SceneObject>& object : ability.objects) object->SetActive(false);
    health->bossHealthZ = 100;
    controller->canFly = false;
    ShowBossHealthBar(false);
}

}  // namespace brawl
