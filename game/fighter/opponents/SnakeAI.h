#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class DamagerHolder;
class HealthHandler;

/// A snake: a head that hunts the nearest fighter, and a body that winds along. It bites, and hurls its victim away.
class SnakeAI : public Component {
public:
    Ref<Rigidbody> mainRig;            ///< the head
    std::vector<Ref<Rigidbody>> rigs;  ///< what winds, from the head on
    float movementSpeed = 0;
    float gravity = 0;                  ///< on all of it, besides the usual one
    float playerForceMultiplier = 1;    ///< how strongly it pulls and hurls
    float playerForceMultiplierUp = 1;  ///< how strongly it pulls down
    float rangeMultiplier = 1;          ///< its reach
    float damageMultiplier = 1;         ///< a bite takes five times as much
    float targetRange = 10;             ///< how far it sees

    void Created() override;
    void Start() override;
    void Update() override;
    void Disabled() override;

    /// The host of an online match says whom it hunts; nobody = none.
    void NetworkForceNewTarget(Ref<Controller> controller);

private:
    void SetStats();
    void LoadSkin();
    void Wind();
    void Wander();
    void LookForPrey();
    void Hunt();
    void HoldAndBite(Vector3 away, float distance);
    void Bite(Vector3 away);
    void OnMatchEnded();

    Ref<Rigidbody> target;                        // the hip of whom it hunts
    Ref<CharacterInformation> targetInformation;  // and who that is
    Ref<Controller> mTargetController;
    float snakeCounter = 0;     // seconds of this hunt
    float reactionCounter = 0;  // towards the next bite
    float lifeCounter = 0;
    float randomOffset = 0, randomSpeed = 1;
    Ref<CharacterInformation> info;
    Ref<HealthHandler> healHandler;
    Ref<DamagerHolder> holder;  // on whose behalf it bites
    Ref<LineRenderer> snakeRender;
};

}  // namespace brawl
