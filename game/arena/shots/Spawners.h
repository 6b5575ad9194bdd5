#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/Owner.h"

namespace brawl {

// Objects that make others: at once, later, now and then, or on what they hit.

/// Makes one when an event calls `GO`.
class SpawnObject : public Component {
public:
    engine::Original obj;
    bool canOnlyBeCalledOnce = false;
    bool identityRotation = false;
    bool mirrorLayers = false;  ///< shots among the new spare the owner's fighter

    void GO();

private:
    bool done = false;
};

/// Makes one when its time has come: a grenade its blast.
class SpawnObjectAfterDelay : public Owned {
public:
    engine::Original objectToSpawn;
    float secondsBeforeSpawn = 0;
    bool removeSelf = true;
    Vector3 specificSpawnRotation;  ///< zero: as this object stands
    bool identitySpawnRotation = false;
    bool dontStartCounting = false;  ///< waits for `StartCounting`

    void Start() override;
    void Update() override;
    void StartCounting();
    void Spawn();

private:
    bool done = false;
};

/// Makes one every few seconds, somewhere in a box, while a fight runs.
class SpawnObjectInRandomRange : public Component {
public:
    engine::Original obj;
    Vector3 spawn;        ///< the middle of the box …
    Vector3 randomSpawn;  ///< … and half its size
    bool useThisTransformsPosition = false;
    float cd = 0.5f;
    float aditionalRandomCd = 0;
    bool randomX = false;  ///< turned at random
    bool removeItemOnOutOfScreen = false;
    bool alwaysGo = false;  ///< also while nobody fights
    bool m_SyncPosition = false;

    void Update() override;

private:
    float counter = 0;
    float startCounter = 0;
};

/// Sticks one to the body that the projectile hit.
class SpawnStickyObject : public Component {
public:
    engine::Original stickyObject;
    void Hit(Vector3 position, Quaternion rotation, Ref<Rigidbody> body, Ref<Controller> shooter);
};

}  // namespace brawl
