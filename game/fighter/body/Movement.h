#pragma once
#include "game/fighter/body/RigidbodyMovement.h"

namespace brawl {

class CharacterInformation;
class Controller;
class Fighting;
class GrabHandler;
class Standing;

/// Runs, flies and jumps: each command is one push on the whole body.
class Movement : public Component {
public:
    std::vector<RigidbodyMovement> rigsToMove;  ///< further pushes, to lean into the run
    float forceMultiplier = 1;                  ///< of a run: 2500 speed every limb up by 50 units/s²
    float jumpForceMultiplier = 1;              ///< speed with which every limb leaves the ground
    float jumpTime = 0.5f;                      ///< seconds; half of it counts as spent in the air when a jump begins
    float twoPhasejumpForceMultiplier = 0.75f;  ///< of a jump in the air
    float AutoFlyUpForce = 0.18f;               ///< share of a run's push that carries wings
    std::vector<Ref<AudioClip>> jumpClips;

    void Start() override;
    void FixedStep() override;

    void Move(float direction);
    void MoveLeft();
    void MoveRight();
    void MoveLeftForLua(float deltaX, float deltaY);
    void MoveRightForLua(float deltaX, float deltaY);
    void MoveDownForLua(float deltaX, float deltaY);
    void Fly(Vector3 direction);
    void MoveFly(Vector3 direction);
    /// True when it jumped off a wall.
    bool Jump(bool isTwoPahseJump);
    bool DoJump(bool isTwoPahseJump);

private:
    void Push(Vector3 direction, float amount);
    void RunPush(Vector3 direction, float amount, float step);
    float StickAmount(float touch);
    float SideAmount();

    float wallForceMultiplier = 0;
    Vector3 flyVelocity;
    Ref<Standing> standing;
    Ref<CharacterInformation> info;
    Ref<Controller> controller;
    Ref<GrabHandler> grabHandler;
    Ref<Fighting> fighting;
    std::vector<Ref<Rigidbody>> rigidbodies;
    Ref<Rigidbody> leftHand, rightHand;
};

}  // namespace brawl
