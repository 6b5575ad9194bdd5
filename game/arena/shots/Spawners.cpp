/*
 * Copies prepared objects into the scene on a call, after a countdown, at random places, or at the
 * point of a hit. SpawnObjectAfterDelay and SpawnStickyObject pass the attacker on to their
 * copies, and SpawnObject can adapt the masks of the projectiles in its copy. Only the random
 * spawner creates its copies through MultiplayerManager.
 */
#include "game/arena/shots/Spawners.h"

#include "game/arena/shots/ProjectileCollision.h"
#include "game/arena/shots/RayCastForward.h"
#include "game/arena/shots/ShotDirection.h"
#include "game/arena/shots/StickyObject.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/motion/RandomProperties.h"

namespace brawl {

void SpawnObject::GO() {
    if (done) return;
    // Stays false for an object that may be used repeatedly, so the check above never stops it.
    done = canOnlyBeCalledOnce;
    const SceneObject& self = *get_object();
    Ref<SceneObject> copy = obj.CopyAt(self.get_position(), identityRotation ? Quaternion() : self.get_rotation());
    copy->AddComponent<RemoveOnLevelChange>();
    Ref<DamagerHolder> owner = GetComponent<DamagerHolder>();
    if (!mirrorLayers || !owner || !owner->damager) return;
    for (const Ref<RayCastForward>& shot : copy->GetComponentsInChildren<RayCastForward>(true))
        if (!shot->dontChangeMask) shot->mask = GetHittableLayers(*owner->damager->get_object());
}

void SpawnObjectAfterDelay::Start() {
    // The random value is a factor: a delay of 2 seconds with the value 1.5 becomes 3 seconds.
    if (Ref<RandomValue> random = GetComponent<RandomValue>()) secondsBeforeSpawn *= random->value;
}

void SpawnObjectAfterDelay::StartCounting() { dontStartCounting = false; }

void SpawnObjectAfterDelay::Update() {
    if (dontStartCounting) return;
    secondsBeforeSpawn -= Time::get_deltaTime();
    if (secondsBeforeSpawn < 0) Spawn();
}

void SpawnObjectAfterDelay::Spawn() {
    // If the object isn't removed, Update calls this again in every frame, and only the first call
    // may create a copy.
    if (std::exchange(done, true)) return;
    Quaternion rotation = specificSpawnRotation != Vector3::zero ? Quaternion::Euler(specificSpawnRotation)
                                                                 : get_object()->get_rotation();
    // Takes precedence over both rotations above.
    if (identitySpawnRotation) rotation = {};
    CopyAttackerTo(*objectToSpawn.CopyAt(get_object()->get_position(), rotation));
    if (removeSelf) Scene::Destroy(get_object());
}

void SpawnObjectInRandomRange::Update() {
    constexpr float kInitialDelay = 1.5f;
    if (!GameManager::inFight && !alwaysGo) return;
    startCounter += Time::get_deltaTime();
    // These first 1.5 seconds pass only once, because "startCounter" is never reset.
    if (startCounter < kInitialDelay) return;
    counter += Time::get_deltaTime();
    if (counter <= cd) return;
    // A negative start extends the next wait: with "cd" 0.5 and a random 1.2, the next copy
    // follows after about 1.7 seconds.
    counter = -Random::Range(0, aditionalRandomCd);
    auto getRandomOffset = [](float halfSize) { return Random::Range(-halfSize, halfSize); };
    Vector3 center = useThisTransformsPosition ? get_object()->get_position() : spawn;
    Vector3 position = center + Vector3(getRandomOffset(randomSpawn.x), getRandomOffset(randomSpawn.y),
                                        getRandomOffset(randomSpawn.z));
    float angle = randomX ? static_cast<float>(Random::RangeInt(-360, 360)) : 0;
    Quaternion rotation = Quaternion::Euler({angle, 0, 0});
    Ref<SceneObject> copy = MultiplayerManager::CreateOnAllDevices(obj, position, rotation, m_SyncPosition);
    if (copy && removeItemOnOutOfScreen) copy->AddComponent<RemoveOffScreen>();
}

void SpawnStickyObject::Hit(Vector3 position, Quaternion rotation, Ref<Rigidbody> body, Ref<Controller> shooter) {
    Ref<SceneObject> copy = stickyObject.CopyAt(position, rotation);
    copy->AddComponent<RemoveOnLevelChange>();
    if (Ref<ProjectileCollision> shot = GetComponent<ProjectileCollision>()) shot->CopyAttackerTo(*copy);
    // The copy already stands at the hit point here, which is where Stick puts the anchor.
    if (Ref<StickyObject> sticky = copy->GetComponent<StickyObject>()) sticky->Stick(body, rotation, shooter);
}

}  // namespace brawl
