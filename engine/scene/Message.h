#pragma once
#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Calls methods by their name. All components of an object that have a method with this name and one matching
/// parameter run it. An exception in one of them doesn't stop the others.
class SCRIPT Message {
public:
    /// Returns false if no component has a matching method.
    static bool Send(const SceneObject& to, std::string_view operation, const Ref<Object>& argument);
    SCRIPT static bool Send(Ref<SceneObject> to, std::string_view operation, const std::string& text);

    /// Sends a message at the start of the next frame to the active object with this name. Can be called from any
    /// thread. If there is no such object or method, a warning is logged.
    static void Post(std::string object, std::string operation, std::string text);

private:
    friend class Loop;
    static void SendPosted();
};

}  // namespace brawl::engine
