#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class Controller;
class MapInfo;

/// A weapon that lies on the ground, falls or was thrown. Fighters pick it up by touching it. A thrown weapon damages
/// the fighter that it hits.
class SCRIPT WeaponPickUp : public Component {
public:
    SCRIPT int id = 0;                ///< id of the weapon
    float upForce = 0;                ///< force that makes the weapon float; it grows as the ground gets closer
    float flyUpAfter = 7;             ///< infinite if the weapon is part of a map; other values have no effect
    float damage = 55;                ///< for the fighter who is hit when the weapon is thrown
    int sendTheMovementAbility = -1;  ///< number of a movement ability that the fighter gets; -1 = none
    bool unEnding = false;            ///< true: can be used any number of times, and returns to its position
    Ref<AudioClip> specialMusic;
    Ref<AudioClip> soundEffect;
    std::vector<Ref<AudioClip>> hitClips;  ///< a random sound is played when the thrown weapon hits something

    // --- Current state
    SCRIPT float counter = 0;             ///< seconds since creation; can't be picked up before 0.3
    SCRIPT float cantBePickledUpFor = 1;  ///< seconds until the weapon can be picked up
    SCRIPT bool isThrown = false;         ///< true from the throw until the weapon touches something
    SCRIPT bool canDealDamage = false;    ///< true after a throw, until the weapon hits something or gets slow
    SCRIPT Ref<Controller> damager;       ///< the fighter who threw the weapon
    bool wasDroppped = false;             ///< true: the weapon can't touch the fighter who dropped it yet
    float sinceDropCounter = 0;           ///< seconds until the weapon can touch that fighter

    void Created() override;
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void Destroyed() override;

    bool get_IsGroundWeapon();
    /// Initializes a weapon that is part of a map. In an online match, the weapon is registered, so that all devices
    /// can refer to it.
    void InitGroundWeapon();
    /// Adds the weapon to the lists of all black holes, see BlackHole::AddRunTimeWeapon.
    void InsertIntoBlackHole();
    void Throw(Ref<Controller> thrower);
    /// Makes the weapon collide with all fighters again, including the one who threw or dropped it.
    void EnableCollidersForThrower();
    Vector2 get_StartPos();
    uint16_t get_NetworkSpawnIndex();
    void InitNetwork(uint16_t index);
    double get_CurrentDeadTime();
    /// Ignores requests for this weapon for a number of seconds. Only online matches use this function.
    void DelayBy(float seconds);

private:
    void ApplyHoverForce();
    void DamageHitFighter(const Contact& contact);

    Ref<Rigidbody> rig;
    Ref<MapInfo> currentMapInfo;
    Vector3 startPos;
    bool activeColliders = false;
    float sinceThrow = 0;
    Vector2 m_StartPos;
    uint16_t mNetworkSpawnIndex = 0;
    double mCurrentDeadTime = 0;  // in an online match, no fighter can take the weapon before this game time
};

/// Changes the material of a pick-up while it can't be picked up yet.
class GhostGun : public Component {
public:
    Ref<Material> on;  ///< material of a pick-up that can be picked up; empty = each part keeps its own material
    Ref<Material> off;

    void Start() override;
    void Update() override;

private:
    std::vector<std::pair<Ref<engine::Visual>, Ref<Material>>> rends;  // with the material of an available pick-up
    Ref<WeaponPickUp> pickup;
    bool isOn = true;
};

/// Reduces the ConstantForce of its object to 75 %, except while the object rises.
class HelpUp : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
    Ref<ConstantForce> force;
    float forceAmount = 0;
};

/// Initializes a weapon that is part of the map: the child object that has the component WeaponPickUp.
class InitWeaponPickUpOnAwake : public Component {
public:
    void Created() override;
};

}  // namespace brawl
