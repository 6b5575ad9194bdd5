#pragma once
#include "game/fighter/body/RigidbodyMovement.h"

namespace brawl {

class CharacterInformation;
class Controller;
class Fighting;
class GrabHandler;
class Standing;

/// Makes the fighter run, fly and jump by pushing all of its body parts. Each run command pushes once, so it has to be
/// repeated in every frame.
class Movement : public Component {
public:
    /// Additional pushes for single body parts while running. In the fighter's template, they hold the head back and
    /// push the knees ahead.
    std::vector<RigidbodyMovement> rigsToMove;
    float forceMultiplier = 1;      ///< strength of a run: 2500 accelerates all body parts by 50 units/s²
    float jumpForceMultiplier = 1;  ///< upward speed of a jump in units/s
    /// In seconds. After a jump, the additional gravity starts as if the fighter had been in the air for half of
    /// this time.
    float jumpTime = 0.5f;
    float twoPhasejumpForceMultiplier = 0.75f;  ///< factor for the speed of a second jump in the air
    float AutoFlyUpForce = 0.18f;               ///< upward push while flying, as a fraction of a run's push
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
    /// Returns true if the fighter jumped off a wall.
    bool Jump(bool isTwoPahseJump);
    bool DoJump(bool isTwoPahseJump);

private:
    void Push(Vector3 direction, float amount);
    void PushToRun(Vector3 direction, float amount, float step);
    float GetStickAmount(float touch);
    float GetRunStrength();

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
