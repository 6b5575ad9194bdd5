#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Bodies below an object tagged "IgnoreRigidbody" belong to the fighter, but not to its figure.
bool IsIgnored(const Rigidbody& rig);

/// Slows a body part's motion, except while the fighter lies on the ground.
class SCRIPT DragHandler : public Component {
public:
    SCRIPT float startDrag = 0;
    SCRIPT float startAngularDrag = 0;
    SCRIPT float extraDrag = 0;  ///< fades away; ice and the like raise it

    void Start() override;
    void Update() override;

    SCRIPT void SetDrag();
    SCRIPT void SetFallenDrag();
    SCRIPT void SetStandingDrag();
    SCRIPT void SetFallenDragNow();
    SCRIPT void setDragNow(float drag);

private:
    Ref<Rigidbody> rig;
    bool isFallen = false;
};

/// Prepares the body parts when the fighter is made, and lets them go limp when it falls.
class RigidbodySettings : public Component {
public:
    float drag = 0;  ///< for every part that has none of its own
    float angularDrag = 0;
    float maxAngularVelocity = 1000;
    float weightMultiplier = 1;
    std::vector<Ref<DragHandler>> dragHandlers;

    void Start() override;
    void Update() override;
    void Fall();
    void GetUp();

private:
    Ref<CharacterInformation> info;
    bool fallen = false;
};

}  // namespace brawl
