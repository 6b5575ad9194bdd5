#pragma once
#include "game/Engine.h"

namespace brawl {

// Fights take place in the plane x = 0. These components keep their object there, or let it follow another one.

/// Holds the offset that the object had from its parent at the start, flattened onto the plane.
class KeepLocalPositionButStayInDimention : public Component {
public:
    Vector3 localPosition;
    void Start() override;
    void LateUpdate() override;
};

/// Keeps its position on the plane, or faces where its parent faces, as seen in the plane.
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
    bool local = false;  ///< takes the target's position for its own place relative to its parent
    Vector2 cap;         ///< lowest z and y in the world; (0, 0) = no limits at all
    Vector2 capTop;      ///< highest z and y
    float multiplier = 1;
    void LateUpdate() override;
};

/// Stays upright whatever its parent does.
class NoRotation : public Component {
public:
    void LateUpdate() override;
};

/// Stays at the world's origin.
class OrigoMeBro : public Component {
public:
    void LateUpdate() override;
};

/// Faces the match camera.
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

/// Moves `tracer` along with `target`, except along fixed axes.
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
