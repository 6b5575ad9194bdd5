#pragma once
#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

/// Calls an operation by its name on whoever has it. Every component of the object that declares or inherits one with
/// that name and one fitting parameter runs it; an error of one doesn't keep the others from it.
class SCRIPT Message {
public:
    /// False when nobody answers.
    static bool Send(const SceneObject& to, std::string_view operation, const Ref<Object>& argument);
    SCRIPT static bool Send(Ref<SceneObject> to, std::string_view operation, const std::string& text);

    /// From any thread: sent at the start of the next frame to the active object of that name. When nobody is there or
    /// answers, the log says so.
    static void Post(std::string object, std::string operation, std::string text);

private:
    friend class Loop;
    static void Deliver();
};

}  // namespace brawl::engine
