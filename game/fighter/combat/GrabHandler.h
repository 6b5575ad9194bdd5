#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Grabber;

/// Lets a fighter grab, carry and throw objects and other fighters. Scripts start and end a grab.
class SCRIPT GrabHandler : public Component {
public:
    SCRIPT bool isGrabbing = false;  ///< true: the hands grab everything that they touch; false: they open
    SCRIPT bool isHoldingSomething = false;
    /// True if the fighter holds the ground or something fixed to it, so that it can hang there and jump off.
    SCRIPT bool isHoldingSomethingAnchored = false;
    SCRIPT bool isCarryingSomething = false;  ///< true: lifts "heldRig" above the head; set by the scripts
    SCRIPT std::vector<Ref<Grabber>> grabbers;
    SCRIPT float animationLength = 0.4f;  ///< a throw takes half of this time, in seconds
    SCRIPT Curve animationCurve;          ///< strength of the push during a throw
    SCRIPT Ref<Rigidbody> heldRig;        ///< the body that the fighter lifts and throws; set by the scripts
    SCRIPT bool isHoldingLeft = false;    ///< not used
    SCRIPT bool isHoldingRight = false;   ///< not used
    SCRIPT std::vector<Ref<Collider>> collidersToDisable;  ///< disabled while the fighter holds something
    /// Strength of the grip. Damage reduces it, and it recovers by 0.3 per second up to 1. Below 0, the hands let go.
    SCRIPT float grabStrength = 1;
    SCRIPT std::vector<Ref<AudioClip>> grabClips;
    SCRIPT std::vector<Ref<AudioClip>> throwClips;
    bool hasGrabbed = false, hasThrown = false;  ///< true until NetworkPlayer has sent this event to the other devices

    void Start() override;
    void FixedStep() override;

    SCRIPT void StartNewGrab();
    SCRIPT void StopGrabbing();
    /// Returns true if the fighter lies on the ground and "grabbedBody" is the ground or fixed to it. The fighter has
    /// to let go of it to get up.
    bool PreventsGettingUp(const Ref<Rigidbody>& grabbedBody);
    /// Makes the fighter hold a body that one of its hands has grabbed. "rig" is empty if the hand has grabbed the
    /// ground.
    SCRIPT void StartGrab(Ref<Rigidbody> rig);
    SCRIPT void EndGrab();
    /// Removes all joints between this fighter and other objects, such as those of held objects and glue. Call this
    /// before you move the fighter to another place. Otherwise, a joint could hold one of its limbs back.
    SCRIPT void DetachFromEverything();
    /// Throws the held object or fighter. Further calls have no effect until the throw is complete.
    SCRIPT void Throw();
    /// Returns whether the fighter holds "heldRig" high enough to lift it above the head. Heavy objects may stay lower.
    bool IsHeldObjectLifted();
    /// Play the sounds and effects of grabbing and throwing, also for remote fighters.
    void PlayGrabEffects();
    void PlayThrowEffects();

private:
    void LiftObjectAboveHead();
    Routine ThrowObject(Ref<Rigidbody> target);
    void SetDragOfBodyParts(const CharacterInformation& fighter, float drag);
    void MarkFighterAsThrown(const CharacterInformation& thrownFighter);

    float counter = 0;  // seconds since the fighter last held something
    Routine throwing;
    Ref<SceneObject> aim;
    Ref<Rigidbody> torso;
    Ref<Rigidbody> heldBody;         // the body that the hands hold; empty if they hold the ground
    Ref<CharacterInformation> info;  // state of the fighter that the hands hold, if any
    Ref<CharacterInformation> ourInfo;
};

/// A hand that can grab objects and hold on to them.
class SCRIPT Grabber : public Component {
public:
    void Start() override;
    void ContactBegin(const Contact& contact) override;

    void LetItGo();
    /// Returns the body that this hand holds, or an empty reference if it holds the ground or nothing.
    SCRIPT Ref<Rigidbody> get_held();
    bool get_isHolding();

private:
    Ref<GrabHandler> grabHandler;
    Ref<Collider> touched;
    Ref<FixedJoint> joint;
};

}  // namespace brawl
