/*
 * Starts particle systems on request, from code or animation events, and can detach them from
 * their object.
 */
#include "game/presentation/effects/PlayParticles.h"

#include "engine/render/ParticleSystem.h"
#include "game/framework/util/SceneMarkers.h"

namespace brawl {

// Collected only once, so GO doesn't play systems that are added later.
void PlayParticles::Start() { parts = GetComponentsInChildren<ParticleSystem>(); }

void PlayParticles::GO() {
    for (const Ref<ParticleSystem>& part : parts)
        if (part) part->Play();
}

void PlayParticles::MoveAndGo(Vector3 position) {
    // Moves first, so that the particles start at the new position.
    get_object()->set_position(position);
    GO();
}

void PlayParticlesFromAnimation::Play1() { event1.Invoke(); }
void PlayParticlesFromAnimation::Play2() { event2.Invoke(); }

void SetPArticlesFree::GO() {
    for (const Ref<ParticleSystem>& part : GetComponentsInChildren<ParticleSystem>()) {
        if (part->GetComponent<RemovePart>()) continue;
        part->get_object()->set_parent(nullptr);
        // Without their parent, nothing else here would remove them.
        part->get_object()->AddComponent<RemoveAfterSeconds>();
    }
}

}  // namespace brawl
