#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class Grabber;

/// Holds on to things with the hands, carries and throws them. Scripts begin and end it.
class SCRIPT GrabHandler : public Component {
public:
    SCRIPT bool isGrabbing = false;  ///< hands grip what they touch
    SCRIPT bool isHoldingSomething = false;
    SCRIPT bool isHoldingSomethingAnchored = false;  ///< something to hang on and jump from
    SCRIPT bool isCarryingSomething = false;
    SCRIPT std::vector<Ref<Grabber>> grabbers;
    SCRIPT float animationLength = 0.4f;  ///< of a throw
    SCRIPT Curve animationCurve;
    SCRIPT Ref<Rigidbody> heldRig;
    SCRIPT bool isHoldingLeft = false;
    SCRIPT bool isHoldingRight = false;
    SCRIPT std::vector<Ref<Collider>> collidersToDisable;
    SCRIPT float grabStrength = 1;
    SCRIPT std::vector<Ref<AudioClip>> grabClips;
    SCRIPT std::vector<Ref<AudioClip>> throwClips;
    bool hasGripped = false, hasThrown = false;  ///< until other devices are told

    void Start() override;
    void FixedStep() override;

    SCRIPT void StartNewGrab();
    SCRIPT void StopGrabbing();
    /// Whoever lies on the ground and holds on to it would never get up.
    bool HoldsItselfDown(const Ref<Rigidbody>& by);
    /// A hand took hold of a body, or of the ground.
    SCRIPT void StartGrab(Ref<Rigidbody> rig);
    SCRIPT void EndGrab();
    /// Nothing ties this fighter to anything else any more, neither hands nor glue: it will be put elsewhere, and would
    /// leave an arm behind.
    SCRIPT void BreakFree();
    /// Takes a moment, in which further calls do nothing.
    SCRIPT void Throw();
    /// What one hears and sees of a grip, and of a throw.
    void ShowGrip();
    void ShowThrow();

private:
    void Carry();
    Routine ThrowObject(Ref<Rigidbody> target);
    void Slow(const CharacterInformation& character, float drag);
    void TellWhoIsThrown(const CharacterInformation& character);

    float counter = 0;  // since it last held something
    Routine throwing;
    Ref<SceneObject> aim;
    Ref<Rigidbody> torso;
    Ref<Rigidbody> gripped;          // by the hands
    Ref<CharacterInformation> info;  // of a character that is held
    Ref<CharacterInformation> ourInfo;
};

/// A hand that can hold on.
class SCRIPT Grabber : public Component {
public:
    void Start() override;
    void ContactBegin(const Contact& contact) override;

    void LetItGo();
    /// What it holds; empty for the ground.
    SCRIPT Ref<Rigidbody> get_held();
    bool get_holds();

private:
    Ref<GrabHandler> grabHandler;
    Ref<Collider> touched;
    Ref<FixedJoint> joint;
};

}  // namespace brawl
