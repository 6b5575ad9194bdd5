#pragma once
#include <functional>
#include <memory>

#include "engine/types/Type.h"
#include "game/Engine.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

namespace engine {
class InputField;
class Rectangle;
}  // namespace engine

/// Helper functions for scene objects.
class ObjectExtensions {
public:
    /// Changes the width and height. The pivot stays at its position.
    static void SetRectWidth(Ref<engine::Rectangle> rectangle, Vector2 newSize);
    /// Returns the object's component of this class, and adds it if it doesn't exist.
    template <class T>
    static Ref<T> FetchComponent(Ref<SceneObject> object) {
        if (HotPatch::TemplateReplacement patch{"ObjectExtensions", "__Hotfix_FetchComponent"})
            return patch.Run<Ref<T>>(object);
        Ref<T> found = object->GetComponent<T>();
        return found ? found : object->AddComponent<T>();
    }
};

/// More helper functions for scene objects. Searches begin with the object itself and continue level by level. They
/// include inactive objects.
class SCRIPT VentrelExtension {
public:
    template <class T>
    static Ref<T> GetOrAddComponent(Ref<SceneObject> object) {
        if (HotPatch::TemplateReplacement patch{"VentrelExtension", "__Hotfix_GetOrAddComponent_0"})
            return patch.Run<Ref<T>>(object);
        return ObjectExtensions::FetchComponent<T>(object);
    }
    static Ref<Component> GetOrAddComponent(Ref<SceneObject> object, const engine::Type& type);
    static Ref<SceneObject> FindInChildren(Ref<SceneObject> root, const std::string& name);
    static void SetLayerRecursively(Ref<SceneObject> root, int layer);

    // --- Only for external scripts and patches
    /// Adds all objects with this tag to the list.
    static void GetTransformsByTag(Ref<SceneObject> root, const std::string& tag,
                                   std::vector<Ref<SceneObject>>& objects);
    /// Returns whether the object belongs to a scene. Returns false for objects in a template.
    static bool InScene(Ref<SceneObject> object);

    // Conversions between a 3D position and a point on the ground plane. The second axis of this plane is z.
    static Vector2 ToVector2(Vector3 position);
    static Vector3 ToVector3(Vector2 groundPoint);
    static Vector3 ToVector3(Vector2 groundPoint, float y);
    /// Rotates the object towards a point on the ground plane.
    static void LookAt2D(Ref<SceneObject> object, Vector2 groundPoint);

    // Functions that change the position or the scale along one axis
    static void SetPositionX(Ref<SceneObject> object, float value);
    static void SetPositionY(Ref<SceneObject> object, float value);
    static void SetPositionZ(Ref<SceneObject> object, float value);
    static void AddPositionX(Ref<SceneObject> object, float change);
    static void AddPositionY(Ref<SceneObject> object, float change);
    static void AddPositionZ(Ref<SceneObject> object, float change);
    static void SetLocalPositionX(Ref<SceneObject> object, float value);
    static void SetLocalPositionY(Ref<SceneObject> object, float value);
    static void SetLocalPositionZ(Ref<SceneObject> object, float value);
    static void AddLocalPositionX(Ref<SceneObject> object, float change);
    static void AddLocalPositionY(Ref<SceneObject> object, float change);
    static void AddLocalPositionZ(Ref<SceneObject> object, float change);
    static void SetLocalScaleX(Ref<SceneObject> object, float value);
    static void SetLocalScaleY(Ref<SceneObject> object, float value);
    static void SetLocalScaleZ(Ref<SceneObject> object, float value);
    static void AddLocalScaleX(Ref<SceneObject> object, float change);
    static void AddLocalScaleY(Ref<SceneObject> object, float change);
    static void AddLocalScaleZ(Ref<SceneObject> object, float change);

    /// Called for each typed character. Receives the text, the index and the character, and returns the text to insert.
    using Validation = std::function<std::string(const std::string& text, int index, const std::string& typed)>;
    /// A shared pointer, so that the same listener can be removed later.
    using ValidateListener = std::shared_ptr<const Validation>;
    /// Adds a listener at the end of the list, or moves it there if it was already added. If there are several
    /// listeners, the result of the last one is used.
    static void AddValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
    static void RemoveValidateListener(Ref<engine::InputField> inputField, ValidateListener listener);
};

}  // namespace brawl
