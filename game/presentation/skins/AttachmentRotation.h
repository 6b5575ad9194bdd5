#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Animator;
}

// Things on clothes that point from one place of the body to another, instead of turning with a bone. Whoever puts the
// clothes on fills in the two places.

/// Sits at one of two places, turned along the way between them.
class SCRIPT AttachmentRotation : public Component {
public:
    SCRIPT Ref<SceneObject> from;
    SCRIPT Ref<SceneObject> to;
    void Update() override;

protected:
    virtual Quaternion Turn(Vector3 direction);
    virtual Vector3 Place();
};

/// Looks along the way: what is held, a hat on a head.
class HandRotation : public AttachmentRotation {
protected:
    Quaternion Turn(Vector3 direction) override;
};

/// Its right side lies along the way: an arm guard.
class HuBiRotation : public AttachmentRotation {};

/// As that, halfway between the two: a strip of cloth.
class ClothRotation : public AttachmentRotation {
protected:
    Vector3 Place() override;
};

/// Clothes that move by themselves: plays the animation's first state.
class PlayAnimOnStart : public Component {
public:
    Ref<engine::Animator> anim;
    void Start() override;
};

}  // namespace brawl
