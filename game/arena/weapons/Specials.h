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

// What gives single weapons their character.

/// Bends a bow's limbs and pulls its string, as far as the weapon is charged.
class BowHandler : public Component {
public:
    float velocityIncrease = 1;               ///< how fast the string follows; it swings a little
    Ref<SceneObject> top1, top2, bot1, bot2;  ///< the limbs, from the grip outwards
    Ref<SceneObject> stringPos;               ///< the string's middle
    float bendAmount = 20;                    ///< degrees, fully drawn

    void Start() override;
    void FixedStep() override;
    void Update() override;

private:
    Ref<Weapon> weapon;
    float drawVelocity = 0;
    float currentDraw = 0;
};

/// Counts down in public. When the time is up everybody on its half of the arena is hurt.
class BombSpawn : public Component {
public:
    void Start() override;
    void LateUpdate() override;
    void Destroyed() override;
    void Explode();

private:
    Ref<engine::TextRenderer> text;
    Ref<SpawnObjectAfterDelay> bombScipt;
    bool isTime = false;  // or else somebody cleared it away
    int weaponId = CommonDefinition::NoneWeaponId;
};

/// Does something special to the first of the others whom it touches.
class BluntCollision : public Component {
public:
    std::string specialEffect;  ///< called by name, with the body that was touched

    void ContactBegin(const Contact& contact) override;
};

}  // namespace brawl
