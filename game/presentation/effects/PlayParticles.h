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

}  // namespace brawl
