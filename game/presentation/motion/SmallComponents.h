#pragma once
#include "game/Engine.h"

namespace brawl {

// Components that pin, face or vary their object, one purpose each.

/// Stays upright whatever its parent does.
class NoRotation : public Component {
public:
    void LateUpdate() override;
};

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

/// Drawn once, for others on the same object.
class RandomValue : public Component {
public:
    static constexpr int Order = -10;  // those who read it are created later

    float min = 0.8f;
    float max = 1.2f;
    float value = 1;
    void Created() override;
};

class RandomScale : public Component {
public:
    float min = 0;
    float max = 1;
    Curve curve;
    void Created() override;
};

/// Sorts what is drawn on its object anew, each time `run` is set.
class ChangePlaneOrder : public Component {
public:
    bool run = false;
    std::string orderName = "Default";
    int orderLayer = 0;
    void Update() override;
};

/// Stands on some templates, and does nothing.
class SetTargetFrameRate : public Component {};

class RandomVariation : public Component {
public:
    float scaleRange = 0;
    float positionRange = 0;
    float rotationRange = 0;
    void Start() override;
};

}  // namespace brawl
