#include "game/framework/util/ObjectExtensions.h"

#include <utility>

#include "engine/canvas/InputField.h"
#include "engine/canvas/Rectangle.h"

namespace brawl {

namespace {

/// Searches an object and its descendants level by level. Returns the first one for which `fits` returns true.
template <class Fits>
Ref<SceneObject> FindByLevel(Ref<SceneObject> root, const Fits& fits) {
    std::vector<Ref<SceneObject>> queue{root};
    for (size_t i = 0; i < queue.size(); ++i) {
        Ref<SceneObject> object = queue[i];
        if (fits(object)) return object;
        const auto& children = object->get_children();
        queue.insert(queue.end(), children.begin(), children.end());
    }
    return nullptr;
}

void AddToPosition(Ref<SceneObject> object, Vector3 way) { object->set_position(object->get_position() + way); }
void AddToLocalPosition(Ref<SceneObject> object, Vector3 way) {
    object->set_localPosition(object->get_localPosition() + way);
}
void AddToLocalScale(Ref<SceneObject> object, Vector3 more) { object->set_localScale(object->get_localScale() + more); }

void SetAxis(Ref<SceneObject> object, float Vector3::*axis, float to) {
    Vector3 position = object->get_position();
    position.*axis = to;
    object->set_position(position);
}
void SetLocalAxis(Ref<SceneObject> object, float Vector3::*axis, float to) {
    Vector3 position = object->get_localPosition();
    position.*axis = to;
    object->set_localPosition(position);
}
void SetScaleAxis(Ref<SceneObject> object, float Vector3::*axis, float to) {
    Vector3 scale = object->get_localScale();
    scale.*axis = to;
    object->set_localScale(scale);
}

/// Combines several listeners, because an input field has only one callback for validation.
struct Listeners {
    // The previous callback of the input field. It is restored when the last listener is removed.
    decltype(engine::InputField::validate) former;
    std::vector<VentrelExtension::ValidateListener> all;

    std::string operator()(const std::string& text, int index, const std::string& typed) const {
        std::string answer = former ? former(text, index, typed) : typed;
        for (const auto& listener : std::vector(all)) answer = (*listener)(text, index, typed);
        return answer;
    }
};

}  // namespace

void ObjectExtensions::SetRectWidth(Ref<engine::Rectangle> trans, Vector2 newSize) {
    Vector2 more = newSize - trans->get_size(), pivot = trans->pivot;
    trans->set_offsetMin(trans->get_offsetMin() - Vector2(more.x * pivot.x, more.y * pivot.y));
    trans->set_offsetMax(trans->get_offsetMax() + Vector2(more.x * (1 - pivot.x), more.y * (1 - pivot.y)));
}

Ref<Component> VentrelExtension::GetOrAddComponent(Ref<SceneObject> game_object, const engine::Type& type) {
    Ref<Component> found = game_object->GetComponent(type);
    return found ? found : game_object->AddComponent(type);
}

void VentrelExtension::GetTransformsByTag(Ref<SceneObject> transform, const std::string& tag,
                                          std::vector<Ref<SceneObject>>& ret_list) {
    FindByLevel(transform, [&](const Ref<SceneObject>& object) {
        if (object->get_tag() == tag) ret_list.push_back(object);
        return false;
    });
}

Ref<SceneObject> VentrelExtension::FindInChildren(Ref<SceneObject> transform, const std::string& name) {
    return FindByLevel(transform, [&](const Ref<SceneObject>& object) { return object->get_name() == name; });
}

bool VentrelExtension::InScene(Ref<SceneObject> game_object) { return game_object->get_inScene(); }

void VentrelExtension::SetLayerRecursively(Ref<SceneObject> game_object, int layer) {
    FindByLevel(game_object, [&](const Ref<SceneObject>& object) {
        object->set_layer(layer);
        return false;
    });
}

Vector2 VentrelExtension::ToVector2(Vector3 vector3) { return {vector3.x, vector3.z}; }
Vector3 VentrelExtension::ToVector3(Vector2 vector2) { return {vector2.x, 0, vector2.y}; }
Vector3 VentrelExtension::ToVector3(Vector2 vector2, float y) { return {vector2.x, y, vector2.y}; }

void VentrelExtension::LookAt2D(Ref<SceneObject> transform, Vector2 look_at_point_2d) {
    Vector3 way = ToVector3(look_at_point_2d) - transform->get_position();
    if (way.get_magnitude() > 0) transform->set_rotation(Quaternion::LookRotation(way));
}

void VentrelExtension::SetPositionX(Ref<SceneObject> of, float to) { SetAxis(of, &Vector3::x, to); }
void VentrelExtension::SetPositionY(Ref<SceneObject> of, float to) { SetAxis(of, &Vector3::y, to); }
void VentrelExtension::SetPositionZ(Ref<SceneObject> of, float to) { SetAxis(of, &Vector3::z, to); }
void VentrelExtension::AddPositionX(Ref<SceneObject> of, float by) { AddToPosition(of, {by, 0, 0}); }
void VentrelExtension::AddPositionY(Ref<SceneObject> of, float by) { AddToPosition(of, {0, by, 0}); }
void VentrelExtension::AddPositionZ(Ref<SceneObject> of, float by) { AddToPosition(of, {0, 0, by}); }

void VentrelExtension::SetLocalPositionX(Ref<SceneObject> of, float to) { SetLocalAxis(of, &Vector3::x, to); }
void VentrelExtension::SetLocalPositionY(Ref<SceneObject> of, float to) { SetLocalAxis(of, &Vector3::y, to); }
void VentrelExtension::SetLocalPositionZ(Ref<SceneObject> of, float to) { SetLocalAxis(of, &Vector3::z, to); }
void VentrelExtension::AddLocalPositionX(Ref<SceneObject> of, float by) { AddToLocalPosition(of, {by, 0, 0}); }
void VentrelExtension::AddLocalPositionY(Ref<SceneObject> of, float by) { AddToLocalPosition(of, {0, by, 0}); }
void VentrelExtension::AddLocalPositionZ(Ref<SceneObject> of, float by) { AddToLocalPosition(of, {0, 0, by}); }

void VentrelExtension::SetLocalScaleX(Ref<SceneObject> of, float to) { SetScaleAxis(of, &Vector3::x, to); }
void VentrelExtension::SetLocalScaleY(Ref<SceneObject> of, float to) { SetScaleAxis(of, &Vector3::y, to); }
void VentrelExtension::SetLocalScaleZ(Ref<SceneObject> of, float to) { SetScaleAxis(of, &Vector3::z, to); }
void VentrelExtension::AddLocalScaleX(Ref<SceneObject> of, float by) { AddToLocalScale(of, {by, 0, 0}); }
void VentrelExtension::AddLocalScaleY(Ref<SceneObject> of, float by) { AddToLocalScale(of, {0, by, 0}); }
void VentrelExtension::AddLocalScaleZ(Ref<SceneObject> of, float by) { AddToLocalScale(of, {0, 0, by}); }

void VentrelExtension::AddValidateListener(Ref<engine::InputField> inputField, ValidateListener listener) {
    if (!listener) return;
    RemoveValidateListener(inputField, listener);
    if (!inputField->validate.target<Listeners>()) inputField->validate = Listeners{inputField->validate, {}};
    inputField->validate.target<Listeners>()->all.push_back(std::move(listener));
}

void VentrelExtension::RemoveValidateListener(Ref<engine::InputField> inputField, ValidateListener listener) {
    auto* listeners = inputField->validate.target<Listeners>();
    if (!listeners) return;
    std::erase(listeners->all, listener);
    if (listeners->all.empty()) inputField->validate = std::exchange(listeners->former, {});
}

}  // namespace brawl
