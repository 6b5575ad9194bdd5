#include "game/match/flow/GameManager.h"

#include <algorithm>

#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl {

int GameManager::playersBeingMoved = 0;
bool GameManager::inFight = false;
bool GameManager::stillInMenu = true;
static Ref<GameManager> instance;

Ref<GameManager> GameManager::get_Instance() { return instance; }
void GameManager::Created() {
    instance = this;
    numberOfMaps =
        Scene::get_sceneCount() - 2;  // all but the first and the last, which hold the framework and the match
    lastMapNumber = std::make_shared<MapWrapper>();
}

void GameManager::Update() { LetWeaponsFall(); }

void GameManager::KillPlayer(Ref<Controller> dying) {
    RemovePlayer(dying);
    Ref<CharacterStats> stats = dying->GetComponent<CharacterStats>();
    if (Ref<Controller> killer = dying->damager) {
        killer->OnKilledEnemy(dying);
        ++killer->GetComponent<CharacterStats>()->kills;
    } else {
        ++stats->suicides;
    }
    dying->OnDeath();
    ++stats->deaths;
}

void GameManager::ReviveAllPlayers(bool newMap) {
    playersAlive.clear();
    for (const Ref<Controller>& player : ControllerHandler::get_players()) {
        if (!player) continue;
        if (newMap) Revive(*player);
        if (!player->info->isDead) playersAlive.push_back(player);
    }
}

void GameManager::Revive(Controller& player) {
    Ref<HealthHandler> health = player.get_HeaderHandler();
    health->health = Corvale::ISceneManager::Get().GetCharHP(player.global_id, static_cast<float>(RealivePlayerMaxHp));
    health->maxHealth = std::max(health->maxHealth, health->health);
    health->sinceSpawn = 0;
    player.info->isDead = false;
    player.get_object()->SetActive(true);
    player.info->sinceFallen = 2;
    player.grabHandler->EndGrab();
    player.damager = nullptr;
}

void GameManager::RemovePlayer(Ref<Controller> player) { std::erase(playersAlive, player); }
int GameManager::GetPlayersAlive() { return static_cast<int>(playersAlive.size()); }
std::vector<Ref<Rigidbody>> GameManager::get_SpawnedWeapons() { return mSpawnedWeapons; }

}  // namespace brawl
