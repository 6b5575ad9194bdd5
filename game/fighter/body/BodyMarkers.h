#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class HealthHandler;

// These empty components mark the parts of a fighter. For example, FindPart<Head>(fighter) returns the object with the
// Head component.
//
// LeftArm and LeftLeg mark the upper arm and the upper leg, LeftElbow and LeftKnee the lower ones.

class SCRIPT Head : public Component {};
class SCRIPT Torso : public Component {};
class LeftArm : public Component {};
class RightArm : public Component {};
class LeftElbow : public Component {};
class RightElbow : public Component {};
class LeftHand : public Component {};
class RightHand : public Component {};
class LeftLeg : public Component {};
class RightLeg : public Component {};
class LeftKnee : public Component {};
class RightKnee : public Component {};

class AimTarget : public Component {};
class AimTargetHelper : public Component {};
class AimTargetPunch : public Component {};
class Weapons : public Component {};

class JumpParticle : public Component {};
class LandParticle : public Component {};
class FallOutPart : public Component {};
class DamageParticle : public Component {};
class PunchParticle : public Component {};
class ParryParticle : public Component {};
class BlockParticle : public Component {};

/// Marks the visible head of a fighter. The winner's crown is shown on it.
class HeadRenderer : public Component {
public:
    Ref<HealthHandler> health;
};

/// Marks the hip, and stores how strongly the camera follows this fighter. The value is 1 while the fighter lives, and
/// falls to 0 after its death.
class SCRIPT Hip : public Component {
public:
    SCRIPT float cameraImportance = 1;
    Ref<CharacterInformation> info;  ///< the state of the fighter; empty until the first frame

    void Start() override;
    void Update() override;
};

/// Marks a body part on which other fighters can stand, such as the body of a snake.
class Walkable : public Component {};

/// Returns the object below "root" that has this marker, or an empty reference if there is none.
template <class Marker>
Ref<SceneObject> FindPart(const Ref<SceneObject>& root) {
    Ref<Marker> marker = root->GetComponentInChildren<Marker>();
    return marker ? marker->get_object() : nullptr;
}

/// Returns a component of type T from the object that has this marker, or an empty reference. For example,
/// FindOn<Rigidbody, Torso>(fighter) returns the physical body of the torso.
template <class T, class Marker>
Ref<T> FindOn(const Ref<SceneObject>& root) {
    Ref<SceneObject> part = FindPart<Marker>(root);
    return part ? part->template GetComponent<T>() : nullptr;
}

}  // namespace brawl
