#pragma once
#include <cstdint>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/scene/Routine.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

class SceneObject;
class Collider;
struct Contact;

/// The base class of all components, which give a scene object its behavior and data. Subclasses override only the
/// callbacks that they need. Unused callbacks cost no time.
///
/// Templates can set the public fields. `Created` and `Enabled` run while the object is being created. `Start` runs
/// once, before the component's first frame and first physics step.
class SCRIPT Component : public Object {
public:
    /// The execution order. The callbacks of components with a lower number run first. Subclasses can declare their own
    /// number.
    static constexpr int kOrder = 0;

    SCRIPT Ref<SceneObject> get_object() const { return object; }
    SCRIPT std::string get_name() const override;
    SCRIPT void set_name(std::string to) override;
    SCRIPT bool get_enabled() const { return enabled; }
    SCRIPT void set_enabled(bool to);
    /// Returns whether the component is enabled, and its object and all parents of the object are active.
    SCRIPT bool get_isActiveAndEnabled() const { return running; }

    /// These functions find components of class `T`. `GetComponent` searches only the component's own object. The
    /// others also search the children or parents of this object.
    template <class T>
    Ref<T> GetComponent() const;
    template <class T>
    Ref<T> GetComponentInChildren(bool includeInactive = false) const;
    template <class T>
    Ref<T> GetComponentInParent() const;
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const;
    /// Finds a component by its class. Scripts use this function, because they can't call C++ templates.
    SCRIPT Ref<Component> GetComponent(const Type& type) const;

    /// Runs the routine up to its first `co_await`, and continues it in later frames. The routine stops if this
    /// component is destroyed, or if its object is destroyed or becomes inactive. If the object is already inactive,
    /// the routine doesn't start.
    SCRIPT Routine StartRoutine(Routine routine);
    SCRIPT void StopRoutines();

    // --- Callbacks, in the order in which they run in a frame
    virtual void Created() {}
    virtual void Enabled() {}
    virtual void Start() {}
    virtual void FixedStep() {}
    virtual void ContactBegin(const Contact&) {}
    virtual void ContactStay(const Contact&) {}
    virtual void ContactEnd(const Contact&) {}
    virtual void TriggerEnter(Ref<Collider>) {}
    virtual void TriggerStay(Ref<Collider>) {}
    virtual void TriggerExit(Ref<Collider>) {}
    virtual void Update() {}
    virtual void LateUpdate() {}
    virtual void DrawGui() {}
    virtual void Disabled() {}
    virtual void Destroyed() {}
    // Rarely needed
    virtual void ApplicationPaused(bool /*isPaused*/) {}
    virtual void ApplicationFocused(bool /*hasFocus*/) {}
    virtual void ApplicationQuitting() {}
    // Callbacks that run while the scene is drawn. They must not change the state of the game, because the number of
    // drawn frames differs between devices.
    virtual void BeforeRender() {}  ///< the camera on the same object starts to draw
    virtual void AfterRender() {}
    virtual void BeforeDrawn() {}  ///< any camera starts to draw this object

private:
    friend class Copier;
    friend class Loop;
    friend class Scene;
    friend class SceneObject;
    friend class TemplateReader;

    Ref<SceneObject> object;
    bool enabled = true;
    bool created = false;  // `Created` has run, so `Destroyed` must run later
    bool running = false;  // true between `Enabled` and `Disabled`
    bool started = false;
    bool listed = false;  // the component is in the loop's lists, see CallList in Loop.cpp
    bool destroying = false;
};

/// Converts a component to class `T`. Returns null if the component has another class. This is much faster than
/// dynamic_cast, because the result for each class is cached.
template <class T>
T* As(Component* component) {
    struct Answer {
        const std::type_info* type;
        bool fits;
        std::ptrdiff_t offset;
    };
    // This cache isn't thread-safe, so use it only on the main thread. If it were smaller, too many classes would share
    // an entry.
    static Answer answers[512];
    const std::type_info* type = &typeid(*component);
    Answer& answer = answers[reinterpret_cast<uintptr_t>(type) / 16 % 512];
    if (answer.type != type) {
        auto* found = dynamic_cast<T*>(component);
        answer = {type, found != nullptr, reinterpret_cast<char*>(found) - reinterpret_cast<char*>(component)};
    }
    return answer.fits ? reinterpret_cast<T*>(reinterpret_cast<char*>(component) + answer.offset) : nullptr;
}

}  // namespace brawl::engine

#include "engine/scene/SceneObject.h"
