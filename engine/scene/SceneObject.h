#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/types/Type.h"

namespace brawl::engine {

struct SCRIPT Pose {
    Vector3 position;
    Quaternion rotation;
    bool operator==(const Pose&) const = default;
};

/// A node in the scene tree. It has a name, a position, components and children. The children move together with it.
class SCRIPT SceneObject : public Object {
public:
    ~SceneObject() override;

    // --- Position, rotation and scale. Local values are relative to the parent.
    SCRIPT Vector3 get_position() const;
    SCRIPT void set_position(Vector3 to);
    SCRIPT Quaternion get_rotation() const;
    SCRIPT void set_rotation(Quaternion to);
    SCRIPT Vector3 get_eulerAngles() const { return get_rotation().get_eulerAngles(); }
    SCRIPT void set_eulerAngles(Vector3 to) { set_rotation(Quaternion::Euler(to)); }
    SCRIPT Vector3 get_lossyScale() const;
    SCRIPT Vector3 get_localPosition() const { return localPosition; }
    SCRIPT void set_localPosition(Vector3 to);
    SCRIPT Quaternion get_localRotation() const { return localRotation; }
    SCRIPT void set_localRotation(Quaternion to);
    SCRIPT Vector3 get_localEulerAngles() const { return localRotation.get_eulerAngles(); }
    SCRIPT void set_localEulerAngles(Vector3 to) { set_localRotation(Quaternion::Euler(to)); }
    SCRIPT Vector3 get_localScale() const { return localScale; }
    SCRIPT void set_localScale(Vector3 to);
    Pose get_pose() const { return {get_position(), get_rotation()}; }
    void set_pose(const Pose& to);
    SCRIPT Vector3 get_forward() const { return get_rotation() * Vector3::forward; }
    SCRIPT Vector3 get_up() const { return get_rotation() * Vector3::up; }
    SCRIPT Vector3 get_right() const { return get_rotation() * Vector3::right; }
    SCRIPT Vector3 TransformPoint(Vector3 localPoint) const;
    SCRIPT Vector3 InverseTransformPoint(Vector3 worldPoint) const;
    SCRIPT Vector3 TransformDirection(Vector3 localDirection) const { return get_rotation() * localDirection; }
    SCRIPT Vector3 InverseTransformDirection(Vector3 worldDirection) const {
        return get_rotation().get_inverse() * worldDirection;
    }
    /// Rotates the object around its own axes.
    SCRIPT void Rotate(Vector3 degrees);
    /// Returns a number that changes whenever the object's world position, rotation, scale or layer may have changed.
    uint32_t get_version() const { return version; }
    /// From now on, each movement of this object increases `countedMovements`.
    void IncludeInMovementCount() { countsMovements = true, ++countedMovements; }
    /// Returns the total number of counted movements of all objects. Code that depends on many objects can compare this
    /// number to find out whether one of them has moved.
    static uint32_t get_countedMovements() { return countedMovements; }

    // --- Parent and children
    SCRIPT Ref<SceneObject> get_parent() const { return parent; }
    SCRIPT void set_parent(Ref<SceneObject> to) { SetParent(to, true); }
    SCRIPT void SetParent(Ref<SceneObject> newParent, bool keepWorldTransform = true);
    SCRIPT Ref<SceneObject> get_root() const;
    SCRIPT int get_childCount() const { return static_cast<int>(children.size()); }
    SCRIPT Ref<SceneObject> GetChild(int index) const;
    SCRIPT int get_siblingIndex() const;
    SCRIPT void set_siblingIndex(int to);
    /// Finds a child or further descendant by its path, for example "line_renderers/head". Also finds inactive objects.
    /// Returns null if there is no such object.
    SCRIPT Ref<SceneObject> Find(std::string_view path) const;
    const std::vector<Ref<SceneObject>>& get_children() const { return children; }

    // --- State
    SCRIPT bool get_activeSelf() const { return activeSelf; }
    SCRIPT bool get_activeInHierarchy() const { return activeInHierarchy; }
    SCRIPT void SetActive(bool to);
    SCRIPT int get_layer() const { return layer; }
    SCRIPT void set_layer(int to);
    SCRIPT const std::string& get_tag() const { return tag; }
    SCRIPT void set_tag(std::string to) { tag = std::move(to); }
    /// Returns whether the object is in the running scene. Returns false for objects in a template, whose components
    /// never run.
    SCRIPT bool get_inScene() const { return inScene; }

    // --- Components
    template <class T>
    Ref<T> AddComponent() {
        return static_cast<T*>(AddComponent(Type::Of(typeid(T))).get());
    }
    // Scripts use these functions, which take the class as an argument: `object:GetComponent(game.Fighting)`
    SCRIPT Ref<Component> AddComponent(const Type& type);
    SCRIPT Ref<Component> GetComponent(const Type& type) const;
    SCRIPT Ref<Component> GetComponentInChildren(const Type& type, bool includeInactive = false) const;
    SCRIPT std::vector<Ref<Component>> GetComponentsInChildren(const Type& type, bool includeInactive = false) const;
    SCRIPT Ref<Component> GetComponentInParent(const Type& type) const;
    const std::vector<Component*>& get_components() const { return components; }
    /// Calls `visit` for all components of this object and its descendants. If `visit` returns true, this function
    /// stops and also returns true.
    bool VisitComponentsInTree(bool includeInactive, const std::function<bool(Component&)>& visit) const;

    template <class T>
    Ref<T> GetComponent() const {
        for (Component* component : components)
            if (auto* found = As<T>(component)) return found;
        return nullptr;
    }
    template <class T>
    Ref<T> GetComponentInChildren(bool includeInactive = false) const {
        Ref<T> found;
        VisitComponentsInTree(includeInactive, [&](Component& component) { return bool(found = As<T>(&component)); });
        return found;
    }
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const {
        std::vector<Ref<T>> found;
        VisitComponentsInTree(includeInactive, [&](Component& component) {
            if (auto* fits = As<T>(&component)) found.push_back(fits);
            return false;
        });
        return found;
    }
    template <class T>
    Ref<T> GetComponentInParent() const {
        for (const SceneObject* at = this; at; at = at->parent.get())
            if (Ref<T> found = at->GetComponent<T>()) return found;
        return nullptr;
    }

private:
    friend class Copier;
    friend class Loop;
    friend class Scene;
    friend class Template;
    friend class TemplateReader;

    SceneObject(std::string name, Ref<SceneObject> parent, bool inScene);
    void MarkAsMoved();
    void UpdateWorldTransform() const;
    /// Updates `activeInHierarchy` for this object and its descendants. If an object becomes inactive, disables its
    /// components. If an object becomes active, adds its components to `componentsToEnable`.
    void UpdateActiveState(std::vector<Component*>& componentsToEnable);

    Vector3 localPosition, localScale = Vector3::one;
    Quaternion localRotation;
    mutable Vector3 worldPosition, worldScale = Vector3::one;
    mutable Quaternion worldRotation;
    mutable bool isWorldUpToDate = false;
    uint32_t version = 1;
    static inline uint32_t countedMovements = 0;

    Ref<SceneObject> parent;
    std::vector<Ref<SceneObject>> children;  // owned
    std::vector<Component*> components;      // owned
    std::string tag = "Untagged";
    int layer = 0;
    int sceneId = 0;  // identifies the loaded scene to which it belongs; only valid for root objects
    bool activeSelf = true, activeInHierarchy = false;
    bool inScene;
    bool destroying = false;
    bool countsMovements = false;
};

template <class T>
Ref<T> Component::GetComponent() const {
    return object->GetComponent<T>();
}
template <class T>
Ref<T> Component::GetComponentInChildren(bool includeInactive) const {
    return object->GetComponentInChildren<T>(includeInactive);
}
template <class T>
Ref<T> Component::GetComponentInParent() const {
    return object->GetComponentInParent<T>();
}
template <class T>
std::vector<Ref<T>> Component::GetComponentsInChildren(bool includeInactive) const {
    return object->GetComponentsInChildren<T>(includeInactive);
}

}  // namespace brawl::engine
