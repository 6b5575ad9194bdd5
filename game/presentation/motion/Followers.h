#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that keep their object in the plane x = 0, where fights take place, or make it follow another object.

/// Keeps the object's initial offset from its parent, but always at x = 0.
class KeepLocalPositionButStayInDimention : public Component {
public:
    Vector3 localPosition;
    void Start() override;
    void LateUpdate() override;
};

/// Keeps its object at x = 0, or points it in the same direction as its parent, or both, depending on `type`. Templates
/// write "StayInDimension.type", because "type" is the class of the component.
class StayInDimension : public Component {
public:
    enum class Type { position, rotation, positionAndRotation };
    Type type = Type::position;
    void LateUpdate() override;
};

class SCRIPT FollowRotation : public Component {
public:
    SCRIPT Ref<SceneObject> target;
    void Update() override;
};

class FollowTransform : public Component {
public:
    Ref<SceneObject> target;
    bool local = false;  ///< true: uses the target's position as local position
    Vector2 cap;         ///< minimum z and y coordinates in the world; (0, 0) = no limits
    Vector2 capTop;      ///< maximum z and y coordinates
    float multiplier = 1;
    void LateUpdate() override;
};

/// Keeps its object unrotated, even if the parent object rotates.
class NoRotation : public Component {
public:
    void LateUpdate() override;
};

/// Keeps its object at the origin of the world.
class OrigoMeBro : public Component {
public:
    void LateUpdate() override;
};

/// Turns its object towards the camera of the match.
class Billboard : public Component {
public:
    void LateUpdate() override;
};

class SetWorldPosition : public Component {
public:
    Vector3 worldPosition;
    void Created() override;
    void LateUpdate() override;
};

/// Moves "tracer" to the position of "target". Axes can have a fixed coordinate instead.
class SCRIPT PostionTracer : public Component {
public:
    SCRIPT Ref<SceneObject> target;
    SCRIPT Ref<SceneObject> tracer;
    SCRIPT bool isFixtX = false;
    SCRIPT bool isFixY = false;
    SCRIPT bool isFixZ = false;
    SCRIPT float fixX = 0;
    SCRIPT float fixY = 0;
    SCRIPT float fixZ = 0;
    void Update() override;
};

}  // namespace brawl
