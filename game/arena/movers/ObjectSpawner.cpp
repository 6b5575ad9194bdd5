#include "game/arena/movers/ObjectSpawner.h"

#include "game/fighter/core/Controller.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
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
    counter = -Random::Range(0, addedRandom);
    Spawn();
}

void ObjectSpawner::Spawn() {
    const SceneObject& self = *get_object();
    if (MatchmakingHandler::get_IsNetworkMatch()) {
        if (MultiplayerManager::get_IsServer())
            MultiplayerManager::get_Instance()->SpawnObject(objectToSpawn, self.get_position(), self.get_eulerAngles(),
                                                            m_SyncPosition);
        return;
    }
    Ref<SceneObject> copy = Scene::CopyAt(objectToSpawn, self.get_position(), self.get_rotation());
    copy->SetActive(true);
    Ref<MultiplayerManager> multiplayer = MultiplayerManager::get_Instance();
    if (Ref<Controller> opponent = copy->GetComponent<Controller>(); opponent && multiplayer)
        multiplayer->AssignOpponentId(opponent);
}

}  // namespace brawl
