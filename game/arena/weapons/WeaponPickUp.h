#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class Controller;
class MapInfo;

/// A weapon that lies, falls or flies, for whoever touches it. Thrown at somebody it hurts.
class SCRIPT WeaponPickUp : public Component {
public:
    SCRIPT int id = 0;                ///< the weapon's number
    float upForce = 0;                ///< lifts it off the ground, the stronger the nearer that is
    float flyUpAfter = 7;             ///< "never" for those that belong to a map
    float damage = 55;                ///< to whom it hits when somebody throws it
    int sendTheMovementAbility = -1;  ///< goes to whoever takes it; -1: none
    bool unEnding = false;            ///< stays when somebody takes it, and springs back to its place
    Ref<AudioClip> specialMusic;
    Ref<AudioClip> soundEffect;
    std::vector<Ref<AudioClip>> hitClips;  ///< one of them when it was thrown and touches something

    // --- As it is now
    SCRIPT float counter = 0;             ///< its age. Nobody takes it before 0.3
    SCRIPT float cantBePickledUpFor = 1;  ///< nobody takes it while this is above 0
    SCRIPT bool isThrown = false;         ///< and has touched nothing yet
    SCRIPT bool canDealDamage = false;    ///< thrown, and still fast
    SCRIPT Ref<Controller> damager;       ///< who threw it
    bool wasDroppped = false;             ///< and doesn't touch who let it go yet …
    float sinceDropCounter = 0;           ///< … for so long

    void Created() override;
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void Destroyed() override;

    bool get_IsGroundWeapon();
    /// For those that a map brings along.
    void InitGroundWeapon();
    void InsertIntoBlackHole();
    void Throw(Ref<Controller> thrower);
    /// From now on it touches everybody.
    void EnableCollidersForThrower();
    Vector2 get_StartPos();
    uint16_t get_NetworkSpawnIndex();
    void InitNetwork(uint16_t index);
    float get_CurrentDeadTime();
    void DelayBy(float seconds);

private:
    void Hover();
    void Hurt(const Contact& contact);

    Ref<Rigidbody> rig;
    Ref<MapInfo> currentMapInfo;
    Vector3 startPos;
    bool activeColliders = false;
    float sinceThrow = 0;
    Vector2 m_StartPos;
    uint16_t mNetworkSpawnIndex = 0;
    float mCurrentDeadTime = 0;  // nobody asks for it before
};

/// Shows by its colours whether the pick-up can be taken.
class GhostGun : public Component {
public:
    Ref<Material> on;  ///< none = its own colours
    Ref<Material> off;

    void Start() override;
    void Update() override;

private:
    std::vector<Ref<engine::Visual>> rends;
    Ref<WeaponPickUp> pickup;
    bool isOn = true;
};

/// Lets what a constant force carries sink more gently than it rises.
class HelpUp : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<Rigidbody> rig;
    Ref<ConstantForce> force;
    float forceAmount = 0;
};

/// Registers a weapon that comes with a map.
class InitWeaponPickUpOnAwake : public Component {
public:
    void Created() override;
};

}  // namespace brawl
