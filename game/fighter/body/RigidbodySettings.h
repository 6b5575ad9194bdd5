#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Returns whether the parent object of a body has the tag "IgnoreRigidbody". Such bodies are attached to the fighter,
/// but the forces that keep it standing don't apply to them.
bool IsIgnored(const Rigidbody& rig);

/// Slows down the motion of a body part, except while the fighter lies on the ground.
class SCRIPT DragHandler : public Component {
public:
    SCRIPT float startDrag = 0;
    SCRIPT float startAngularDrag = 0;
    SCRIPT float extraDrag = 0;  ///< additional drag, for example by ice; decreases by 25 per second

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

/// Sets up the bodies of all body parts at the start, and switches their drag off while the fighter lies on the ground.
class RigidbodySettings : public Component {
public:
    float drag = 0;  ///< for body parts that have no drag of their own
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
