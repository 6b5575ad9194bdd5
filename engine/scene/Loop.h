#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"

namespace brawl::engine {

/// Runs the callbacks of all components, one frame at a time. An exception in a callback is logged together with its
/// object, and doesn't affect other callbacks.
class Loop {
public:
    /// Runs one frame: first the fixed steps with their contact callbacks, then updates, routines and late updates.
    /// Finally, it destroys the objects that are marked for destruction.
    static void RunFrame();
    static void Gui();
    static void NotifyPaused(bool paused);
    static void NotifyFocused(bool focused);
    static void NotifyQuitting();
    /// Must be called before a camera draws the layers in `cullingMask`.
    static void NotifyBeforeRender(const SceneObject& camera, int cullingMask);
    static void NotifyAfterRender(const SceneObject& camera);

    /// Calls `callback`. If it throws an exception, logs it with the object and a description of what the object was
    /// doing.
    template <class F>
    static void CatchErrors(const Object& object, std::string_view action, F&& callback) {
        try {
            callback();
        } catch (...) {
            LogException(&object, action);
        }
    }
    /// Logs the exception that is currently being handled.
    static void LogException(const Object* object, std::string_view action);

private:
    friend class Component;
    friend class Scene;
    friend class SceneObject;

    /// Calls `Created` and `Enabled` immediately for components that need it. `Start` is called before the next update
    /// or fixed step.
    static void EnableComponents(std::vector<Component*> components);
    static void DisableComponent(Component& component);
    static void StartNewComponents();
    /// Removes disabled components from the lists. Their memory must not be freed earlier.
    static void RemoveDisabled();
};

}  // namespace brawl::engine
