/*
 * Runs the behaviors that rotate, move, hide or script an object while a map is played.
 * EditObjectManager collects the behaviors of its object once and passes settings, Play and Stop
 * on to them. Play sets a flag, and from then on Update calls OnUpdate in each frame until Stop
 * clears it. Movement and hiding keep a countdown that carries the unused part of a frame over to
 * the next step, so their timing doesn't depend on the frame rate. Settings should arrive before
 * Play, because the countdowns start from them.
 */
#include "game/editor/level/EditObjects.h"

#include <cmath>

#include "engine/physics/Collider.h"
#include "engine/render/Visual.h"
#include "game/arena/movers/GhostPlatform.h"
#include "game/arena/movers/Mover.h"
#include "game/editor/level/MapClock.h"

namespace brawl::LevelEditor {

void EditObjectMonoBase::Init() {}
void EditObjectMonoBase::Play() { behaviourActive = true; }
void EditObjectMonoBase::Stop() { behaviourActive = false; }
// Init runs on Start whether or not the map is being played, so an override must not rely on
// behaviourActive.
void EditObjectMonoBase::Start() { Init(); }
void EditObjectMonoBase::Update() {
    if (behaviourActive) OnUpdate();
}

// --- Rotating

void EditObjectRotateSelf::SetInfo(const SaveableLevelObjectEx& settings) { rotateSpeed = settings.autoRotateSpeed; }
void EditObjectRotateSelf::GetInfo(SaveableLevelObjectEx& settings) { settings.autoRotateSpeed = rotateSpeed; }
void EditObjectRotateSelf::OnUpdate() {
    // A speed of 0 returns before GetOrAdd, so an object that doesn't rotate gets no Mover from
    // here. The axis is normalized so that its length doesn't change the speed: 90 degrees per
    // second in a frame of 0.02 seconds give 1.8 degrees.
    if (rotateSpeed != 0)
        Mover::GetOrAdd(get_object())->Turn(rotateAxis.get_normalized() * (rotateSpeed * MapClock::get_deltaTime()));
}

// --- Moving

bool EditObjectMovement::IsHorizoncal() { return true; }
bool EditObjectMoveV::IsHorizoncal() { return false; }

// IsHorizoncal is virtual and selects one of two separate groups of fields. An object can
// therefore have a horizontal and a vertical movement at the same time, and neither reads or
// overwrites the settings of the other.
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

// Takes the current position of the object as the first position, and doesn't move the object
// there. Negative waiting times count as 0.
void EditObjectMovement::Play() {
    EditObjectMonoBase::Play();
    offset = 0;
    waitSeconds = std::max(moveWaitStart, 0.0f);
    isAtEnd = isMovingBack = false;
}

// Performs at most one movement per call. The time that remains after it is stored as a negative
// waitSeconds and is used up in the next frame.
void EditObjectMovement::OnUpdate() {
    // Besides skipping objects that don't move, this keeps the division by moveSpeed below from
    // dividing by zero.
    if (moveDistance <= 0 || moveSpeed == 0) return;
    waitSeconds -= MapClock::get_deltaTime();
    if (waitSeconds >= 0) return;
    if (isAtEnd) {
        if (moveEndType == 0) return Scene::Destroy(get_object());
        // Setting the position directly bypasses the Mover. The next movement then starts from
        // offset 0 in the same frame.
        if (moveEndType == 1) {  // return to the first position without carrying others along
            get_object()->set_position(get_object()->get_position() - direction * static_cast<float>(offset));
            offset = 0;
        } else if (moveEndType == 2) {
            // The direction changes only now, after the waiting time, and the code below then
            // chooses the opposite end as the target.
            isMovingBack = !isMovingBack;
        } else {
            // isAtEnd stays true, so each later frame ends here until Play is called again. The
            // reset keeps the countdown from falling further.
            waitSeconds = 0;
            return;
        }
    }
    // Move to the first position if it lies in the direction of the movement, and otherwise to the end of the path.
    float speed = isMovingBack ? -moveSpeed : moveSpeed;
    // With distance 4 and speed 2, the way out starts at offset 0 and has target 4. On the way
    // back the speed is -2, the product with offset 4 is negative, and the target is 0. A negative
    // moveSpeed mirrors this with target -4.
    double target = speed * offset < 0 ? 0 : std::copysign(moveDistance, speed), distance = target - offset;
    // A movement usually ends between two frames. The rest of the frame belongs to the next movement. Otherwise,
    // platforms would soon be at other positions on each device of an online match.
    double secondsAfterEnd = -waitSeconds - std::abs(distance / moveSpeed);
    isAtEnd = secondsAfterEnd >= 0;
    double step = isAtEnd ? distance : std::copysign(waitSeconds * moveSpeed, distance);
    // Example with distance 4, speed 2, offset 3.9, a frame of 0.1 seconds and moveWaitEnd 1: the
    // last 0.1 units take 0.05 seconds, so 0.05 seconds are left over and the object waits only
    // 0.95 seconds more.
    waitSeconds = isAtEnd ? std::max(moveWaitEnd, 0.0f) - secondsAfterEnd : 0;
    offset += step;
    Mover::GetOrAdd(get_object())->Move(direction * static_cast<float>(step));
}

// --- Disappearing

void EditObjectHideClampTime::SetInfo(const SaveableLevelObjectEx& settings) { hideClampTime = settings.hideClampTime; }
void EditObjectHideClampTime::GetInfo(SaveableLevelObjectEx& settings) { settings.hideClampTime = hideClampTime; }

void EditObjectHideClampTime::Play() {
    EditObjectMonoBase::Play();
    secondsToChange = hideClampTime;
    isObjectActive = true;
}

void EditObjectHideClampTime::OnUpdate() {
    if (hideClampTime <= 0) return;
    secondsToChange -= MapClock::get_deltaTime();
    if (secondsToChange >= 0) return;
    secondsToChange += hideClampTime;  // counts from the exact time of this change, so that all devices agree
    SetObjectActive(!isObjectActive);
}

// Play restarts the countdown with the new interval, and also activates the behavior if it was
// stopped.
void EditObjectHideClampTime::SetRandomValues(float min, float max) {
    hideClampTime = Random::Range(min, max);
    Play();
}

void EditObjectHideClampTime::SetObjectActive(bool active) {
    isObjectActive = active;
    if (targetObject) return targetObject->SetActive(active);
    // The lists are filled at the first change and then reused. Parts that are added to the object
    // later aren't hidden, and parts that have been destroyed are skipped below.
    if (visuals.empty() && colliders.empty()) {
        visuals = GetComponentsInChildren<engine::Visual>(true);
        colliders = GetComponentsInChildren<Collider>(true);
    }
    for (const Ref<engine::Visual>& visual : visuals)
        if (visual) visual->set_enabled(active);
    // An earlier routine may still be waiting for a fighter to leave. Without this stop, it could
    // enable the colliders after the object has disappeared again.
    solidChange.Stop();
    solidChange = StartRoutine(SetSolid(active));
}

// Waits only before the colliders become solid. Disabling them needs no check, because it can't
// trap a fighter.
Routine EditObjectHideClampTime::SetSolid(bool isSolid) {
    while (isSolid && IsFighterInside(colliders)) co_await NextFrame{};
    for (const Ref<Collider>& collider : colliders)
        if (collider) collider->set_enabled(isSolid);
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
    // Keeps only the behaviors that exist at this moment. A behavior that is added later isn't
    // started, stopped or configured by this manager.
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

// Returns a new object on each call, so settings that were returned earlier don't change. Fields
// without a matching behavior keep their default values.
std::shared_ptr<SaveableLevelObjectEx> EditObjectManager::GetInfo() {
    auto settings = std::make_shared<SaveableLevelObjectEx>();
    for (const Ref<IEditObject>& behaviour : _allEditObjects) behaviour->GetInfo(*settings);
    return settings;
}

}  // namespace brawl::LevelEditor
