#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// Runs the callbacks of all components, one game frame at a time. An error ends the one callback that raised it, is
/// logged with its object, and the rest goes on.
class Loop {
public:
    /// Fixed steps with their contacts, updates, routines, late updates; then what was destroyed goes.
    static void RunFrame();
    static void Gui();
    static void TellPaused(bool paused);
    static void TellFocused(bool focused);
    static void TellQuitting();
    /// A camera is about to draw everything on these layers.
    static void TellBeforeRender(const SceneObject& camera, int cullingMask);
    static void TellAfterRender(const SceneObject& camera);

    /// Calls `callback` and logs what it raises, with the component and what it was doing.
    template <class F>
    static void Guard(const Object& who, std::string_view doing, F&& callback) {
        try {
            callback();
        } catch (...) {
            Report(&who, doing);
        }
    }
    /// Logs the exception that is being handled.
    static void Report(const Object* who, std::string_view doing);

private:
    friend class Component;
    friend class Scene;
    friend class SceneObject;

    /// `Created` and `Enabled` now, as far as they are due, and `Start` before the next step of the loop.
    static void Run(std::vector<Component*> components);
    static void Halt(Component& component);
    static void StartPending();
    /// Takes halted components out of the lists; only then may their memory go.
    static void DropHalted();
};

}  // namespace brawl::engine
