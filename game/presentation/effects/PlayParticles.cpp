#include "game/presentation/effects/PlayParticles.h"

#include "engine/render/ParticleSystem.h"

namespace brawl {

void PlayParticles::Start() { parts = GetComponentsInChildren<ParticleSystem>(); }

void PlayParticles::GO() {
    for (const Ref<ParticleSystem>& part : parts)
        if (part) part->Play();
}

void PlayParticles::MoveAndGo(Vector3 position) {
    get_object()->set_position(position);
    GO();
}

}  // namespace brawl
