#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

#include "game/Engine.h"
#include "game/lobby/UmboLogger.h"

namespace brawl {

/// What a template has at this path below an object: the object there or its component. The log tells when it is
/// missing.
template <class T>
Ref<T> Child(const Ref<SceneObject>& root, std::string_view path) {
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

/// Calls `clicked` for each press of the button at this path below the owner.
void HearClicks(const Component& owner, std::string_view path, const char* key, std::function<void()> clicked);

}  // namespace brawl
