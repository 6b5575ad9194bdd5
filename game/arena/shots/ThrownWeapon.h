#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/DamageSource.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Blink;

/// A thrown blade or spear. It gets stuck where it hits, or breaks. A fighter who blocks it catches the weapon.
///
/// The object of a WeaponPickUp can have a disabled ThrownWeapon. It is enabled when a fighter throws the weapon. When
/// the weapon gets stuck in the ground, it can be picked up again.
class ThrownWeapon : public DamageSource {
public:
    float speed = 0;          ///< initial forward speed in units/s; 0 = the speed is set by the throw
    float damage = 55;        ///< for the fighter who is hit
    float length = 0;         ///< distance from the center to the tip
    int mask = -1;            ///< bit mask of the layers that the weapon can hit
    bool pierce = false;      ///< true: gets stuck in the target; false: breaks
    int weaponID = -1;        ///< id of the weapon that a fighter gets by catching it
    engine::Original debris;  ///< appears when the weapon breaks
    Ref<SceneObject> effect;  ///< not used

    void Enabled() override;
    void Start() override;
    void LateUpdate() override;
    void Destroyed() override;
    void Stick(const engine::Hit& hit);

private:
    void FollowHitObject();
    void StickInGround();
    bool TryLetFighterCatch(const SceneObject& fighter, Vector3 velocity);
    bool DamageBodyOrGetCaught(const engine::Hit& hit, Vector3 velocity);

    Ref<Rigidbody> rig;
    Ref<Blink> blink;
    Vector3 lastPos;
    bool done = false;
    bool hasCollision = false;  // true: the weapon sticks in the ground and can be picked up
    Ref<Collider> ground;
    Ref<SceneObject> stickObject;  // child of the target; the weapon follows it
};

/// Added to an object that a fighter has grabbed and thrown. If the object hits a fighter before anything else, it
/// damages the fighter and knocks them down.
class IsBeingThrown : public Component {
public:
    Ref<Controller> owner;
    void ContactBegin(const Contact& contact) override;

private:
    bool done = false;  // several body parts can touch the object in one step, but only the first contact counts
};

/// An item whose function is defined by scripts, such as a heart. Calls the scripts when a fighter touches it, and can
/// fly to a target.
class SCRIPT ItemPickUp : public Component {
public:
    SCRIPT int type = 0;
    SCRIPT int id = 0;
    float force = 5000;                        ///< force towards the target; it grows with the distance
    float upForce = 5000;                      ///< upward force before the item flies to the target
    SCRIPT float maxDrop = 0;                  ///< seconds until the item rises
    SCRIPT float maxPickup = 0;                ///< seconds for which it rises before it flies to the target
    SCRIPT Ref<SceneObject> autoPickupTarget;  ///< the target; if empty, the item doesn't fly
    SCRIPT Callback<Ref<Controller>> collisionEnterCB;
    SCRIPT Callback<> onUpdate;

    void Created() override;
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    SCRIPT void AddForce(Vector3 push);
    void InsertIntoBlackHole();

private:
    Ref<Rigidbody> rig;
    float sinceCollided = 0;  // seconds until the next contact is reported to the scripts
    float sinceDrop = 0;      // seconds since the item appeared
    float sincePickup = 0;    // seconds for which the item has risen
};

}  // namespace brawl
