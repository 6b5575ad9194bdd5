#pragma once
#include <functional>
#include <memory>

#include "engine/types/Type.h"
#include "game/Engine.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl {

namespace engine {
class InputField;
class Rectangle;
}  // namespace engine

/// Short forms for what is often done with scene objects.
class ObjectExtensions {
public:
    /// Width and height, around the pivot, which stays where it is.
    static void SetRectWidth(Ref<engine::Rectangle> trans, Vector2 newSize);
    /// The object's component of that class, made if there is none.
    template <class T>
    static Ref<T> FetchComponent(Ref<SceneObject> obj) {
        if (HotPatch::Session patch{"ObjectExtensions", "__Hotfix_FetchComponent"}) return patch.Run<Ref<T>>(obj);
        Ref<T> found = obj->GetComponent<T>();
        return found ? found : obj->AddComponent<T>();
    }
};

/// More of them. What goes through descendants meets the object itself first, then one level after another, inactive
/// objects too.
class SCRIPT VentrelExtension {
public:
    template <class T>
    static Ref<T> GetOrAddComponent(Ref<SceneObject> game_object) {
        if (HotPatch::Session patch{"VentrelExtension", "__Hotfix_GetOrAddComponent_0"})
            return patch.Run<Ref<T>>(game_object);
        return ObjectExtensions::FetchComponent<T>(game_object);
    }
    static Ref<Component> GetOrAddComponent(Ref<SceneObject> game_object, const engine::Type& type);

    /// Adds to the list.
    static void GetTransformsByTag(Ref<SceneObject> transform, const std::string& tag,
                                   std::vector<Ref<SceneObject>>& ret_list);
    static Ref<SceneObject> FindInChildren(Ref<SceneObject> transform, const std::string& name);
    /// False for a part of a template.
    static bool InScene(Ref<SceneObject> game_object);
    static void SetLayerRecursively(Ref<SceneObject> game_object, int layer);

    // Between space and the ground plane, whose second axis is z
    static Vector2 ToVector2(Vector3 vector3);
    static Vector3 ToVector3(Vector2 vector2);
    static Vector3 ToVector3(Vector2 vector2, float y);
    /// Turns towards a point on the ground plane.
    static void LookAt2D(Ref<SceneObject> transform, Vector2 look_at_point_2d);

    // One axis only
    static void SetPositionX(Ref<SceneObject> transform, float new_value);
    static void SetPositionY(Ref<SceneObject> transform, float new_value);
    static void SetPositionZ(Ref<SceneObject> transform, float new_value);
    static void AddPositionX(Ref<SceneObject> transform, float delta_value);
    static void AddPositionY(Ref<SceneObject> transform, float delta_value);
    static void AddPositionZ(Ref<SceneObject> transform, float delta_value);
    static void SetLocalPositionX(Ref<SceneObject> transform, float new_value);
    static void SetLocalPositionY(Ref<SceneObject> transform, float new_value);
    static void SetLocalPositionZ(Ref<SceneObject> transform, float new_value);
    static void AddLocalPositionX(Ref<SceneObject> transform, float delta_value);
    static void AddLocalPositionY(Ref<SceneObject> transform, float delta_value);
    static void AddLocalPositionZ(Ref<SceneObject> transform, float delta_value);
    static void SetLocalScaleX(Ref<SceneObject> transform, float new_value);
    static void SetLocalScaleY(Ref<SceneObject> transform, float new_value);
    static void SetLocalScaleZ(Ref<SceneObject> transform, float new_value);
    static void AddLocalScaleX(Ref<SceneObject> transform, float delta_value);
    static void AddLocalScaleY(Ref<SceneObject> transform, float delta_value);
    static void AddLocalScaleZ(Ref<SceneObject> transform, float delta_value);

    /// Gets text, place and typed character; returns what is put there. Shared, so that it can be removed again.
    using Validation = std::function<std::string(const std::string& text, int index, const std::string& typed)>;
    using ValidateListener = std::shared_ptr<const Validation>;
    /// Listens once, however often it is added. Of several listeners, the last one's answer counts.
    static void AddValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
    static void RemoveValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
};

}  // namespace brawl
