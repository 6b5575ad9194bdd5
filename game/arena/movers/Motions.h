#pragma once
#include "game/Engine.h"

namespace brawl {

class Fighting;
class GameManager;
class Weapon;

// Things that travel, turn or grow without an end.

class MoveObject : public Component {
public:
    float speed = 0;  ///< units a second along the forward axis
    void Update() override;
};

/// Once, at the beginning.
class MoveTransform : public Component {
public:
    float amount = 0;  ///< units along the forward axis
    void Created() override;
};

/// A motion that begins after a pause, then gets faster and faster.
class SlowStart : public Component {
public:
    float secondsBeforeStarting = 0;
    float secondsToStart = 0;  ///< 0 = full speed at once
    Curve startCurve;          ///< share of the speed, over 0 to 1
    float multiplier = 1;      ///< of the speed

protected:
    /// The share of the speed that counts now.
    float Advance(float seconds);

private:
    float startMultiplier = 0;
};

class Translate : public SlowStart {
public:
    Vector3 moveVector;  ///< in the object's own space, units a second
    void FixedStep() override;
};

/// In a fighter's hand it turns only on request, and then while the fighter strikes.
class Spin : public SlowStart {
public:
    Vector3 spinVector;  ///< degrees a second
    bool whenShoot = false;
    bool ignoreCharacterStuff = false;  ///< doesn't care who holds it

    void Start() override;
    void Update() override;

private:
    void FollowHolder(float seconds);
    Ref<Fighting> fighting;
    Ref<Weapon> weapon;
};

class Scaler : public Component {
public:
    float speed = 0;                                      ///< added to the scale in a second …
    float most = std::numeric_limits<float>::infinity();  ///< … up to this one, to either side
    void Update() override;
};

/// Takes all fighters of the arena along, wherever they are.
class MovePlayers : public Component {
public:
    void Start() override;
    void FixedStep() override;

private:
    Vector3 lastPosition;
};

/// Until nothing is left.
class SCRIPT ShrinkOverTime : public Component {
public:
    SCRIPT float secondsToShrink = 1;
    void Start() override;
    void Update() override;

private:
    Vector3 localScale;
    float counter = 1;
};

/// The arena goes mad: every 0.3 s one more part of it begins to turn and to grow.
class ScaleRandomGameObjects : public Component {
public:
    void Start() override;
    void Update() override;

private:
    void Gather(const Ref<SceneObject>& part);
    void PickOne();

    float counter = 0;
    Ref<GameManager> gameman;
    // An online match goes mad in the same way on all devices: by a chance of its own, and among the parts that were
    // there when the fight began, as later something may hang in the map for some only.
    uint64_t chance = 0;
    std::vector<Ref<SceneObject>> parts;
};

}  // namespace brawl
