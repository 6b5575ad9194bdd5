#pragma once
#include "game/Engine.h"

namespace brawl {

/// Takes all components of a kind off an object and what lies below it, at once: off a copy that is only to be seen.
template <class Kind>
void Strip(const SceneObject& object) {
    for (const Ref<Kind>& component : object.GetComponentsInChildren<Kind>(true)) Scene::DestroyNow(component);
}

}  // namespace brawl
