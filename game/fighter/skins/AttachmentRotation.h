#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Animator;
}

// Components for parts of clothes that point from one position on the body to another, instead of rotating with a bone.
// The scripts set the two positions when a fighter puts on the clothes.

/// Places its object at the position "to". The x axis of the object points from "from" to "to".
class SCRIPT AttachmentRotation : public Component {
public:
    SCRIPT Ref<SceneObject> from;
    SCRIPT Ref<SceneObject> to;
    void Update() override;

protected:
    virtual Quaternion GetRotationFor(Vector3 direction);
    virtual Vector3 GetAttachmentPosition();
};

/// Points the forward axis from "from" to "to", for hats and objects in the hand.
class HandRotation : public AttachmentRotation {
protected:
    Quaternion GetRotationFor(Vector3 direction) override;
};

/// Points the x axis from "from" to "to", for arm guards.
class HuBiRotation : public AttachmentRotation {};

/// Places its object in the middle between the two positions, for strips of cloth.
class ClothRotation : public AttachmentRotation {
protected:
    Vector3 GetAttachmentPosition() override;
};

/// Plays the first state of an animation, for clothes with moving parts.
class PlayAnimOnStart : public Component {
public:
    Ref<engine::Animator> anim;
    void Start() override;
};

}  // namespace brawl
