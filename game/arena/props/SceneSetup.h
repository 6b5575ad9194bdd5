#pragma once
#include "game/netplay/props/MapInfoSyncableBase.h"

namespace brawl {

class GameManager;

// Components that change their object once, or bit by bit.

class SetRigidbodySettings : public Component {
public:
    float maxAngular = 0;  ///< of the own body, radians a second
    void Start() override;
};

/// Lets go of the children, and vanishes.
class SetChildrenFree : public Component {
public:
    bool allowForParent = false;  ///< also when it hangs below something itself
    void Start() override;
    void SetFree();
};

/// Until nothing is left.
class SCRIPT ShrinkOverTime : public Component {
public:
    SCRIPT float secondsToShrink = 1;
    void Start() override;
    void Update() override;

private:
    Vector3 localScale;
    float counter = 1;
};

/// The arena goes mad: every 0.3 s one more part of it begins to turn and to grow.
class ScaleRandomGameObjects : public Component {
public:
    void Start() override;
    void Update() override;

private:
    void PickOne();

    float counter = 0;
    Ref<GameManager> gameman;
    uint64_t chance = 0;  // its own, so that an online match goes mad in the same way on all devices
};

/// Shows one to three of its candidates. Online the host draws, and the others show the same.
class EnableObjectsPerPlayer : public MapInfoSyncableBase {
public:
    std::vector<Ref<SceneObject>> objects;

    void Created() override;
    void Start() override;
    std::vector<uint8_t> GetData() override;
    void SetData(const std::vector<uint8_t>& data) override;
    /// The length of the object's name as a check, then three numbers of candidates.
    void RecieveMapInfo(const std::vector<uint8_t>& data);

private:
    std::vector<uint8_t> shown;
};

// What follows only marks objects of an arena.

class PhysicsPath : public Component {};
class HostLeverHandler : public Component {};
class RaycastEvent : public Component {};
class WeaponCategoryTAG : public Component {};
class SpawnEnemy : public Component {
public:
    Ref<SceneObject> enemy;
};

}  // namespace brawl
