/*
 * Creates copies of an object while a fight or the menu is running; at other times, both timers
 * stand still. The first copy only waits for "startDelay".
 */
#include "game/arena/movers/ObjectSpawner.h"

#include "game/match/flow/GameManager.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

void ObjectSpawner::Start() {
    counter = -Random::Range(0, addedRandom);
    startDelay += Random::Range(0, addedRandom);
}

void ObjectSpawner::Update() {
    if (!GameManager::inFight && !GameManager::stillInMenu) return;
    startDelay -= Time::get_deltaTime();
    if (startDelay > 0) return;
    counter += Time::get_deltaTime();
    if (allowedSpawns <= 0 || (!is_first_spwan && counter <= rate)) return;
    is_first_spwan = false;
    --allowedSpawns;
    // A negative start lengthens the next interval: with a rate of 5 and -1.5, it lasts about 6.5
    // seconds.
    counter = -Random::Range(0, addedRandom);
    Spawn();
}

void ObjectSpawner::Spawn() {
    const SceneObject& self = *get_object();
    MultiplayerManager::CreateOnAllDevices(objectToSpawn, self.get_position(), self.get_rotation(), m_SyncPosition);
}

}  // namespace brawl
