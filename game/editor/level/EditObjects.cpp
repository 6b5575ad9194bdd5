#include "game/editor/level/EditObjects.h"

#include "engine/physics/Collider.h"
#include "engine/render/Visual.h"
#include "game/arena/movers/Mover.h"
#include "game/editor/level/MapClock.h"

namespace brawl::LevelEditor {

void EditObjectMonoBase::Init() {}
void EditObjectMonoBase::Play() { behaviourActive = true; }
void EditObjectMonoBase::Stop() { behaviourActive = false; }
void EditObjectMonoBase::Start() { Init(); }
void EditObjectMonoBase::Update() {
    if (behaviourActive) OnUpdate();
}

// --- Rotating

void EditObjectRotateSelf::SetInfo(const SaveableLevelObjectEx& settings) { rotateSpeed = settings.autoRotateSpeed; }
void EditObjectRotateSelf::GetInfo(SaveableLevelObjectEx& settings) { settings.autoRotateSpeed = rotateSpeed; }
void EditObjectRotateSelf::OnUpdate() {
    if (rotateSpeed != 0) Mover::GetOrAdd(get_object())->Turn(rotateAxis * (rotateSpeed * MapClock::get_deltaTime()));
}

// --- Moving

bool EditObjectMovement::IsHorizoncal() { return true; }
bool EditObjectMoveV::IsHorizoncal() { return false; }

void EditObjectMovement::SetInfo(const SaveableLevelObjectEx& settings) {
    bool isHorizontal = IsHorizoncal();
    moveDistance = isHorizontal ? settings.moveHDistance : settings.moveVDistance;
    moveSpeed = isHorizontal ? settings.moveHSpeed : settings.moveVSpeed;
    moveWaitStart = isHorizontal ? settings.moveHWaitStart : settings.moveVWaitStart;
    moveWaitEnd = isHorizontal ? settings.moveHWaitEnd : settings.moveVWaitEnd;
    moveEndType = isHorizontal ? settings.moveHEndType : settings.moveVEndType;
    if (moveDistance > 0) _moveDirection = direction;
}

void EditObjectMovement::GetInfo(SaveableLevelObjectEx& settings) {
    bool isHorizontal = IsHorizoncal();
    (isHorizontal ? settings.moveHDistance : settings.moveVDistance) = moveDistance;
    (isHorizontal ? settings.moveHSpeed : settings.moveVSpeed) = moveSpeed;
    (isHorizontal ? settings.moveHWaitStart : settings.moveVWaitStart) = moveWaitStart;
    (isHorizontal ? settings.moveHWaitEnd : settings.moveVWaitEnd) = moveWaitEnd;
    (isHorizontal ? settings.moveHEndType : settings.moveVEndType) = moveEndType;
}

void EditObjectMovement::Play() {
    EditObjectMonoBase::Play();
    _originPosition = get_object()->get_localPosition();
    _hasMoveDistance = 0;
    _startMove = _hasWaitStart = moveWaitStart <= 0;
    _nextMoveTime = MapClock::get_time() + moveWaitStart;
}

void EditObjectMovement::OnUpdate() {
    if (moveDistance <= 0) return;
    if (_startMove)
        ContinueMovement();
    else if (MapClock::get_time() >= _nextMoveTime && Time::get_frameHasFixedStep())
        StartNextMovement();  // only after a fixed step, in which the Mover finishes the last movement
}

void EditObjectMovement::ContinueMovement() {
    float step = moveSpeed * MapClock::get_deltaTime();
    _hasMoveDistance += std::abs(step);
    Mover::GetOrAdd(get_object())->Move(_moveDirection * step);
    if (_hasMoveDistance < moveDistance) return;
    _startMove = false;
    _nextMoveTime = MapClock::get_time() + moveWaitEnd;
}

void EditObjectMovement::StartNextMovement() {
    if (_hasWaitStart) {
        if (moveEndType == 0) return Scene::Destroy(get_object());
        if (moveEndType == 1) get_object()->set_localPosition(_originPosition);
        if (moveEndType == 2) _moveDirection = -_moveDirection;
        if (moveEndType < 0 || moveEndType > 2) return;
    }
    _hasWaitStart = _startMove = true;
    _hasMoveDistance = 0;
}

// --- Disappearing

void EditObjectHideClampTime::SetInfo(const SaveableLevelObjectEx& settings) { hideClampTime = settings.hideClampTime; }
void EditObjectHideClampTime::GetInfo(SaveableLevelObjectEx& settings) { settings.hideClampTime = hideClampTime; }

void EditObjectHideClampTime::Play() {
    EditObjectMonoBase::Play();
    if (hideClampTime <= 0) return;
    _objectActive = true;
    _nextActiveTime = MapClock::get_time() + hideClampTime;
}

void EditObjectHideClampTime::OnUpdate() {
    if (hideClampTime <= 0 || MapClock::get_time() <= _nextActiveTime) return;
    _nextActiveTime = MapClock::get_time() + hideClampTime;
    SetObjectActive(!_objectActive);
}

void EditObjectHideClampTime::SetRandomValues(float min, float max) {
    hideClampTime = Random::Range(min, max);
    Play();
}

void EditObjectHideClampTime::SetObjectActive(bool active) {
    _objectActive = active;
    if (targetObject) return targetObject->SetActive(active);
    if (hiddenComponents.empty()) {
        for (const auto& visual : GetComponentsInChildren<engine::Visual>(true)) hiddenComponents.push_back(visual);
        for (const auto& collider : GetComponentsInChildren<Collider>(true)) hiddenComponents.push_back(collider);
    }
    for (const Ref<Component>& component : hiddenComponents)
        if (component) component->set_enabled(active);
}

// --- Script functions

void EditObjectOnLua::SetInfo(const SaveableLevelObjectEx&) {}
void EditObjectOnLua::GetInfo(SaveableLevelObjectEx&) {}
void EditObjectOnLua::Init() { _initAction(); }
void EditObjectOnLua::Play() {
    EditObjectMonoBase::Play();
    _playAction();
}
void EditObjectOnLua::Stop() {
    EditObjectMonoBase::Stop();
    _stopAction();
}
void EditObjectOnLua::OnUpdate() { _updateAction(); }

// --- All behaviors of an object

void EditObjectManager::Created() {
    for (Component* component : get_object()->get_components())
        if (auto* behaviour = engine::As<IEditObject>(component)) _allEditObjects.push_back(behaviour);
}

void EditObjectManager::Play() {
    for (const Ref<IEditObject>& behaviour : _allEditObjects) behaviour->Play();
}

void EditObjectManager::Stop() {
    for (const Ref<IEditObject>& behaviour : _allEditObjects) behaviour->Stop();
}

void EditObjectManager::SetInfo(std::shared_ptr<SaveableLevelObjectEx> settings) {
    if (!settings) return;
    for (const Ref<IEditObject>& behaviour : _allEditObjects) behaviour->SetInfo(*settings);
}

std::shared_ptr<SaveableLevelObjectEx> EditObjectManager::GetInfo() {
    auto settings = std::make_shared<SaveableLevelObjectEx>();
    for (const Ref<IEditObject>& behaviour : _allEditObjects) behaviour->GetInfo(*settings);
    return settings;
}

}  // namespace brawl::LevelEditor
