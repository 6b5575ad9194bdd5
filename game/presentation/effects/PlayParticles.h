#pragma once
#include "game/Engine.h"

namespace brawl {

/// Plays all particle systems of its object and the child objects.
class PlayParticles : public Component {
public:
    void Start() override;
    void GO();
    void MoveAndGo(Vector3 position);

private:
    std::vector<Ref<ParticleSystem>> parts;
};

/// Invokes an event list when an animation calls Play1 or Play2.
class PlayParticlesFromAnimation : public Component {
public:
    engine::EventList event1, event2;
    void Play1();
    void Play2();
};

/// Separates the particle systems from their object, so that they continue after the object was destroyed. Particle
/// systems with the component RemovePart stay on the object. Templates name the function `GO` in their lists of events.
class SetPArticlesFree : public Component {
public:
    void GO();
};

}  // namespace brawl
