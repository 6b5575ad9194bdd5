#pragma once
#include "game/Engine.h"

namespace brawl {

// Components for breakable walls, crates and ice. DestructiblePiece is a single piece of them.

/// Turns each child object into a DestructiblePiece.
class DestructibleObject : public Component {
public:
    float forceThreshold = 15;  ///< strength of each piece; see DestructiblePiece::forceThreshold
    void Created() override;
    void Go();

private:
    bool done = false;
};

/// Joins the pieces of several DestructibleObjects, so that a strong hit also breaks neighboring pieces of other
/// objects.
class DestructionGroup : public Component {
public:
    static constexpr int kOrder = 10;  // runs after the child objects have created their pieces

    void Created() override;
};

/// A decoration that is destroyed when the wall near it breaks.
class Prop : public Component {
public:
    Ref<ParticleSystem> part;
    void Destroy();
};

/// Plays the sound of breaking ice, at most once every half second.
class IceDestructionAudio : public Component {
public:
    std::vector<Ref<AudioClip>> clips;
    void Created() override;
    void Update() override;
    void PlayDestruction();

private:
    float counter = 0;  // seconds since the last sound
    Ref<AudioSource> audioSource;
};

/// Destroys an object when an event list calls "GO".
class DestroyObject : public Component {
public:
    Ref<SceneObject> obj;
    void GO();
};

}  // namespace brawl
