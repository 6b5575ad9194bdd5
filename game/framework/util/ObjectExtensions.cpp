/*
 * Changes scene objects in place: rectangle sizes, single axes of position and scale, layers,
 * components and the validation callback of an input field. Searches by name or tag and the
 * recursive layer change share one traversal, FindByLevel, whose predicate either stops it with a
 * match or does its work and returns false to go on. The axis setters read the whole vector,
 * change one part and write it back. Validation listeners live in a CombinedListeners object
 * inside the field's own callback, so there is no separate list to keep in step.
 */
#include "game/framework/util/ObjectExtensions.h"

#include <utility>

#include "engine/canvas/InputField.h"
#include "engine/canvas/Rectangle.h"

namespace brawl {

namespace {

/// Searches an object and its descendants level by level. Returns the first one for which `matches` returns true.
template <class Matches>
Ref<SceneObject> FindByLevel(Ref<SceneObject> root, const Matches& matches) {
    // The queue only grows and is read by index, because inserting children may reallocate it and
    // invalidate iterators. For a root A with children B and C, where B has a child D, the order
    // is A, B, C, D.
    std::vector<Ref<SceneObject>> queue{root};
    for (size_t i = 0; i < queue.size(); ++i) {
        Ref<SceneObject> object = queue[i];
        if (matches(object)) return object;
        const auto& children = object->get_children();
        queue.insert(queue.end(), children.begin(), children.end());
    }
    return nullptr;
}

void AddToPosition(Ref<SceneObject> object, Vector3 offset) { object->set_position(object->get_position() + offset); }
void AddToLocalPosition(Ref<SceneObject> object, Vector3 offset) {
    object->set_localPosition(object->get_localPosition() + offset);
}
void AddToLocalScale(Ref<SceneObject> object, Vector3 change) {
    object->set_localScale(object->get_localScale() + change);
}

void SetAxis(Ref<SceneObject> object, float Vector3::*axis, float value) {
    Vector3 position = object->get_position();
    position.*axis = value;
    object->set_position(position);
}
void SetLocalAxis(Ref<SceneObject> object, float Vector3::*axis, float value) {
    Vector3 position = object->get_localPosition();
    position.*axis = value;
    object->set_localPosition(position);
}
void SetScaleAxis(Ref<SceneObject> object, float Vector3::*axis, float value) {
    Vector3 scale = object->get_localScale();
    scale.*axis = value;
    object->set_localScale(scale);
}

/// Combines several listeners, because an input field has only one callback for validation.
struct CombinedListeners {
    // The previous callback of the input field. It is restored when the last listener is removed.
    decltype(engine::InputField::validate) previousCallback;
    std::vector<VentrelExtension::ValidateListener> all;

    // Every listener is called although only the last result counts, and each gets the original
    // `typed`, not the result before it. If the previous callback returns "a" and two listeners
    // return "b" and "c", the result is "c".
    std::string operator()(const std::string& text, int index, const std::string& typed) const {
        std::string result = previousCallback ? previousCallback(text, index, typed) : typed;
        // Loops over a copy, because a listener may add or remove listeners and so change `all`
        // during the loop. The copied shared pointers also keep each listener alive.
        for (const auto& listener : std::vector(all)) result = (*listener)(text, index, typed);
        return result;
    }
};

}  // namespace

void ObjectExtensions::SetRectWidth(Ref<engine::Rectangle> rectangle, Vector2 newSize) {
    // The size difference is taken once, before the offsets move, and is split by the pivot.
    // Growing from 100 to 140 with a pivot of 0.25 moves the minimum by -10 and the maximum by
    // +30.
    Vector2 change = newSize - rectangle->get_size(), pivot = rectangle->pivot;
    rectangle->set_offsetMin(rectangle->get_offsetMin() - Vector2(change.x * pivot.x, change.y * pivot.y));
    rectangle->set_offsetMax(rectangle->get_offsetMax() + Vector2(change.x * (1 - pivot.x), change.y * (1 - pivot.y)));
}

Ref<Component> VentrelExtension::GetOrAddComponent(Ref<SceneObject> object, const engine::Type& type) {
    Ref<Component> found = object->GetComponent(type);
    return found ? found : object->AddComponent(type);
}

void VentrelExtension::GetTransformsByTag(Ref<SceneObject> root, const std::string& tag,
                                          std::vector<Ref<SceneObject>>& objects) {
    // Always returning false makes the search visit the whole tree, so matches are appended in
    // level order after whatever `objects` already holds.
    FindByLevel(root, [&](const Ref<SceneObject>& object) {
        if (object->get_tag() == tag) objects.push_back(object);
        return false;
    });
}

Ref<SceneObject> VentrelExtension::FindInChildren(Ref<SceneObject> root, const std::string& name) {
    return FindByLevel(root, [&](const Ref<SceneObject>& object) { return object->get_name() == name; });
}

bool VentrelExtension::InScene(Ref<SceneObject> object) { return object->get_inScene(); }

void VentrelExtension::SetLayerRecursively(Ref<SceneObject> root, int layer) {
    FindByLevel(root, [&](const Ref<SceneObject>& object) {
        object->set_layer(layer);
        return false;
    });
}

// The height is dropped: (3, 5, 7) becomes (3, 7), and ToVector3 turns that into (3, 0, 7).
Vector2 VentrelExtension::ToVector2(Vector3 position) { return {position.x, position.z}; }
Vector3 VentrelExtension::ToVector3(Vector2 groundPoint) { return {groundPoint.x, 0, groundPoint.y}; }
Vector3 VentrelExtension::ToVector3(Vector2 groundPoint, float y) { return {groundPoint.x, y, groundPoint.y}; }

void VentrelExtension::LookAt2D(Ref<SceneObject> object, Vector2 groundPoint) {
    Vector3 offset = ToVector3(groundPoint) - object->get_position();
    // At a distance of 0 there is no direction to look in, so the rotation stays as it is.
    if (offset.get_magnitude() > 0) object->set_rotation(Quaternion::LookRotation(offset));
}

void VentrelExtension::SetPositionX(Ref<SceneObject> object, float value) { SetAxis(object, &Vector3::x, value); }
void VentrelExtension::SetPositionY(Ref<SceneObject> object, float value) { SetAxis(object, &Vector3::y, value); }
void VentrelExtension::SetPositionZ(Ref<SceneObject> object, float value) { SetAxis(object, &Vector3::z, value); }
void VentrelExtension::AddPositionX(Ref<SceneObject> object, float change) { AddToPosition(object, {change, 0, 0}); }
void VentrelExtension::AddPositionY(Ref<SceneObject> object, float change) { AddToPosition(object, {0, change, 0}); }
void VentrelExtension::AddPositionZ(Ref<SceneObject> object, float change) { AddToPosition(object, {0, 0, change}); }

void VentrelExtension::SetLocalPositionX(Ref<SceneObject> object, float value) {
    SetLocalAxis(object, &Vector3::x, value);
}
void VentrelExtension::SetLocalPositionY(Ref<SceneObject> object, float value) {
    SetLocalAxis(object, &Vector3::y, value);
}
void VentrelExtension::SetLocalPositionZ(Ref<SceneObject> object, float value) {
    SetLocalAxis(object, &Vector3::z, value);
}
void VentrelExtension::AddLocalPositionX(Ref<SceneObject> object, float change) {
    AddToLocalPosition(object, {change, 0, 0});
}
void VentrelExtension::AddLocalPositionY(Ref<SceneObject> object, float change) {
    AddToLocalPosition(object, {0, change, 0});
}
void VentrelExtension::AddLocalPositionZ(Ref<SceneObject> object, float change) {
    AddToLocalPosition(object, {0, 0, change});
}

void VentrelExtension::SetLocalScaleX(Ref<SceneObject> object, float value) {
    SetScaleAxis(object, &Vector3::x, value);
}
void VentrelExtension::SetLocalScaleY(Ref<SceneObject> object, float value) {
    SetScaleAxis(object, &Vector3::y, value);
}
void VentrelExtension::SetLocalScaleZ(Ref<SceneObject> object, float value) {
    SetScaleAxis(object, &Vector3::z, value);
}
void VentrelExtension::AddLocalScaleX(Ref<SceneObject> object, float change) {
    AddToLocalScale(object, {change, 0, 0});
}
void VentrelExtension::AddLocalScaleY(Ref<SceneObject> object, float change) {
    AddToLocalScale(object, {0, change, 0});
}
void VentrelExtension::AddLocalScaleZ(Ref<SceneObject> object, float change) {
    AddToLocalScale(object, {0, 0, change});
}

void VentrelExtension::AddValidateListener(Ref<engine::InputField> inputField, ValidateListener listener) {
    if (!listener) return;
    // Removing first prevents duplicates and puts a listener that is added again at the end, where
    // its result wins.
    RemoveValidateListener(inputField, listener);
    // Wraps the existing callback only once: `target` returns null unless the field already holds
    // a CombinedListeners.
    if (!inputField->validate.target<CombinedListeners>())
        inputField->validate = CombinedListeners{inputField->validate, {}};
    inputField->validate.target<CombinedListeners>()->all.push_back(std::move(listener));
}

void VentrelExtension::RemoveValidateListener(Ref<engine::InputField> inputField, ValidateListener listener) {
    auto* listeners = inputField->validate.target<CombinedListeners>();
    if (!listeners) return;
    // Compares the pointers, so only the same shared listener matches, not another one with equal
    // behavior.
    std::erase(listeners->all, listener);
    // The previous callback is moved out before the assignment, since that destroys the
    // CombinedListeners which owns it. `listeners` dangles afterwards.
    if (listeners->all.empty()) inputField->validate = std::exchange(listeners->previousCallback, {});
}

}  // namespace brawl
