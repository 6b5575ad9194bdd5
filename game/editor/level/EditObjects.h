#pragma once
#include "game/Engine.h"
#include "game/editor/files/CustomLevel.h"
#include "game/editor/level/SpecialBehaviours.h"

namespace brawl::LevelEditor {

// What objects of a home-made map do by themselves. They begin when they are played, as the map's settings say.

class SCRIPT IEditObject : public IEditComponent {
public:
    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual void SetInfo(const SaveableLevelObjectEx& settings) = 0;
    /// Writes its own settings into the record, and leaves the others.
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
    Vector3 rotateAxis;     ///< the object's own
    float rotateSpeed = 0;  ///< degrees a second

    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void OnUpdate() override;
};

/// Travels to and fro, and takes along who stands on it.
class SCRIPT EditObjectMovement : public EditObjectMonoBase {
public:
    float moveDistance = 0;
    float moveSpeed = 1;      ///< units a second
    float moveWaitStart = 0;  ///< seconds before the first way
    float moveWaitEnd = 0;    ///< seconds after each
    int moveEndType = 0;      ///< then: 0 vanishes, 1 begins again at the start, 2 turns back, else stays
    Vector3 direction;

    virtual bool IsHorizoncal();
    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void Play() override;
    void OnUpdate() override;

private:
    void Travel();
    void SetOffAgain();

    Vector3 _originPosition;  // below its parent
    Vector3 _moveDirection;
    bool _startMove = false, _hasWaitStart = false;
    float _hasMoveDistance = 0;
    float _nextMoveTime = 0;  // in game time: a pause halts it
};

class SCRIPT EditObjectMoveH : public EditObjectMovement {};
class SCRIPT EditObjectMoveV : public EditObjectMovement {
public:
    bool IsHorizoncal() override;
};

/// Vanishes and comes back.
class SCRIPT EditObjectHideClampTime : public EditObjectMonoBase {
public:
    Ref<SceneObject> targetObject;  ///< none: what is seen and touched of the object itself and all below it
    float hideClampTime = 0;        ///< seconds between two changes

    void SetInfo(const SaveableLevelObjectEx& settings) override;
    void GetInfo(SaveableLevelObjectEx& settings) override;
    void Play() override;
    void OnUpdate() override;
    void SetRandomValues(float min, float max);
    void SetObjectActive(bool active);

private:
    std::vector<Ref<Component>> parts;  // renderers and colliders
    float _nextActiveTime = 0;          // in game time: nobody loses the ground in a pause
    bool _objectActive = true;
};

/// Does what scripts say.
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

/// Speaks for all behaviours of its object.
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
