#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// Returns whether the parent object of a body has the tag "IgnoreRigidbody". Such a body is attached to the fighter,
/// but isn't affected by the forces that keep the fighter standing.
bool HasIgnoreRigidbodyTag(const Rigidbody& rig);

/// Applies drag to a body part, except while the fighter lies on the ground.
class SCRIPT DragHandler : public Component {
public:
    SCRIPT float startDrag = 0;
    SCRIPT float startAngularDrag = 0;
    SCRIPT float extraDrag = 0;  ///< additional drag, for example by ice; decreases by 25 per second

    void Start() override;
    void Update() override;

    SCRIPT void SetDrag();  ///< does nothing
    // SetFallenDrag and SetStandingDrag change the drag gradually, the other two functions change it immediately.
    SCRIPT void SetFallenDrag();
    SCRIPT void SetStandingDrag();
    SCRIPT void SetFallenDragNow();
    SCRIPT void setDragNow(float drag);

private:
    Ref<Rigidbody> rig;
    bool isFallen = false;
};

/// Sets the mass and the drag of all body parts at the start. Removes the drag while the fighter lies on the ground.
class RigidbodySettings : public Component {
public:
    float drag = 0;         ///< used for body parts without a drag of their own
    float angularDrag = 0;  ///< not used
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
