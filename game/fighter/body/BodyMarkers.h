#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;
class HealthHandler;

// Components that only name an object of the fighter's template, so that others find it: `FindPart<Head>(fighter)`.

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

/// The crown sits here.
class HeadRenderer : public Component {
public:
    Ref<HealthHandler> health;
};

/// Names the hip, and says how much the camera cares for this fighter.
class SCRIPT Hip : public Component {
public:
    SCRIPT float cameraImportance = 1;

    void Start() override;
    void Update() override;

private:
    Ref<CharacterInformation> info;
};

/// Something to stand on although it belongs to a fighter.
class Walkable : public Component {};

/// The object below `root` that carries the marker; empty when the template has none.
template <class Marker>
Ref<SceneObject> FindPart(const Ref<SceneObject>& root) {
    Ref<Marker> marker = root->GetComponentInChildren<Marker>();
    return marker ? marker->get_object() : nullptr;
}

/// What else is on that object: `FindOn<Rigidbody, Torso>(fighter)`.
template <class T, class Marker>
Ref<T> FindOn(const Ref<SceneObject>& root) {
    Ref<SceneObject> part = FindPart<Marker>(root);
    return part ? part->template GetComponent<T>() : nullptr;
}

}  // namespace brawl
