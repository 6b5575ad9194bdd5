#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class HealthHandler;

/// Handles the contacts of one body part. It detects ground and walls, and applies the damage of lava, spikes and
/// deadly areas.
class CheckForGroundCollision : public Component {
public:
    bool isGrounded = false;  ///< true if the body part touched ground in the last frame or the one before
    Vector3 collisionPosition;

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    void Collide(const Contact& contact);
    void ApplyHazardDamage(const Contact& contact);
    void FallOut(const Contact& contact);
    bool CanStandOn(const SceneObject& touchedObject);
    bool IsStableGround(const Contact& contact);

    Ref<HealthHandler> health;
    Ref<Controller> controller;
    Ref<CharacterInformation> info;
    Ref<ParticleSystem> part;  // shown where the fighter leaves the arena
    bool JustSwitched = false;
    bool isVitalPart = false;
};

}  // namespace brawl
