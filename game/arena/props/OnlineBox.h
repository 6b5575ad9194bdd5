#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Animator;
}

namespace brawl {

class CodeAnimation;
class CodeStateAnimation;
class GameManager;

/// Everybody who climbs into it says "ready". The scripts hear when it closes and opens ("OnlineBoxStateChange").
class SCRIPT OnlineBox : public Component {
public:
    SCRIPT std::string extra_param;  ///< handed to the scripts as it is
    SCRIPT Ref<SceneObject> blockers;
    SCRIPT bool isBoxOpened = true;

    void Created() override;
    void Start() override;
    void Update() override;

    SCRIPT bool IsBoxClosed();
    SCRIPT bool IsAlreadyJoin();
    /// The group is on its way: the box flies off.
    SCRIPT void SetJoined();

private:
    bool IsEverybodyInside();
    void Switch(bool open);

    Ref<ParticleSystem> waitingFlag;
    Ref<CodeAnimation> flylAnim;
    Ref<engine::Animator> switchAnim;
    float counter = 0;  // seconds of readiness
    bool alreadyJoined = false;
};

/// A room beside the home arena. Its door opens when all stand before it; then everybody goes through together.
class OnlineRoom : public Component {
public:
    Ref<CodeStateAnimation> anim;                   ///< the door; state 1 = closed
    Ref<CodeStateAnimation> cameraAnim;             ///< state 1 = looks at the outside
    std::vector<Ref<SceneObject>> enable, disable;  ///< by `GoBack`
    bool hasStarted = false;                        ///< only holds the camera

    void Start() override;
    void Update() override;
    void GoBack();

private:
    void LookWhoIsWhere();
    void MoveAll(bool inside);

    Ref<GameManager> manager;
    Vector3 doorStart;
    bool playersInOnlineRoom = false;
    float sinceSwitch = 1;
    bool peopleAreOnLeftSide = false, peopleAreOnRightSide = false;
};

}  // namespace brawl
