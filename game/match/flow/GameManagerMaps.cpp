// Contains the functions of GameManager that load and remove maps, and that move the fighters to the podium.

#include "engine/console/Log.h"
#include "engine/physics/ConstantForce.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/PhysicsAnimation.h"
#include "game/fighter/body/SetMovementAbility.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/framework/util/RemoveComponents.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/framework/util/TimeHandler.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/Crown.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/BackGround.h"
#include "game/match/maps/LevelSelection.h"
#include "game/match/maps/MapInfo.h"
#include "game/match/maps/MapWrapper.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

using Corvale::ISceneManager;

static bool IsBuiltIn(const MapWrapper& map) { return map.MapType == 0; }
static bool IsHome(const MapWrapper& map) { return IsBuiltIn(map) && map.mapId == 0; }

/// Returns the name of the scene that contains a map. For the home map, the result is empty, because that map belongs
/// to the match scene.
static std::string GetMapSceneName(const MapWrapper& map) {
    if (IsHome(map)) return {};
    return IsBuiltIn(map) ? Scene::GetSceneName(map.mapId) : "custom";  // custom maps are built in an empty scene
}

// --- Loading

void GameManager::LoadMapCourotine(std::shared_ptr<MapWrapper> map, bool is_home) {
    if (!map) engine::NullReference::Throw(typeid(MapWrapper));
    if (currentMapInfo) oldMap = currentMapInfo;
    if (IsBuiltIn(*map)) {
        StartRoutine(LoadMap(map, is_home));
        return;
    }
    Scene::LoadAdditionalScene(GetMapSceneName(*map));
    Scene::set_activeScene(GetMapSceneName(*map));
    levelSelector->LoadCustomLevel(map, is_home);
    engine::Log::Info("Loaded custom map: {}", map->mapName);
    ApplyMapSettings();
}

Routine GameManager::LoadMap(std::shared_ptr<MapWrapper> mapIndex, bool) {
    if (IsHome(*mapIndex))
        throw std::invalid_argument("the home map can't be loaded, because it is part of the match scene");
    LoadReports reports;
    reports.failure = Callback<std::string, LoadResourceStatus, std::string, std::any>(
        this, "LoadMap", [this](std::string, LoadResourceStatus, std::string message, std::any) {
            engine::Log::Write(engine::LogLevel::Exception, message);
            OnLevelFinishedLoading();
        });
    std::string scene = GetMapSceneName(*mapIndex);
    Callback<std::string, float, std::any> loaded(this, "LoadMap", [this, scene](std::string, float, std::any) {
        Scene::set_activeScene(scene);  // objects that the map creates in its first frame disappear together with it
        OnLevelFinishedLoading();
    });
    isLoading = true;
    GameEntry::Resource->LoadScene(scene, 0, {loaded, reports});
    co_await Until{[this] { return !isLoading; }};
    co_await NextFrame{};
    ApplyMapSettings();
}

void GameManager::OnLevelFinishedLoading() { isLoading = false; }

void GameManager::ApplyMapSettings() {
    if (!currentMapInfo) return;
    dontSpawnItems = currentMapInfo->dontSpawnItems;
    extraSpawnWeaponTime = currentMapInfo->extraWeaponSpawnTime;
}

// --- Removing

void GameManager::OpenResultScene() {
    ISceneManager::Get().OpenRankScene();
    RemoveCurrentMap();
}

void GameManager::RemoveCurrentMap() {
    if (currentMapInfo) oldMap = currentMapInfo;
    if (stillInMenu) {
        RemoveHomeSceneMap();
    } else {
        StartRoutine(RemoveMap(lastMapNumber));
    }
    lastMapNumber = nullptr;
}

/// Destroys the home map immediately, and pushes all loose objects out of view.
void GameManager::RemoveHomeSceneMap() {
    Ref<SceneObject> map = get_object()->Find("Map");
    if (!map) return;
    Scene::Destroy(map);
    for (const Ref<Rigidbody>& body : GetComponentsInChildren<Rigidbody>()) {
        body->get_object()->AddComponent<ConstantForce>()->force = Vector3::forward * 1e6f;
        body->get_object()->AddComponent<RemoveAfterSeconds>();
    }
}

/// Returns the root objects of a map, including those that were created during the fight.
static std::vector<Ref<SceneObject>> GetMapObjects(const MapWrapper& map, const Ref<SceneObject>& root) {
    return IsHome(map) ? std::vector{root} : Scene::GetRoots(GetMapSceneName(map));
}

/// Moves the old map aside to make room for the next one. The fighters and the camera are moved by the same distance,
/// so that players don't notice this.
///
/// The next map is built at its final position. Moving the next map instead would disturb its joints, ropes and
/// platforms.
void GameManager::MoveOldMapAndFightersAside(const MapWrapper& previousMap) {
    Vector3 offset = Maps::myGlobalPosition;
    std::vector<Ref<SceneObject>> movedObjects = GetMapObjects(previousMap, oldMap->get_object());
    for (const Ref<Controller>& player : ControllerHandler::get_players())
        if (player) movedObjects.push_back(player->get_object());
    if (mapAnimation) movedObjects.push_back(mapAnimation->get_object());
    for (const Ref<SceneObject>& object : movedObjects) object->set_position(object->get_position() + offset);
    oldMap->dontFollowTheSwoosher = false;
}

Routine GameManager::RemoveMap(std::shared_ptr<MapWrapper> mapIndex) {
    Ref<MapInfo> removedMap = oldMap;  // a copy, because oldMap may change before the end
    if (!removedMap || !mapIndex) co_return;
    MoveOldMapAndFightersAside(*mapIndex);
    if (mapAnimation) {
        mapAnimation->dontPlayFor = 0;  // the last change of the map may have ended less than a second ago
        mapAnimation->state1 = true;
    }
    StartRoutine(PrepareMapForTravel(removedMap->get_object(), false));
    if (Ref<BackGround> background = removedMap->GetComponentInChildren<BackGround>()) background->FadeOut();
    co_await TimeHandler::WaitUnpausedSeconds(1);
    engine::Log::Info("Trying to unload scene nr: {}", mapIndex->ToString());
    if (removedMap && IsHome(*mapIndex))
        Scene::Destroy(removedMap->get_object());
    else if (removedMap)
        Scene::Unload(removedMap->get_object());  // don't use the name, because the next map may be the same arena
    if (mapAnimation) {
        mapAnimation->state1 = false;
        mapAnimation->dontPlayFor = 1;  // the camera has already arrived
    }
}

/// Stops all bodies of a map while the map moves out of view. During that time, objects with joints are replaced by
/// copies without physics.
Routine GameManager::PrepareMapForTravel(Ref<SceneObject> map, bool) {
    std::vector<Ref<Rigidbody>> frozen;
    for (const Ref<Rigidbody>& body : map->GetComponentsInChildren<Rigidbody>())
        if (!std::exchange(body->isKinematic, true) && !body->GetComponent<DontEnableRig>()) frozen.push_back(body);
    for (const Ref<engine::Joint>& joint : map->GetComponentsInChildren<engine::Joint>(true)) {
        Ref<SceneObject> original = joint->get_object();
        if (!original->get_activeSelf()) continue;  // an object with several joints has already been replaced
        Ref<SceneObject> dummy = Scene::CopyAndPrepare(original, original->get_parent(), [](SceneObject& copy) {
            RemoveComponents<engine::Joint>(copy);
            RemoveComponents<ConstantForce>(copy);
            RemoveComponents<Rigidbody>(copy);
        });
        dummy->AddComponent<JointDummy>();
        original->SetActive(false);
    }
    co_await NextFrame{};
    co_await Until{[this] { return !isLoading; }};
    co_await NextFrame{};
    co_await TimeHandler::WaitUnpausedSeconds(1);
    co_await Until{[this] { return !mapAnimation || !mapAnimation->get_isAnimating(); }};
    for (const Ref<JointDummy>& dummy : Scene::FindAll<JointDummy>()) Scene::Destroy(dummy->get_object());
    if (!map) co_return;
    for (const Ref<engine::Joint>& joint : map->GetComponentsInChildren<engine::Joint>(true))
        joint->get_object()->SetActive(true);
    for (const Ref<Rigidbody>& body : frozen)
        if (body) body->isKinematic = false;
}

// --- The podium

void GameManager::SetRankPlayerPos() {
    needToOpenRankScene = true;
    Ref<SceneObject> podium = Scene::Find("Rank");
    if (!podium)
        throw std::runtime_error("can't move the fighters to the podium: the scene has no object named 'Rank'");
    std::vector<ControllerPosIdx> ranks = ISceneManager::Get().GetRankPlayer();
    for (const ControllerPosIdx& rank : ranks) {
        if (!rank.controller || rank.posIdx < 0 || rank.posIdx >= podium->get_childCount()) continue;
        Vector3 place = podium->GetChild(rank.posIdx)->get_localPosition();
        StartRoutine(MovePlayer(FindOn<Rigidbody, Hip>(rank.controller->get_object()), place, false));
    }
    if (!ranks.empty() && crown) crown->SetNewKing(ranks.front().controller, true);
    ReviveAllPlayers(true);
}

Routine GameManager::MovePlayer(Ref<Rigidbody> player, Vector3 targetPosition, bool) {
    ++playersBeingMoved;
    Ref<SceneObject> fighter = player->get_object()->get_root();
    std::vector<Ref<Rigidbody>> bodies = fighter->GetComponentsInChildren<Rigidbody>();
    auto moveFighter = [&](Vector3 offset) {
        for (const Ref<Rigidbody>& body : bodies)
            if (body) body->get_object()->set_position(body->get_object()->get_position() + offset);
    };
    for (const Ref<Rigidbody>& body : bodies) body->isKinematic = true;
    if (Ref<SetMovementAbility> ability = fighter->GetComponent<SetMovementAbility>()) ability->Reset();
    DissarmPlayers();
    Ref<Controller> controller = fighter->GetComponent<Controller>();
    controller->SetCollision(false);

    Vector3 targetHipPosition = targetPosition + Vector3::up,
            pathToTarget = targetHipPosition - player->get_object()->get_position();
    for (float t = 0, last = 0; t < movePlayerTime; last = t) {
        t += Time::get_deltaTime();
        moveFighter(pathToTarget *
                    (movePlayerCurve.Evaluate(t / movePlayerTime) - movePlayerCurve.Evaluate(last / movePlayerTime)));
        co_await NextFrame{};
    }
    while (player && mapAnimation && mapAnimation->get_isAnimating()) {
        moveFighter(targetHipPosition - player->get_object()->get_position());
        co_await NextFrame{};
    }
    if (player) controller->SetCollision(true);
    ReviveAllPlayers(true);
    if (!MatchmakingHandler::get_IsNetworkMatch()) inFight = true;
    if (std::exchange(needToOpenRankScene, false)) ISceneManager::Get().OpenRankScene();
}

Routine GameManager::ReturnMainScene() {
    co_await RealSeconds{30};
    RestartGame();
}

}  // namespace brawl
