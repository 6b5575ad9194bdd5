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

/// Helper functions for scene objects.
class ObjectExtensions {
public:
    /// Changes the width and height. The pivot stays at its position.
    static void SetRectWidth(Ref<engine::Rectangle> trans, Vector2 newSize);
    /// Returns the object's component of this class, and adds it if it doesn't exist.
    template <class T>
    static Ref<T> FetchComponent(Ref<SceneObject> obj) {
        if (HotPatch::Session patch{"ObjectExtensions", "__Hotfix_FetchComponent"}) return patch.Run<Ref<T>>(obj);
        Ref<T> found = obj->GetComponent<T>();
        return found ? found : obj->AddComponent<T>();
    }
};

/// More helper functions for scene objects. Searches begin with the object itself and continue level by level. They
/// include inactive objects.
class SCRIPT VentrelExtension {
public:
    template <class T>
    static Ref<T> GetOrAddComponent(Ref<SceneObject> game_object) {
        if (HotPatch::Session patch{"VentrelExtension", "__Hotfix_GetOrAddComponent_0"})
            return patch.Run<Ref<T>>(game_object);
        return ObjectExtensions::FetchComponent<T>(game_object);
    }
    static Ref<Component> GetOrAddComponent(Ref<SceneObject> game_object, const engine::Type& type);

    /// Adds all objects with this tag to the list.
    static void GetTransformsByTag(Ref<SceneObject> transform, const std::string& tag,
                                   std::vector<Ref<SceneObject>>& ret_list);
    static Ref<SceneObject> FindInChildren(Ref<SceneObject> transform, const std::string& name);
    /// Returns whether the object belongs to a scene. Returns false for objects in a template.
    static bool InScene(Ref<SceneObject> game_object);
    static void SetLayerRecursively(Ref<SceneObject> game_object, int layer);

    // Conversions between a 3D position and a point on the ground plane. The second axis of this plane is z.
    static Vector2 ToVector2(Vector3 vector3);
    static Vector3 ToVector3(Vector2 vector2);
    static Vector3 ToVector3(Vector2 vector2, float y);
    /// Rotates the object towards a point on the ground plane.
    static void LookAt2D(Ref<SceneObject> transform, Vector2 look_at_point_2d);

    // Functions that change the position or the scale along one axis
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

    /// Called for each typed character. Receives the text, the index and the character, and returns the text to insert.
    using Validation = std::function<std::string(const std::string& text, int index, const std::string& typed)>;
    /// A shared pointer, so that the same listener can be removed later.
    using ValidateListener = std::shared_ptr<const Validation>;
    /// Adds a listener, unless it was already added. If there are several listeners, the result of the last one is
    /// used.
    static void AddValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
    static void RemoveValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
};

}  // namespace brawl
