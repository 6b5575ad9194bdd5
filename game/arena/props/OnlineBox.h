#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

class CodeAnimation;
class CodeStateAnimation;
class GameManager;

/// A box in which the players wait for an online match. It closes when all fighters are inside, and opens when one
/// leaves. The scripts are notified by the callback "OnlineBoxStateChange".
class SCRIPT OnlineBox : public Component {
public:
    SCRIPT std::string extra_param;    ///< passed to the callback
    SCRIPT Ref<SceneObject> blockers;  ///< barrier that is hidden at first; scripts can show it
    SCRIPT bool isBoxOpened = true;

    void Created() override;
    void Start() override;
    void Update() override;

    // --- Only for external scripts and patches
    SCRIPT bool IsBoxClosed();
    SCRIPT bool IsAlreadyJoin();
    /// Closes the box and makes it fly away, because the players have joined a match.
    SCRIPT void SetJoined();

private:
    bool AreAllFightersInside();
    void SetOpen(bool isOpen);

    Ref<ParticleSystem> waitingFlag;
    Ref<CodeAnimation> flylAnim;
    Ref<engine::Animator> switchAnim;
    float counter = 0;  // seconds for which all fighters have been inside
    bool alreadyJoined = false;
};

/// A room beside the home scene. Its door opens when all fighters stand in front of it. When the first fighter walks
/// through the door, all fighters are moved to the other side.
class OnlineRoom : public Component {
public:
    Ref<CodeStateAnimation> anim;                   ///< animation of the door; state 1 = closed
    Ref<CodeStateAnimation> cameraAnim;             ///< animation of the camera; state 1 = shows the home scene
    std::vector<Ref<SceneObject>> enable, disable;  ///< objects that GoBack shows or hides
    bool hasStarted = false;  ///< true: the room does nothing, and the camera shows the home scene

    void Start() override;
    void Update() override;
    void GoBack();

private:
    void LocateFightersAndUpdateDoor();
    void MoveFightersThroughDoor(bool toOnlineRoom);

    Ref<GameManager> manager;
    Vector3 doorStart;
    bool playersInOnlineRoom = false;
    float sinceSwitch = 1;
    bool peopleAreOnLeftSide = false, peopleAreOnRightSide = false;
};

}  // namespace brawl
