#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::engine {
class Visual;
}

namespace brawl::LevelEditor {

// Behaviors of objects in custom maps, such as moving platforms. They run only while a map is played.

class SCRIPT IEditObject : public IEditComponent {
public:
    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual void SetInfo(const SaveableLevelObjectEx& settings) = 0;
    /// Writes the settings of this behavior to `settings`, and doesn't change the other fields.
    virtual void GetInfo(SaveableLevelObjectEx& settings) = 0;
};

class SCRIPT EditObjectMonoBase : public IEditObject {
public:
    SCRIPT bool behaviourActive = false;

    virtual void OnUpdate() = 0;
    virtual void Init();
    void Play() override;
    void Stop() override;

    void Start() override;
    void Update() override;
};

class SCRIPT EditObjectRotateSelf : public EditObjectMonoBase {
public:
    Vector3 rotateAxis;     ///< axis in the object's own coordinates
    float rotateSpeed = 0;  ///< degrees per second

    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void OnUpdate() override;
};

/// Moves an object in a straight line, for example a platform. Everything on the object moves with it.
class SCRIPT EditObjectMovement : public EditObjectMonoBase {
public:
    float moveDistance = 0;
    float moveSpeed = 1;      ///< units per second
    float moveWaitStart = 0;  ///< seconds before the first movement
    float moveWaitEnd = 0;    ///< seconds after each movement
    /// What happens after each movement and its waiting time: 0 = destroy the object, 1 = restart at the first
    /// position, 2 = move back, other values = stop.
    int moveEndType = 0;
    Vector3 direction;

    virtual bool IsHorizoncal();
    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void Play() override;
    void OnUpdate() override;

private:
    double offset = 0;       // distance from the first position; negative if the speed is negative
    double waitSeconds = 0;  // time until the object moves; negative if it should already have moved in the last frame
    bool isAtEnd = false;    // a movement is completed, and the next one hasn't begun yet
    bool isMovingBack = false;
};

class SCRIPT EditObjectMoveH : public EditObjectMovement {};
class SCRIPT EditObjectMoveV : public EditObjectMovement {
public:
    bool IsHorizoncal() override;
};

/// Makes an object disappear and reappear at regular intervals.
class SCRIPT EditObjectHideClampTime : public EditObjectMonoBase {
public:
    /// The object that disappears. If it is null, all renderers and colliders of this object and its children
    /// disappear. If a fighter is inside when they reappear, the colliders stay disabled until the fighter has left.
    Ref<SceneObject> targetObject;
    float hideClampTime = 0;  ///< seconds between disappearing and reappearing

    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void Play() override;
    void OnUpdate() override;
    void SetRandomValues(float min, float max);
    void SetObjectActive(bool active);

private:
    Routine SetSolid(bool isSolid);

    double secondsToChange = 0;  // time until the object disappears or reappears
    bool isObjectActive = true;
    std::vector<Ref<engine::Visual>> visuals;  // the renderers that disappear
    std::vector<Ref<Collider>> colliders;      // the colliders that disappear
    Routine solidChange;                       // enables or disables the colliders
};

/// A behavior that consists of script functions.
class SCRIPT EditObjectOnLua : public EditObjectMonoBase {
public:
    SCRIPT Callback<> _initAction, _playAction, _stopAction, _updateAction;

    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void Init() override;
    void Play() override;
    void Stop() override;
    void OnUpdate() override;
};

/// Starts, stops and configures all behaviors of an object together.
class SCRIPT EditObjectManager : public IEditComponent {
public:
    void Created() override;
    SCRIPT void Play();
    SCRIPT void Stop();
    SCRIPT void SetInfo(std::shared_ptr<SaveableLevelObjectEx> settings);
    SCRIPT std::shared_ptr<SaveableLevelObjectEx> GetInfo();

private:
    std::vector<Ref<IEditObject>> _allEditObjects;
};

}  // namespace brawl::LevelEditor
