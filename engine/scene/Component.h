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

/// The base class of everything that gives a scene object behaviour or data. Subclasses override the callbacks that
/// they need; the others cost no time.
///
/// Templates can set the public fields. `Created` and `Enabled` run while the object is being created. `Start` runs
/// once, before the first frame and the first physics step in which the component takes part.
class SCRIPT Component : public Object {
public:
    /// The execution order. The callbacks of components with a lower order run first. A class can declare its own
    /// value.
    static constexpr int Order = 0;

    SCRIPT Ref<SceneObject> get_object() const { return object; }
    SCRIPT std::string get_name() const override;
    SCRIPT void set_name(std::string to) override;
    SCRIPT bool get_enabled() const { return enabled; }
    SCRIPT void set_enabled(bool to);
    /// Returns whether the component is enabled, and its object and all parents are active.
    SCRIPT bool get_isActiveAndEnabled() const { return running; }

    /// Return the first component of class T, or null if there is none. `GetComponent` searches only the component's
    /// own object. The other functions also search its children or its parents.
    template <class T>
    Ref<T> GetComponent() const;
    template <class T>
    Ref<T> GetComponentInChildren(bool includeInactive = false) const;
    template <class T>
    Ref<T> GetComponentInParent() const;
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const;
    /// Finds a component by its class, for scripts.
    SCRIPT Ref<Component> GetComponent(const Type& type) const;

    /// Runs the routine up to its first `co_await`, and the rest in the following frames. It stops early
    /// if this component is destroyed, or if its object is destroyed or becomes inactive.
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
    virtual void Gui() {}
    virtual void Disabled() {}
    virtual void Destroyed() {}
    // Rarely needed
    virtual void ApplicationPaused(bool) {}
    virtual void ApplicationFocused(bool) {}
    virtual void ApplicationQuitting() {}
    // These run while a picture is drawn. Pictures are drawn at the display's frame rate or not at all, so these
    // callbacks must not change the state of the game.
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
    bool created = false;  // `Created` has run. Only then will `Destroyed` run
    bool running = false;  // true between `Enabled` and `Disabled`
    bool started = false;
    bool listed = false;  // the component is in the loop's lists, see CallList in Loop.cpp
    bool destroying = false;
};

/// Converts a component to class T, or returns null if it has another class. Much faster than dynamic_cast, because it
/// caches the result for each class. Code that searches for components does this many times in each frame.
template <class T>
T* As(Component* component) {
    struct Answer {
        const std::type_info* type;
        bool fits;
        std::ptrdiff_t offset;
    };
    // Must be used on the main thread; with a smaller cache, too many classes would share an entry.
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
