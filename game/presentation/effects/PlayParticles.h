#pragma once
#include "game/Engine.h"

namespace brawl {

/// Plays all particle systems on its object and below.
class PlayParticles : public Component {
public:
    void Start() override;
    void GO();
    void MoveAndGo(Vector3 position);

private:
    std::vector<Ref<ParticleSystem>> parts;
};

/// For the events of an animation.
class PlayParticlesFromAnimation : public Component {
public:
    engine::EventList event1, event2;
    void Play1();
    void Play2();
};

/// Lets its particles fly on without it, except those marked with `RemovePart`. For events.
class SetPArticlesFree : public Component {
public:
    void GO();
};

}  // namespace brawl
