#pragma once
#include "game/Engine.h"
#include "game/framework/lua/ISceneManager.h"

namespace brawl::engine {
class TextRenderer;
}

namespace brawl {

class SpawnObjectAfterDelay;
class TeamHolder;
class Weapon;

// Components that only a few weapons use.

/// Animates a bow: the more the weapon is charged, the more the bow bends.
class BowHandler : public Component {
public:
    float velocityIncrease = 1;               ///< speed of the string
    Ref<SceneObject> top1, top2, bot1, bot2;  ///< the upper and lower parts of the bow, from the grip outward
    Ref<SceneObject> stringPos;               ///< center of the string
    float bendAmount = 20;                    ///< bending of the fully charged bow, in degrees

    void Start() override;
    void FixedStep() override;
    void Update() override;

private:
    Ref<Weapon> weapon;
    float drawVelocity = 0;
    float currentDraw = 0;
};

/// A bomb that shows its countdown. When the time is up, it damages all fighters in the same half of the arena.
class SCRIPT BombSpawn : public Component {
public:
    void Start() override;
    void LateUpdate() override;
    void Destroyed() override;
    void Explode();

private:
    Ref<engine::TextRenderer> text;
    Ref<SpawnObjectAfterDelay> bombScipt;
    bool isTimeUp = false;  // true: the time is up; false: if the bomb is destroyed now, it doesn't explode
    int weaponId = CommonDefinition::NoneWeaponId;
};

/// Applies a special effect to other players' fighters when this object touches them.
class BluntCollision : public Component {
public:
    std::string specialEffect;  ///< name of a method that is called with the body that was touched

    void ContactBegin(const Contact& contact) override;
};

}  // namespace brawl
