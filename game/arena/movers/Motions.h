#pragma once
#include "game/Engine.h"

namespace brawl {

class Fighting;
class GameManager;
class Weapon;

// Components that move, rotate or scale their object continuously.

class MoveObject : public Component {
public:
    float speed = 0;  ///< units/s along the forward axis
    void Update() override;
};

/// Moves its object once, when the object is created.
class MoveTransform : public Component {
public:
    float amount = 0;  ///< units along the forward axis
    void Created() override;
};

/// Base class for movements that start after a delay and then accelerate.
class SlowStart : public Component {
public:
    float secondsBeforeStarting = 0;
    float secondsToStart = 0;  ///< duration of the acceleration; 0 = full speed immediately
    Curve startCurve;          ///< speed during the acceleration, as a fraction of the full speed
    float multiplier = 1;      ///< factor for the speed

protected:
    /// Advances the time by "elapsedSeconds", and returns the current factor for the speed.
    float UpdateSpeedFactor(float elapsedSeconds);

private:
    float startMultiplier = 0;  // progress of the acceleration, from 0 to 1
};

class Translate : public SlowStart {
public:
    Vector3 moveVector;  ///< units/s in the object's local space
    void FixedStep() override;
};

/// Rotates its object. If a fighter holds the object, it only rotates during attacks, and only if "whenShoot" is true.
class Spin : public SlowStart {
public:
    Vector3 spinVector;  ///< degrees per second
    bool whenShoot = false;
    bool ignoreCharacterStuff = false;  ///< true: always rotates, even in a fighter's hand

    void Start() override;
    void Update() override;

private:
    void AccelerateDuringAttacks(float elapsedSeconds);
    Ref<Fighting> fighting;
    Ref<Weapon> weapon;
};

class Scaler : public Component {
public:
    float speed = 0;                                          ///< change of the scale per second
    float maxScale = std::numeric_limits<float>::infinity();  ///< maximum scale
    void Update() override;
};

/// When this object moves during a fight, all fighters in the arena are moved by the same distance.
class MovePlayers : public Component {
public:
    void Start() override;
    void FixedStep() override;

private:
    Vector3 lastPosition;
};

/// Shrinks its object, and then destroys it.
class SCRIPT ShrinkOverTime : public Component {
public:
    SCRIPT float secondsToShrink = 1;
    void Start() override;
    void Update() override;

private:
    Vector3 localScale;  // the initial scale
    float counter = 1;   // the remaining fraction of the initial scale
};

/// Every 0.3 seconds, a random part of the arena begins to rotate and to change its size.
class ScaleRandomGameObjects : public Component {
public:
    void Start() override;
    void Update() override;

private:
    /// Adds an object and all of its active descendants to "parts".
    void AddObjectAndChildrenToParts(const Ref<SceneObject>& object);
    void ScaleRandomPart();

    float counter = 0;  // seconds since the last part was chosen
    Ref<GameManager> gameman;
    // In an online match, all devices must choose the same parts. Therefore the component has its own state of the
    // random number generator, and only chooses from the parts that existed at the start of the fight. Objects that are
    // added later may differ between the devices.
    uint64_t randomState = 0;
    std::vector<Ref<SceneObject>> parts;
};

}  // namespace brawl
