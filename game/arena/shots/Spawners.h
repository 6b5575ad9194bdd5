#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/DamageSource.h"

namespace brawl {

// Components that copy objects into the scene: on an event, after a delay, at intervals, or where a projectile hits.

/// Creates a copy of an object when an event list calls "GO".
class SpawnObject : public Component {
public:
    engine::Original obj;
    bool canOnlyBeCalledOnce = false;
    bool identityRotation = false;
    bool mirrorLayers = false;  ///< true: projectiles in the copy can't hit the fighter who owns this object

    void GO();

private:
    bool done = false;
};

/// Creates a copy of an object after a delay, such as the explosion of a grenade.
class SpawnObjectAfterDelay : public DamageSource {
public:
    engine::Original objectToSpawn;
    float secondsBeforeSpawn = 0;
    bool removeSelf = true;
    Vector3 specificSpawnRotation;  ///< in degrees; zero = the rotation of this object
    bool identitySpawnRotation = false;
    bool dontStartCounting = false;  ///< true: the delay begins when StartCounting is called

    void Start() override;
    void Update() override;
    void StartCounting();
    void Spawn();

private:
    bool done = false;
};

/// Creates copies of an object at random positions in a box, at regular intervals during a fight.
class SpawnObjectInRandomRange : public Component {
public:
    engine::Original obj;
    Vector3 spawn;                           ///< center of the box
    Vector3 randomSpawn;                     ///< half of the size of the box
    bool useThisTransformsPosition = false;  ///< true: this object is the center of the box, instead of "spawn"
    float cd = 0.5f;                         ///< seconds between two copies
    float aditionalRandomCd = 0;             ///< maximum number of random seconds that are added each time
    bool randomX = false;                    ///< true: the copies have random rotations
    bool removeItemOnOutOfScreen = false;
    bool alwaysGo = false;        ///< true: also creates copies while no fight is running
    bool m_SyncPosition = false;  ///< true: in online matches, the host sends the positions of the copies

    void Update() override;

private:
    float counter = 0;
    float startCounter = 0;
};

/// Creates a copy of an object, and attaches it to the body that the projectile hit.
class SpawnStickyObject : public Component {
public:
    engine::Original stickyObject;
    void Hit(Vector3 position, Quaternion rotation, Ref<Rigidbody> body, Ref<Controller> shooter);
};

}  // namespace brawl
