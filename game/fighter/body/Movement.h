#pragma once
#include "game/fighter/body/RigidbodyMovement.h"

namespace brawl {

class CharacterInformation;
class Controller;
class Fighting;
class GrabHandler;
class Standing;

/// Makes the fighter run, fly and jump by pushing all of its body parts. To keep the fighter running, call a Move
/// function in every frame, because each call pushes only once.
class Movement : public Component {
public:
    /// Body parts that are pushed with a different strength while the fighter runs. In the fighter's template, the head
    /// and hip are pushed less than the rest of the body, and the hands and knees more.
    std::vector<RigidbodyMovement> rigsToMove;
    float forceMultiplier = 1;      ///< running strength; 2500 accelerates all body parts by 50 units/s²
    float jumpForceMultiplier = 1;  ///< upward speed of a jump in units/s
    /// Determines how strongly a fighter is pulled down at the start of a jump. Higher values make jumps lower. See
    /// Standing::gravity, which starts at half of this value.
    float jumpTime = 0.5f;
    float twoPhasejumpForceMultiplier = 0.75f;  ///< factor for the speed of jumps in the air
    float AutoFlyUpForce = 0.18f;               ///< upward push while flying, as a fraction of the push while running
    std::vector<Ref<AudioClip>> jumpClips;

    void Start() override;
    void FixedStep() override;

    void Move(float direction);
    void MoveLeft();
    void MoveRight();
    void MoveLeftForLua(float deltaX, float deltaY);
    void MoveRightForLua(float deltaX, float deltaY);
    void MoveDownForLua(float deltaX, float deltaY);
    /// Accelerates a flying fighter. After the last call, the fighter slows down gradually.
    void Fly(Vector3 direction);
    /// Pushes all body parts once, if the fighter isn't lying on the ground.
    void MoveFly(Vector3 direction);
    /// Makes the fighter jump. Returns true if it jumped off a wall.
    bool Jump(bool isTwoPahseJump);
    /// Makes the fighter jump in the same way as Jump, but without a sound.
    bool DoJump(bool isTwoPahseJump);

private:
    void PushBodyParts(Vector3 direction, float strength);
    void ApplyRunForce(Vector3 direction, float strength, float deltaTime);
    float GetRunStrengthFromStick(float stickOffset);
    float GetRunStrength();

    float wallForceMultiplier = 0;
    int pushesSinceFixedStep = 0;  // how often a remote fighter was pushed to make it run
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
