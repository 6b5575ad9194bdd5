#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// Runs the callbacks of all components, one frame at a time. If a callback throws an exception, the exception is
/// logged, and the other callbacks still run.
class Loop {
public:
    /// Runs one frame in this order: fixed steps with physics, `Update` callbacks, routines, `LateUpdate` callbacks.
    /// Then destroys all objects that are marked for destruction.
    static void RunFrame();
    static void RunGuiCallbacks();
    static void RunPauseCallbacks(bool isPaused);
    static void RunFocusCallbacks(bool hasFocus);
    static void RunQuitCallbacks();
    /// Must be called before a camera draws the layers in `cullingMask`. Runs the `BeforeRender` callbacks of the
    /// camera, and the `BeforeDrawn` callbacks of the objects in these layers.
    static void RunBeforeRenderCallbacks(const SceneObject& camera, int cullingMask);
    static void RunAfterRenderCallbacks(const SceneObject& camera);

    /// Runs `callback`. If it throws an exception, logs the exception like `LogException`.
    template <class F>
    static void CallAndLogErrors(const Object& object, std::string_view action, F&& callback) {
        try {
            callback();
        } catch (...) {
            LogException(&object, action);
        }
    }
    /// Logs the exception that is currently being handled, and what the program was doing. For example, the action
    /// "Update" adds "(in Update of Weapon 'pistol')" to the message. `object` may be null.
    static void LogException(const Object* object, std::string_view action);
    /// Logs the exception that is currently being handled. The text begins with `prefix` and a colon.
    static void LogExceptionWithPrefix(std::string_view prefix);

private:
    friend class Component;
    friend class Scene;
    friend class SceneObject;

    /// Calls `Created` for components that are new, and `Enabled` for those that aren't disabled or running already.
    /// Ignores components of inactive objects. `Start` is called before the next update or fixed step.
    static void EnableComponents(std::vector<Component*> components);
    static void DisableComponent(Component& component);
    static void StartNewComponents();
    /// Removes disabled components from the lists of callbacks. Must be called before the memory of the components is
    /// freed.
    static void RemoveDisabledFromCallLists();
};

}  // namespace brawl::engine
