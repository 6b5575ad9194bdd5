#include "game/arena/shots/Spawners.h"

#include "game/arena/shots/Heading.h"
#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/StickyObject.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/motion/Chance.h"

namespace brawl {

void SpawnObject::GO() {
    if (done) return;
    done = canOnlyBeCalledOnce;
    const SceneObject& self = *get_object();
    Ref<SceneObject> made = obj.CopyAt(self.get_position(), identityRotation ? Quaternion() : self.get_rotation());
    made->AddComponent<RemoveOnLevelChange>();
    Ref<DamagerHolder> owner = GetComponent<DamagerHolder>();
    if (!mirrorLayers || !owner || !owner->damager) return;
    for (const Ref<RayCastForward>& shot : made->GetComponentsInChildren<RayCastForward>(true))
        if (!shot->dontChangeMask) shot->mask = LayersForShotsOf(*owner->damager->get_object());
}

void SpawnObjectAfterDelay::Start() {
    if (Ref<RandomValue> chance = GetComponent<RandomValue>()) secondsBeforeSpawn *= chance->value;
}

void SpawnObjectAfterDelay::StartCounting() { dontStartCounting = false; }

void SpawnObjectAfterDelay::Update() {
    if (dontStartCounting) return;
    secondsBeforeSpawn -= Time::get_deltaTime();
    if (secondsBeforeSpawn < 0 && !done) Spawn();
}

void SpawnObjectAfterDelay::Spawn() {
    done = true;
    Quaternion rotation = specificSpawnRotation != Vector3::zero ? Quaternion::Euler(specificSpawnRotation)
                                                                 : get_object()->get_rotation();
    if (identitySpawnRotation) rotation = {};
    HandOver(*objectToSpawn.CopyAt(get_object()->get_position(), rotation));
    if (removeSelf) Scene::Destroy(get_object());
}

void SpawnObjectInRandomRange::Update() {
    constexpr float kFirstSeconds = 1.5f;
    if (!GameManager::inFight && !alwaysGo) return;
    startCounter += Time::get_deltaTime();
    if (startCounter < kFirstSeconds) return;
    counter += Time::get_deltaTime();
    if (counter <= cd) return;
    counter = -Random::Range(0, aditionalRandomCd);
    auto within = [](float half) { return Random::Range(-half, half); };
    Vector3 middle = useThisTransformsPosition ? get_object()->get_position() : spawn;
    Vector3 place = middle + Vector3(within(randomSpawn.x), within(randomSpawn.y), within(randomSpawn.z));
    float angle = randomX ? static_cast<float>(Random::RangeInt(-360, 360)) : 0;
    if (MatchmakingHandler::get_IsNetworkMatch()) {  // the host creates the object on all devices
        if (MultiplayerManager::get_IsServer())
            MultiplayerManager::get_Instance()->SpawnObject(obj, place, angle, m_SyncPosition);
        return;
    }
    Ref<SceneObject> made = obj.CopyAt(place, Quaternion::Euler({angle, 0, 0}));
    if (removeItemOnOutOfScreen) made->AddComponent<RemoveOffScreen>();
}

void SpawnStickyObject::Hit(Vector3 position, Quaternion rotation, Ref<Rigidbody> body, Ref<Controller> shooter) {
    Ref<SceneObject> made = stickyObject.CopyAt(position, rotation);
    if (Ref<ProjectileCollision> shot = GetComponent<ProjectileCollision>()) shot->HandOver(*made);
    if (Ref<StickyObject> sticky = made->GetComponent<StickyObject>()) sticky->Stick(body, rotation, shooter);
}

}  // namespace brawl
