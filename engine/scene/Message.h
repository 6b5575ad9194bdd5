#pragma once
#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Calls a method by name on all components of an object. The method must have one parameter, which matches the
/// argument. If a method throws an exception, the methods of the other components still run.
class SCRIPT Message {
public:
    /// Calls the method on all components that have it. Returns false if there are none.
    static bool Send(const SceneObject& receiver, std::string_view methodName, const Ref<Object>& argument);
    SCRIPT static bool Send(Ref<SceneObject> receiver, std::string_view methodName, const std::string& argument);

    /// Sends a message to the active object with this name, at the start of the next frame. Can be called from any
    /// thread. If no object receives the message, a warning is logged.
    static void Post(std::string objectName, std::string methodName, std::string argument);

private:
    friend class Loop;
    static void SendQueuedMessagesToObjects();
};

}  // namespace brawl::engine
