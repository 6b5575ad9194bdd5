#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Grabber;

/// Lets a fighter grab, carry and throw things and other fighters. Scripts start and end a grab.
class SCRIPT GrabHandler : public Component {
public:
    SCRIPT bool isGrabbing = false;  ///< true while the hands hold on to whatever they touch
    SCRIPT bool isHoldingSomething = false;
    /// True if that is the ground, or something fixed to it; the fighter can hang from it and jump off.
    SCRIPT bool isHoldingSomethingAnchored = false;
    SCRIPT bool isCarryingSomething = false;
    SCRIPT std::vector<Ref<Grabber>> grabbers;
    SCRIPT float animationLength = 0.4f;  ///< a throw takes half of this time, in seconds
    SCRIPT Curve animationCurve;
    SCRIPT Ref<Rigidbody> heldRig;
    SCRIPT bool isHoldingLeft = false;
    SCRIPT bool isHoldingRight = false;
    SCRIPT std::vector<Ref<Collider>> collidersToDisable;
    /// Strength of the grip. The hands let go when it falls below 0. Damage reduces it, and it recovers by 0.3 per
    /// second up to 1.
    SCRIPT float grabStrength = 1;
    SCRIPT std::vector<Ref<AudioClip>> grabClips;
    SCRIPT std::vector<Ref<AudioClip>> throwClips;
    bool hasGrabbed = false, hasThrown = false;  ///< set until NetworkPlayer has sent this to the other devices

    void Start() override;
    void FixedStep() override;

    SCRIPT void StartNewGrab();
    SCRIPT void StopGrabbing();
    /// Returns true if the fighter lies on the ground and would hold on to it. It has to let go, because it couldn't
    /// get up otherwise.
    bool PreventsGettingUp(const Ref<Rigidbody>& held);
    /// Called when a hand has grabbed a body. "rig" is empty for the ground.
    SCRIPT void StartGrab(Ref<Rigidbody> rig);
    SCRIPT void EndGrab();
    /// Removes all connections between this fighter and anything else, such as holding hands and glue. This is
    /// necessary before the fighter is moved to another place, because a connection would hold one of its limbs back.
    SCRIPT void BreakFree();
    /// Throws the held thing or fighter. Further calls have no effect until the throw is complete.
    SCRIPT void Throw();
    /// Plays the sound and the camera shake of grabbing or throwing. Also used for remote fighters.
    void PlayGrabEffects();
    void PlayThrowEffects();

private:
    void CarryAboveHead();
    Routine ThrowObject(Ref<Rigidbody> target);
    void SlowDown(const CharacterInformation& character, float drag);
    void RecordThrower(const CharacterInformation& character);

    float counter = 0;  // seconds since the fighter last held something
    Routine throwing;
    Ref<SceneObject> aim;
    Ref<Rigidbody> torso;
    Ref<Rigidbody> heldBody;         // the body that the hands hold
    Ref<CharacterInformation> info;  // of the fighter that the hands hold, if any
    Ref<CharacterInformation> ourInfo;
};

/// A hand that can hold on to something.
class SCRIPT Grabber : public Component {
public:
    void Start() override;
    void ContactBegin(const Contact& contact) override;

    void LetItGo();
    /// Returns the body that this hand holds. Empty if it holds the ground.
    SCRIPT Ref<Rigidbody> get_held();
    bool get_isHolding();

private:
    Ref<GrabHandler> grabHandler;
    Ref<Collider> touched;
    Ref<FixedJoint> joint;
};

}  // namespace brawl
