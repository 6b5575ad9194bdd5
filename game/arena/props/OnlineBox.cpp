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

bool OnlineBox::IsEverybodyInside() {
    constexpr float kHalfWidth = 1, kRim = 0.27f, kDeep = 1;  // fighters below the box don't count
    Ref<GameManager> match = GameManager::get_Instance();
    if (!match || match->playersAlive.empty()) return false;
    Vector3 box = get_object()->get_position();
    return std::ranges::all_of(match->playersAlive, [&](const Ref<Controller>& fighter) {
        Ref<SceneObject> foot = fighter ? FindPart<LeftLeg>(fighter->get_object()) : nullptr;
        if (!foot) return true;  // in an online match, the fighter may have left the scene
        float height = foot->get_position().y - box.y;
        return std::abs(fighter->get_Torso()->get_position().z - box.z) <= kHalfWidth && height <= kRim &&
               height >= -kDeep;
    });
}

void OnlineBox::Update() {
    if (alreadyJoined) return;
    constexpr float kReady = 0.5f, kMost = 0.6f;
    Ref<GameManager> match = GameManager::get_Instance();
    bool ready = !match || !match->IsNeedNetwork || IsEverybodyInside();
    if (!ready && isBoxOpened) counter = 0;
    counter = Clamp(counter + (ready ? 1 : -1) * Time::get_deltaTime(), 0, kMost);
    bool open = counter <= kReady;
    if (open != isBoxOpened) Switch(open);
}

void OnlineBox::Switch(bool open) {
    isBoxOpened = open;
    CSCallback::CallIfThere("OnlineBoxStateChange", isBoxOpened, extra_param);
    if (switchAnim) switchAnim->SetBool("IsOpen", open);
    if (!waitingFlag) return;
    open || alreadyJoined ? waitingFlag->Stop() : waitingFlag->Play();  // the callback above may have called SetJoined
}

bool OnlineBox::IsBoxClosed() { return !isBoxOpened; }
bool OnlineBox::IsAlreadyJoin() { return alreadyJoined; }

void OnlineBox::SetJoined() {
    alreadyJoined = true;
    if (switchAnim) switchAnim->SetBool("IsOpen", false);
    if (waitingFlag) waitingFlag->Stop();
    if (flylAnim) flylAnim->Play();
}

// --- OnlineRoom

constexpr float kSplit = -18.5f;  // z coordinate of the door; the room is on its right side

void OnlineRoom::Start() {
    manager = GameManager::get_Instance();
    if (anim) doorStart = anim->get_object()->get_position();
}

void OnlineRoom::LookWhoIsWhere() {
    constexpr float kClose = 3;
    peopleAreOnLeftSide = peopleAreOnRightSide = false;
    int living = 0, close = 0;
    for (const Ref<Controller>& fighter : manager->playersAlive) {
        if (!fighter) continue;
        Vector3 torso = fighter->get_Torso()->get_position();
        (torso.z >= kSplit ? peopleAreOnLeftSide : peopleAreOnRightSide) = true;
        ++living;
        close += Distance(torso, doorStart) < kClose;
    }
    bool doorIsOpen = (living > 0 && close == living) || (peopleAreOnLeftSide && peopleAreOnRightSide);
    if (anim) anim->state1 = !doorIsOpen;
}

void OnlineRoom::Update() {
    if (hasStarted || !manager) {
        if (cameraAnim) cameraAnim->state1 = true;
        return;
    }
    sinceSwitch += Time::get_deltaTime();
    LookWhoIsWhere();
    if (sinceSwitch <= 1) return;
    if (playersInOnlineRoom ? peopleAreOnLeftSide : peopleAreOnRightSide) MoveAll(!playersInOnlineRoom);
}

void OnlineRoom::MoveAll(bool inside) {
    playersInOnlineRoom = inside;
    sinceSwitch = 0;
    if (cameraAnim) cameraAnim->state1 = !inside;
    for (const Ref<Controller>& fighter : manager->playersAlive) {
        if (!fighter) continue;
        Vector3 target(0, Random::Range(-1, 1) - 8, Random::Range(-1, 1) - (inside ? 22 : 15));
        Ref<SceneObject> root = fighter->get_object();
        if (Ref<Blink> blink = root->GetComponentInChildren<Blink>(true)) blink->LeaveTrail(root);
        root->set_position(root->get_position() + target - fighter->get_Torso()->get_position());
    }
}

void OnlineRoom::GoBack() {
    for (const Ref<SceneObject>& object : enable)
        if (object) object->SetActive(true);
    for (const Ref<SceneObject>& object : disable)
        if (object) object->SetActive(false);
    if (cameraAnim) cameraAnim->state1 = true;
    set_enabled(false);
}

}  // namespace brawl
