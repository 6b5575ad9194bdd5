/*
 * Controls two waiting areas for online play, both based on the fighters in
 * GameManager::playersAlive. OnlineBox measures how long all of them have been inside, flips its
 * state with a delay and reports each flip to the scripts, until SetJoined ends this for good.
 * OnlineRoom compares torso positions with the plane of its door in each frame, and moves the
 * whole group as soon as one fighter has crossed it.
 */
#include "game/arena/props/OnlineBox.h"

#include "engine/canvas/Animator.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/weapons/Blink.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/lua/CSCallback.h"
#include "game/match/flow/GameManager.h"
#include "game/presentation/motion/CodeAnimation.h"
#include "game/presentation/motion/CodeStateAnimation.h"

namespace brawl {

// --- OnlineBox

void OnlineBox::Created() {
    if (blockers) blockers->SetActive(false);
}

void OnlineBox::Start() {
    switchAnim = GetComponentInChildren<engine::Animator>();
    flylAnim = GetComponentInChildren<CodeAnimation>();
    waitingFlag = GetComponentInChildren<ParticleSystem>();
    if (switchAnim) switchAnim->SetBool("IsOpen", true);
}

bool OnlineBox::AreAllFightersInside() {
    constexpr float kHalfWidth = 1, kMaxHeight = 0.27f, kMaxDepth = 1;  // fighters below the box don't count
    Ref<GameManager> manager = GameManager::get_Instance();
    // The empty list needs its own check: all_of returns true for it, and the box would close with
    // nobody inside.
    if (!manager || manager->playersAlive.empty()) return false;
    Vector3 boxPosition = get_object()->get_position();
    return std::ranges::all_of(manager->playersAlive, [&](const Ref<Controller>& fighter) {
        Ref<SceneObject> foot = fighter ? FindPart<LeftLeg>(fighter->get_object()) : nullptr;
        if (!foot) return true;  // in an online match, the fighter may have left the scene
        float height = foot->get_position().y - boxPosition.y;
        // The torso decides the sideways position, and the left foot the height. A foot 0.2 above
        // the box counts as inside, but 0.3 doesn't, so a jumping fighter can interrupt the wait.
        return std::abs(fighter->get_Torso()->get_position().z - boxPosition.z) <= kHalfWidth && height <= kMaxHeight &&
               height >= -kMaxDepth;
    });
}

void OnlineBox::Update() {
    if (alreadyJoined) return;
    constexpr float kSecondsToClose = 0.5f, kMaxSeconds = 0.6f;
    Ref<GameManager> manager = GameManager::get_Instance();
    // If the scripts have set IsNeedNetwork to false, the box closes without waiting for the fighters.
    bool shouldClose = !manager || !manager->IsNeedNetwork || AreAllFightersInside();
    // While the box is open, any interruption restarts the wait from zero. While it is closed, the
    // counter only runs down: from its maximum of 0.6 it takes about 0.1 seconds to reach 0.5 and
    // open the box, so a brief hop doesn't matter.
    if (!shouldClose && isBoxOpened) counter = 0;
    counter = Clamp(counter + (shouldClose ? 1 : -1) * Time::get_deltaTime(), 0, kMaxSeconds);
    bool shouldBeOpen = counter <= kSecondsToClose;
    if (shouldBeOpen != isBoxOpened) SetOpen(shouldBeOpen);
}

void OnlineBox::SetOpen(bool isOpen) {
    // Stored before the callback, so that a script that calls IsBoxClosed from there gets the new
    // state.
    isBoxOpened = isOpen;
    CSCallback::CallIfDefined("OnlineBoxStateChange", isBoxOpened, extra_param);
    if (switchAnim) switchAnim->SetBool("IsOpen", isOpen);
    if (!waitingFlag) return;
    isOpen || alreadyJoined ? waitingFlag->Stop()
                            : waitingFlag->Play();  // the callback above may have called SetJoined
}

bool OnlineBox::IsBoxClosed() { return !isBoxOpened; }
bool OnlineBox::IsAlreadyJoin() { return alreadyJoined; }

void OnlineBox::SetJoined() {
    // From now on, Update returns at once, so the box can't reopen and no further state changes
    // are reported.
    alreadyJoined = true;
    if (switchAnim) switchAnim->SetBool("IsOpen", false);
    if (waitingFlag) waitingFlag->Stop();
    if (flylAnim) flylAnim->Play();
}

// --- OnlineRoom

constexpr float kDoorZ = -18.5f;  // z coordinate of the door; the room is on its right side

void OnlineRoom::Start() {
    manager = GameManager::get_Instance();
    // The position is remembered at the start, so that distances don't depend on where the
    // animation has moved the door.
    if (anim) doorStart = anim->get_object()->get_position();
}

void OnlineRoom::LocateFightersAndUpdateDoor() {
    constexpr float kMaxDoorDistance = 3;
    peopleAreOnLeftSide = peopleAreOnRightSide = false;
    int livingCount = 0, countAtDoor = 0;
    for (const Ref<Controller>& fighter : manager->playersAlive) {
        if (!fighter) continue;
        Vector3 torso = fighter->get_Torso()->get_position();
        (torso.z >= kDoorZ ? peopleAreOnLeftSide : peopleAreOnRightSide) = true;
        ++livingCount;
        countAtDoor += Distance(torso, doorStart) < kMaxDoorDistance;
    }
    // The second condition keeps the door open while the group is split, even if nobody stands
    // near it. Without living fighters it stays closed.
    bool isDoorOpen = (livingCount > 0 && countAtDoor == livingCount) || (peopleAreOnLeftSide && peopleAreOnRightSide);
    if (anim) anim->state1 = !isDoorOpen;
}

void OnlineRoom::Update() {
    if (hasStarted || !manager) {
        if (cameraAnim) cameraAnim->state1 = true;
        return;
    }
    sinceSwitch += Time::get_deltaTime();
    LocateFightersAndUpdateDoor();
    // After a move, nobody is moved again for a second. The timer starts at 1, so the first move
    // doesn't have to wait.
    if (sinceSwitch <= 1) return;
    // A single fighter on the opposite side is enough to move everyone.
    if (playersInOnlineRoom ? peopleAreOnLeftSide : peopleAreOnRightSide) MoveFightersThroughDoor(!playersInOnlineRoom);
}

void OnlineRoom::MoveFightersThroughDoor(bool toOnlineRoom) {
    playersInOnlineRoom = toOnlineRoom;
    sinceSwitch = 0;
    if (cameraAnim) cameraAnim->state1 = !toOnlineRoom;
    for (const Ref<Controller>& fighter : manager->playersAlive) {
        if (!fighter) continue;
        // The random offsets spread the fighters out. The z coordinate is between -23 and -21 in
        // the room, or between -16 and -14 outside, so each torso lands at least 2.5 units from
        // the door plane and doesn't trigger the way back.
        Vector3 target(0, Random::Range(-1, 1) - 8, Random::Range(-1, 1) - (toOnlineRoom ? 22 : 15));
        Ref<SceneObject> root = fighter->get_object();
        // Must come before the move, while the fighter is still at the old place.
        if (Ref<Blink> blink = root->GetComponentInChildren<Blink>(true)) blink->LeaveTrail(root);
        // Shifts the root by the distance that the torso has to travel, because the two positions
        // can differ. For a torso at z = -19 and a target of -22, the root moves by -3, and the
        // pose is kept.
        root->set_position(root->get_position() + target - fighter->get_Torso()->get_position());
    }
}

void OnlineRoom::GoBack() {
    // An object in both lists ends up hidden, because "disable" is processed last.
    for (const Ref<SceneObject>& object : enable)
        if (object) object->SetActive(true);
    for (const Ref<SceneObject>& object : disable)
        if (object) object->SetActive(false);
    if (cameraAnim) cameraAnim->state1 = true;
    // Stops Update, which would otherwise keep controlling the door and the camera.
    set_enabled(false);
}

}  // namespace brawl
