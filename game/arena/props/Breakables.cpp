/*
 * Prepares breakable scenery and carries out the side effects when it breaks. DestructibleObject
 * equips its direct children as pieces, and DestructionGroup then flattens several such objects
 * under one parent. That order matters, because Go only looks at direct children. Later, a
 * breaking piece looks for nearby props under its parent and triggers the shared ice sound.
 */
#include "game/arena/props/Breakables.h"

#include "engine/audio/AudioSource.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/framework/util/SceneMarkers.h"

namespace brawl {

void DestructibleObject::Created() { Go(); }

void DestructibleObject::Go() {
    // Created and DestructionGroup may both call this, in either order; the later call does
    // nothing.
    if (done) return;
    done = true;
    // First look in the same arena: while an arena is loaded, the previous one still exists.
    Ref<IceDestructionAudio> audio = get_object()->get_root()->GetComponentInChildren<IceDestructionAudio>();
    if (!audio) audio = Scene::FindFirst<IceDestructionAudio>();
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        Ref<DestructiblePiece> piece = ObjectExtensions::FetchComponent<DestructiblePiece>(child);
        piece->forceThreshold = forceThreshold;
        piece->iceDestructionAudio = audio;
    }
}

void DestructionGroup::Created() {
    for (const Ref<DestructibleObject>& object : GetComponentsInChildren<DestructibleObject>()) object->Go();
    // Make all descendants direct children of this object, because a hit also breaks nearby pieces with the same
    // parent.
    std::vector<Ref<SceneObject>> objects{get_object()};
    // The list grows while it is being read, so the loop uses an index: push_back would invalidate
    // iterators. All descendants are collected before the first parent changes.
    for (size_t i = 0; i < objects.size(); ++i)
        for (const Ref<SceneObject>& child : objects[i]->get_children()) objects.push_back(child);
    // Entry 0 is this object itself, which can't become its own child.
    for (size_t i = 1; i < objects.size(); ++i) objects[i]->set_parent(get_object());
}

void Prop::Destroy() {
    if (part) {
        // Detached first, so that the particles outlive the prop and can play for 3 seconds.
        part->get_object()->set_parent(nullptr);
        part->Play();
        ObjectExtensions::FetchComponent<RemoveAfterSeconds>(part->get_object())->time = 3;
    }
    Scene::Destroy(get_object());
}

void IceDestructionAudio::Created() { audioSource = ObjectExtensions::FetchComponent<AudioSource>(get_object()); }

void IceDestructionAudio::Update() { counter += Time::get_deltaTime(); }

void IceDestructionAudio::PlayDestruction() {
    // One hit can break many pieces, but they share this counter and make one sound. It starts at
    // 0, so the first half second is silent, too.
    if (counter < 0.5f || clips.empty()) return;
    counter = 0;
    audioSource->PlayOneShot(clips[Random::RangeInt(0, static_cast<int>(clips.size()))]);
}

void DestroyObject::GO() { Scene::Destroy(obj); }

}  // namespace brawl
