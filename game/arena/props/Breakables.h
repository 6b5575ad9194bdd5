#pragma once
#include "game/Engine.h"

namespace brawl {

// What walls, crates and ice are made of, besides the pieces themselves.

/// Makes a `DestructiblePiece` of each of its children.
class DestructibleObject : public Component {
public:
    float forceThreshold = 15;  ///< of each piece
    void Created() override;
    void Go();

private:
    bool done = false;
};

/// Several such objects whose pieces are all neighbours of each other.
class DestructionGroup : public Component {
public:
    static constexpr int Order = 10;  // the objects below first

    void Created() override;
};

/// Decoration: vanishes in a puff when the wall near it breaks.
class Prop : public Component {
public:
    Ref<ParticleSystem> part;
    void Destroy();
};

/// One sound for all the ice that breaks within half a second.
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

/// For events.
class DestroyObject : public Component {
public:
    Ref<SceneObject> obj;
    void GO();
};

}  // namespace brawl
