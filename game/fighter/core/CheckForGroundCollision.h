#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class HealthHandler;

/// Feels what a body part touches: ground, walls, and what hurts.
class CheckForGroundCollision : public Component {
public:
    bool isGrounded = false;  ///< touched ground within the last frame or two
    Vector3 collisionPosition;

    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    void Collide(const Contact& contact);
    void SufferFrom(const Contact& contact);
    void FallOut(const Contact& contact);
    bool CanStandOn(const SceneObject& other);
    bool Hugs(const Contact& contact);

    Ref<HealthHandler> health;
    Ref<Controller> controller;
    Ref<CharacterInformation> info;
    Ref<ParticleSystem> part;  // of falling out
    bool JustSwitched = false;
    bool isVitalPart = false;
};

}  // namespace brawl
