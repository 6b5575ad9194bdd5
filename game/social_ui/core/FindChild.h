#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "game/Engine.h"
#include "game/lobby/UmboLogger.h"

namespace brawl {

/// Returns the object at this path below "root", or its component of type T. Logs an error if it is missing.
template <class T>
Ref<T> FindChild(const Ref<SceneObject>& root, std::string_view path) {
    Ref<T> found;
    if (Ref<SceneObject> object = root->Find(path)) {
        if constexpr (std::is_same_v<T, SceneObject>)
            found = object;
        else
            found = object->GetComponent<T>();
    }
    if (!found) UmboLogger::LogError(root->get_name() + " has no " + std::string(path));
    return found;
}

/// Calls "onClick" when the player clicks the button at this path below the owner. The name identifies this listener,
/// so that it can be removed.
void AddClickListener(const Component& owner, std::string_view path, const char* listenerName,
                      std::function<void()> onClick);

}  // namespace brawl
