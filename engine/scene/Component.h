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

/// A piece of behaviour or data on a scene object. Override the callbacks you need; the others cost nothing.
///
/// Public fields can be filled by a template. Creating an object runs `Created` and `Enabled` inside the call; `Start`
/// runs once, later, before the component's first frame and its first physics step.
class SCRIPT Component : public Object {
public:
    /// Components with a lower order are called first; a class may declare its own.
    static constexpr int Order = 0;

    SCRIPT Ref<SceneObject> get_object() const { return object; }
    SCRIPT std::string get_name() const override;
    SCRIPT void set_name(std::string to) override;
    SCRIPT bool get_enabled() const { return enabled; }
    SCRIPT void set_enabled(bool to);
    /// Enabled, and its object active with all its parents.
    SCRIPT bool get_isActiveAndEnabled() const { return running; }

    /// The nearest on the own object, below it in child order, or above it; empty when there is none.
    template <class T>
    Ref<T> GetComponent() const;
    template <class T>
    Ref<T> GetComponentInChildren(bool inactiveToo = false) const;
    template <class T>
    Ref<T> GetComponentInParent() const;
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool inactiveToo = false) const;
    /// By class, for scripts.
    SCRIPT Ref<Component> GetComponent(const Type& type) const;

    /// Runs the first step now, and the rest over the coming frames, until it ends or this component does.
    SCRIPT Routine StartRoutine(Routine routine);
    SCRIPT void StopRoutines();

    // --- Callbacks, in the order in which a frame runs them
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
    // Rarer ones
    virtual void ApplicationPaused(bool) {}
    virtual void ApplicationFocused(bool) {}
    virtual void ApplicationQuitting() {}
    // While drawing, which happens at the display's rate or not at all: these must not change the game
    virtual void BeforeRender() {}  ///< of the camera on the own object
    virtual void AfterRender() {}
    virtual void BeforeDrawn() {}  ///< a camera is about to draw the own object

private:
    friend class Copier;
    friend class Loop;
    friend class Scene;
    friend class SceneObject;
    friend class TemplateReader;

    Ref<SceneObject> object;
    bool enabled = true;
    bool created = false;  // Created ran; only then will Destroyed run
    bool running = false;  // between Enabled and Disabled
    bool started = false;
    bool listed = false;  // the loop knows it, see Loop::CallList
    bool destroying = false;
};

/// `dynamic_cast<T*>` with a memory: searches for components ask the same of the same classes in every frame.
template <class T>
T* As(Component* component) {
    struct Answer {
        const std::type_info* type;
        bool fits;
        std::ptrdiff_t offset;
    };
    static Answer answers[512];  // main thread only, like all components; with fewer, some classes share a place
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
