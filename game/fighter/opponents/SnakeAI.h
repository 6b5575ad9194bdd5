#pragma once
#include <any>

#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Controller;
class DamagerHolder;
class HealthHandler;
enum class LoadResourceStatus;

/// Controls a snake. Its head follows the nearest fighter and bites it. Each bite throws the fighter away. The body
/// moves in waves.
class SnakeAI : public Component {
public:
    Ref<Rigidbody> mainRig;            ///< the head
    std::vector<Ref<Rigidbody>> rigs;  ///< all moving parts of the body, starting at the head
    float movementSpeed = 0;
    float gravity = 0;                  ///< additional gravity for each part, in units/s²
    float playerForceMultiplier = 1;    ///< factor for the forces that pull a victim closer and throw it away
    float playerForceMultiplierUp = 1;  ///< factor for the force that pulls a victim down
    float rangeMultiplier = 1;          ///< distance at which the snake holds its victim
    float damageMultiplier = 1;         ///< a bite does five times this damage
    float targetRange = 10;             ///< distance at which the snake notices fighters

    void Created() override;
    void Start() override;
    void Update() override;
    void Disabled() override;

    /// Makes the snake follow the fighter that the host of an online match has chosen. If "controller" is empty, the
    /// snake follows nobody.
    void NetworkForceNewTarget(Ref<Controller> controller);

private:
    void SetStats();
    void LoadSkin();
    void LoadMaterialSuccess(std::string name, Ref<Object> asset, float duration, std::any userData);
    void LoadMaterialFailed(std::string name, LoadResourceStatus status, std::string reason, std::any userData);
    void MoveInWaves();
    void Wander();
    void ChooseTarget();
    void FollowTarget();
    void HoldAndBiteTarget(Vector3 directionToSnake, float distance);
    void BiteTarget(Vector3 directionToSnake);
    void OnMatchEnded();

    Ref<Rigidbody> target;                        // the hip of the fighter that the snake follows
    Ref<CharacterInformation> targetInformation;  // of the same fighter
    Ref<Controller> mTargetController;
    float snakeCounter = 0;                   // seconds for which the snake has followed this target
    float reactionCounter = 0;                // seconds since the last bite, while a victim is close
    float lifeCounter = 0;                    // seconds since the snake was created
    float randomOffset = 0, randomSpeed = 1;  // make the waves of each snake start and move differently
    Ref<CharacterInformation> info;
    Ref<HealthHandler> healHandler;
    Ref<DamagerHolder> holder;  // the fighter whose weapon created this snake, if any
    Ref<LineRenderer> snakeRender;
};

}  // namespace brawl
