#pragma once
#include "game/Engine.h"

namespace brawl {

/// Immediately removes all components of a class from an object and its descendants. Used to turn copies into objects
/// that are visible but do nothing.
template <class Kind>
void RemoveComponents(const SceneObject& object) {
    for (const Ref<Kind>& component : object.GetComponentsInChildren<Kind>(true)) Scene::DestroyNow(component);
}

}  // namespace brawl
