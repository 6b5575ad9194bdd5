/*
 * Implements the nodes of the object tree with their transforms, active state and components.
 * Local position, rotation and scale are the stored values; the world values are a cache, which a
 * change marks as outdated for the whole subtree and the next read computes from the parents.
 * Whether an object is active in the hierarchy is derived from activeSelf and the parent, but
 * immediately. When this changes, components are disabled during the walk down the tree, whereas
 * those to enable are collected and passed to Loop after the walk.
 */
#include "engine/scene/SceneObject.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

// Only links the object to its parent. The caller must add a root to Scene and call
// UpdateActiveState, because neither happens here.
SceneObject::SceneObject(std::string name, Ref<SceneObject> parent, bool inScene) : inScene(inScene) {
    set_name(std::move(name));
    if (!parent) return;
    this->parent = parent;
    parent->children.push_back(this);
}

// Scene::DestroyNow takes components and children off these lists before the object is freed, so
// they aren't deleted twice. Without it, deleting an object deletes its whole subtree.
SceneObject::~SceneObject() {
    for (Component* component : components) delete component;
    for (const Ref<SceneObject>& child : children) delete child.get();
}

// --- Position, rotation and scale

void SceneObject::MarkAsMoved() {
    // The walk doesn't stop at objects that are already outdated, so `version` counts up with each
    // movement of an object or its parents.
    isWorldUpToDate = false;
    ++version;
    countedMovements += countsMovements;
    for (const Ref<SceneObject>& child : children) child->MarkAsMoved();
}

void SceneObject::UpdateWorldTransform() const {
    if (isWorldUpToDate) return;
    isWorldUpToDate = true;
    const SceneObject* above = parent.get();
    if (!above) {
        worldPosition = localPosition;
        worldRotation = localRotation;
        worldScale = localScale;
        return;
    }
    above->UpdateWorldTransform();
    worldRotation = above->worldRotation * localRotation;
    worldScale = Scale(above->worldScale, localScale);
    // Applies scale, then rotation, then offset. With an unrotated parent at (10, 0, 0) that is
    // scaled by 2, the local position (1, 0, 0) becomes (12, 0, 0).
    worldPosition = above->worldPosition + above->worldRotation * Scale(above->worldScale, localPosition);
}

Vector3 SceneObject::get_position() const {
    UpdateWorldTransform();
    return worldPosition;
}

Quaternion SceneObject::get_rotation() const {
    UpdateWorldTransform();
    return worldRotation;
}

Vector3 SceneObject::get_lossyScale() const {
    UpdateWorldTransform();
    return worldScale;
}

void SceneObject::set_position(Vector3 to) { set_localPosition(parent ? parent->InverseTransformPoint(to) : to); }

void SceneObject::set_rotation(Quaternion to) {
    set_localRotation(parent ? parent->get_rotation().get_inverse() * to : to);
}

void SceneObject::set_pose(const Pose& to) {
    // Both fields are written before MarkAsMoved, so the subtree is walked once instead of twice.
    localPosition = parent ? parent->InverseTransformPoint(to.position) : to.position;
    localRotation = parent ? parent->get_rotation().get_inverse() * to.rotation : to.rotation;
    MarkAsMoved();
}

void SceneObject::set_localPosition(Vector3 to) {
    localPosition = to;
    MarkAsMoved();
}

void SceneObject::set_localRotation(Quaternion to) {
    localRotation = to;
    MarkAsMoved();
}

void SceneObject::set_localScale(Vector3 to) {
    localScale = to;
    MarkAsMoved();
}

Vector3 SceneObject::TransformPoint(Vector3 localPoint) const {
    UpdateWorldTransform();
    return worldPosition + worldRotation * Scale(worldScale, localPoint);
}

Vector3 SceneObject::InverseTransformPoint(Vector3 worldPoint) const {
    UpdateWorldTransform();
    Vector3 turned = worldRotation.get_inverse() * (worldPoint - worldPosition);
    // A scale of 0 can't be inverted. The coordinate becomes 0 instead of infinite or NaN.
    auto divide = [](float value, float by) { return by == 0 ? 0 : value / by; };
    return {divide(turned.x, worldScale.x), divide(turned.y, worldScale.y), divide(turned.z, worldScale.z)};
}

// Multiplying on the right turns the object around its own axes, not those of its parent.
void SceneObject::Rotate(Vector3 degrees) { set_localRotation(localRotation * Quaternion::Euler(degrees)); }

// --- Parent and children

void SceneObject::SetParent(Ref<SceneObject> newParent, bool keepWorldTransform) {
    // Checked before anything changes, so a rejected parent leaves the tree as it was. A cycle
    // would make walks along the parents endless.
    for (const SceneObject* above = newParent.get(); above; above = above->parent.get())
        if (above == this) throw std::invalid_argument("an object can't be a child of itself or of its descendants");
    // Read now, because these world values depend on the old parent.
    Pose pose = get_pose();
    Vector3 scale = get_lossyScale();
    if (parent)
        std::erase(parent->children, this);
    else
        Scene::RemoveRoot(*this);
    parent = newParent;
    if (newParent)
        newParent->children.push_back(this);
    else
        Scene::AddRoot(*this);
    Scene::ClearComponentCache();
    if (keepWorldTransform) {
        Vector3 above = newParent ? newParent->get_lossyScale() : Vector3::one;
        auto divide = [](float value, float by) { return by == 0 ? value : value / by; };
        // A world scale of 3 under a parent scaled by 2 gives 1.5; under a scale of 0, the value
        // is kept. The MarkAsMoved in set_pose covers this change too.
        localScale = {divide(scale.x, above.x), divide(scale.y, above.y), divide(scale.z, above.z)};
        set_pose(pose);
    } else {
        MarkAsMoved();
    }
    std::vector<Component*> toEnable;
    UpdateActiveState(toEnable);
    Loop::EnableComponents(std::move(toEnable));
}

Ref<SceneObject> SceneObject::get_root() const {
    const SceneObject* at = this;
    while (at->parent) at = at->parent.get();
    return const_cast<SceneObject*>(at);
}

Ref<SceneObject> SceneObject::GetChild(int index) const {
    if (index < 0 || index >= get_childCount())
        throw std::out_of_range(fmt::format("'{}' has no child with the index {}", get_name(), index));
    return children[index];
}

int SceneObject::get_siblingIndex() const {
    const auto& family = parent ? parent->children : Scene::get_roots();
    return static_cast<int>(std::find(family.begin(), family.end(), this) - family.begin());
}

void SceneObject::set_siblingIndex(int to) {
    if (!parent) return;
    auto& family = parent->children;
    std::erase(family, this);
    // The object is already removed, so the size counts its siblings. For A, B, C, moving A to 5
    // is clamped to 2 and gives B, C, A.
    family.insert(family.begin() + std::clamp<int>(to, 0, static_cast<int>(family.size())), this);
    Scene::ClearComponentCache();
}

Ref<SceneObject> SceneObject::Find(std::string_view path) const {
    size_t slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (const Ref<SceneObject>& child : children) {
        if (child->destroying || child->get_name() != first) continue;
        if (slash == std::string_view::npos) return child;
        // If several children share the name, the next one is tried when the rest of the path
        // isn't found below this one.
        if (Ref<SceneObject> found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

// --- State

void SceneObject::SetActive(bool to) {
    if (activeSelf == to) return;
    activeSelf = to;
    std::vector<Component*> toEnable;
    UpdateActiveState(toEnable);
    Loop::EnableComponents(std::move(toEnable));
}

void SceneObject::UpdateActiveState(std::vector<Component*>& componentsToEnable) {
    // Reads the parent's state, so a parent must be updated before its children.
    bool now = inScene && activeSelf && !destroying && (!parent || parent->activeInHierarchy);
    if (now != activeInHierarchy) {
        activeInHierarchy = now;
        for (const Component* component : components) Scene::InvalidateComponentCache(*component);
        // An index stays usable if code that runs while a component is disabled adds to the list.
        for (size_t i = 0; i < components.size(); ++i) {
            if (now) {
                componentsToEnable.push_back(components[i]);
            } else {
                Loop::DisableComponent(*components[i]);
                Routines::StopAll(*components[i]);
            }
        }
    }
    for (size_t i = 0; i < children.size(); ++i) children[i]->UpdateActiveState(componentsToEnable);
}

void SceneObject::set_layer(int to) {
    if (to < 0 || to > 31) throw std::out_of_range(fmt::format("the layer must be between 0 and 31, not {}", to));
    if (layer == to) return;
    layer = to;
    // A new layer counts as a change like a movement does, but the children are left alone.
    ++version;
    countedMovements += countsMovements;
}

// --- Components

Ref<Component> SceneObject::AddComponent(const Type& type) {
    // Both a missing `create` and an object that isn't a component end in the exception below;
    // deleting null does nothing.
    Object* made = type.create ? type.create() : nullptr;
    auto* component = dynamic_cast<Component*>(made);
    if (!component) {
        delete made;
        throw std::invalid_argument(fmt::format("{} is not a component that can be added", type.name));
    }
    component->object = this;
    components.push_back(component);
    // On an inactive object, the component is enabled later, when UpdateActiveState collects it.
    if (activeInHierarchy) {
        Scene::InvalidateComponentCache(*component);
        Loop::EnableComponents({component});
    }
    return component;
}

Ref<Component> SceneObject::GetComponent(const Type& type) const {
    for (Component* component : components)
        if (component->get_type().IsA(type)) return component;
    return nullptr;
}

Ref<Component> SceneObject::GetComponentInChildren(const Type& type, bool includeInactive) const {
    Ref<Component> found;
    VisitComponentsInTree(includeInactive, [&](Component& component) {
        if (component.get_type().IsA(type)) found = &component;
        return bool(found);
    });
    return found;
}

std::vector<Ref<Component>> SceneObject::GetComponentsInChildren(const Type& type, bool includeInactive) const {
    std::vector<Ref<Component>> found;
    VisitComponentsInTree(includeInactive, [&](Component& component) {
        if (component.get_type().IsA(type)) found.push_back(&component);
        return false;
    });
    return found;
}

Ref<Component> SceneObject::GetComponentInParent(const Type& type) const {
    // Begins with the object itself and also looks at inactive objects.
    for (const SceneObject* at = this; at; at = at->parent.get())
        if (Ref<Component> found = at->GetComponent(type)) return found;
    return nullptr;
}

bool SceneObject::VisitComponentsInTree(bool includeInactive, const std::function<bool(Component&)>& visit) const {
    // An inactive object hides its whole subtree. Objects outside a scene don't become active, so
    // the check isn't applied to them.
    if (inScene && !includeInactive && !activeInHierarchy) return false;
    for (size_t i = 0; i < components.size(); ++i)
        if (!components[i]->destroying && visit(*components[i])) return true;
    for (size_t i = 0; i < children.size(); ++i)
        if (children[i]->VisitComponentsInTree(includeInactive, visit)) return true;
    return false;
}

}  // namespace brawl::engine
