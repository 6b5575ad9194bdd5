#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class HealthHandler;

// Markers: components that only label an object of the fighter's template, so that FindPart<Head>(fighter) finds it.
// Each limb has two parts: LeftArm and LeftLeg are the upper ones, LeftElbow and LeftKnee the lower ones.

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

/// Marks the head as players see it. The crown of the leading player sits on it.
class HeadRenderer : public Component {
public:
    Ref<HealthHandler> health;
};

/// Marks the hip, and stores how much the camera considers this fighter: 1 while it lives, then fading to 0.
class SCRIPT Hip : public Component {
public:
    SCRIPT float cameraImportance = 1;

    void Start() override;
    void Update() override;

private:
    Ref<CharacterInformation> info;
};

/// Marks an object on which fighters can stand although it belongs to a Controller, such as the body of a snake.
class Walkable : public Component {};

/// Returns the object below "root" that has this marker, or an empty reference if there is none.
template <class Marker>
Ref<SceneObject> FindPart(const Ref<SceneObject>& root) {
    Ref<Marker> marker = root->GetComponentInChildren<Marker>();
    return marker ? marker->get_object() : nullptr;
}

/// Returns another component of the marked object: FindOn<Rigidbody, Torso>(fighter) is the fighter's torso.
template <class T, class Marker>
Ref<T> FindOn(const Ref<SceneObject>& root) {
    Ref<SceneObject> part = FindPart<Marker>(root);
    return part ? part->template GetComponent<T>() : nullptr;
}

}  // namespace brawl
