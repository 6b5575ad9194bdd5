#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class HealthHandler;

/// Detects whether a body part touches the ground or a wall. Also applies the damage of lava, spikes and deadly areas
/// that the body part touches.
class CheckForGroundCollision : public Component {
public:
    bool isGrounded = false;  ///< true if the body part touched ground in one of the last two fixed steps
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
    Ref<ParticleSystem> part;   // particles that are shown where the fighter leaves the arena
    bool JustSwitched = false;  // true: touched ground since the last call of Update
    bool isVitalPart = false;
};

}  // namespace brawl
