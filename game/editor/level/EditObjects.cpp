#include "game/editor/level/EditObjects.h"

#include <cmath>

#include "engine/physics/Collider.h"
#include "engine/render/Visual.h"
#include "game/arena/movers/Mover.h"
#include "game/editor/level/MapClock.h"

namespace brawl::LevelEditor {

void EditObjectMonoBase::Init() {}
void EditObjectMonoBase::Play() {
    behaviourActive = true;
    playedSeconds = 0;
}
void EditObjectMonoBase::Stop() { behaviourActive = false; }
void EditObjectMonoBase::Start() { Init(); }
void EditObjectMonoBase::Update() {
    if (!behaviourActive) return;
    previousPlayedSeconds = playedSeconds;
    playedSeconds += MapClock::get_deltaTime();
    OnUpdate();
}

// --- Rotating

void EditObjectRotateSelf::SetInfo(const SaveableLevelObjectEx& settings) { rotateSpeed = settings.autoRotateSpeed; }
void EditObjectRotateSelf::GetInfo(SaveableLevelObjectEx& settings) { settings.autoRotateSpeed = rotateSpeed; }
void EditObjectRotateSelf::OnUpdate() {
    float seconds = static_cast<float>(playedSeconds - previousPlayedSeconds);
    if (rotateSpeed != 0) Mover::GetOrAdd(get_object())->Turn(rotateAxis * (rotateSpeed * seconds));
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
}

void EditObjectMovement::GetInfo(SaveableLevelObjectEx& settings) {
    bool isHorizontal = IsHorizoncal();
    (isHorizontal ? settings.moveHDistance : settings.moveVDistance) = moveDistance;
    (isHorizontal ? settings.moveHSpeed : settings.moveVSpeed) = moveSpeed;
    (isHorizontal ? settings.moveHWaitStart : settings.moveVWaitStart) = moveWaitStart;
    (isHorizontal ? settings.moveHWaitEnd : settings.moveVWaitEnd) = moveWaitEnd;
    (isHorizontal ? settings.moveHEndType : settings.moveVEndType) = moveEndType;
}

void EditObjectMovement::OnUpdate() {
    if (moveDistance <= 0 || moveSpeed == 0) return;
    if (moveEndType == 0 && GetMovementCount(playedSeconds) > 1) return Scene::Destroy(get_object());
    float step = GetOffset(playedSeconds) - GetOffset(previousPlayedSeconds);
    bool restarts = moveEndType == 1 && step * moveSpeed < 0;
    if (restarts)
        get_object()->set_position(get_object()->get_position() + direction * step);  // without carrying others along
    else if (step != 0)
        Mover::GetOrAdd(get_object())->Move(direction * step);
}

/// Returns how many movements are completed at this time, for example 1.5 in the middle of the second one.
double EditObjectMovement::GetMovementCount(double seconds) const {
    double moveSeconds = moveDistance / std::abs(moveSpeed), period = moveSeconds + std::max(moveWaitEnd, 0.0f);
    double periods = std::max(seconds - std::max(moveWaitStart, 0.0f), 0.0) / period, completed = std::floor(periods);
    return completed + std::min(1.0, (periods - completed) * period / moveSeconds);
}

/// Returns the distance from the first position at this time. It is negative if the speed is negative.
float EditObjectMovement::GetOffset(double seconds) const {
    double count = GetMovementCount(seconds), part = std::min(count, 1.0);
    if (moveEndType == 1) part = count - std::max(std::ceil(count) - 1, 0.0);  // from 0 to 1, and again from 0
    if (moveEndType == 2) part = 1 - std::abs(std::fmod(count, 2) - 1);        // from 0 to 1 and back
    return std::copysign(moveDistance, moveSpeed) * static_cast<float>(part);
}

// --- Disappearing

void EditObjectHideClampTime::SetInfo(const SaveableLevelObjectEx& settings) { hideClampTime = settings.hideClampTime; }
void EditObjectHideClampTime::GetInfo(SaveableLevelObjectEx& settings) { settings.hideClampTime = hideClampTime; }

void EditObjectHideClampTime::OnUpdate() {
    if (hideClampTime <= 0) return;
    auto isVisible = [&](double seconds) { return std::fmod(seconds / hideClampTime, 2) < 1; };
    if (isVisible(playedSeconds) != isVisible(previousPlayedSeconds)) SetObjectActive(isVisible(playedSeconds));
}

void EditObjectHideClampTime::SetRandomValues(float min, float max) {
    hideClampTime = Random::Range(min, max);
    Play();
}

void EditObjectHideClampTime::SetObjectActive(bool active) {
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
