#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// The objects that live now, in one or several loaded scenes.
class SCRIPT Scene {
public:
    /// Destroys a scene object with all below it, a component, or a loaded asset at the end of the frame.
    SCRIPT
    static void Destroy(Ref<Object> object);
    SCRIPT
    static void DestroyAfter(Ref<Object> object, float gameSeconds);
    SCRIPT
    static void DestroyNow(Ref<Object> object);

    /// A deep copy, named "… (Clone)"; references between its own objects point into the copy.
    SCRIPT
    static Ref<SceneObject> Copy(Ref<SceneObject> original, Ref<SceneObject> parent = nullptr);
    SCRIPT
    static Ref<SceneObject> Create(Ref<Template> original, Ref<SceneObject> parent = nullptr);
    SCRIPT
    static Ref<SceneObject> CreateAt(Ref<Template> original, Vector3 position, Quaternion rotation = {});

    /// Among active objects, by name or by path from a root.
    SCRIPT
    static Ref<SceneObject> Find(std::string_view name);
    SCRIPT
    static std::vector<Ref<SceneObject>> FindByTag(std::string_view tag);
    /// Active components of a class, in the order they were made.
    template <class T>
    static std::vector<Ref<T>> FindAll() {
        std::vector<Ref<T>> found;
        Visit([&](Component& component) {
            if (auto* fits = dynamic_cast<T*>(&component)) found.push_back(fits);
            return false;
        });
        return found;
    }
    template <class T>
    static Ref<T> FindFirst() {
        Ref<T> found;
        Visit([&](Component& component) { return bool(found = dynamic_cast<T*>(&component)); });
        return found;
    }
    static void Visit(const std::function<bool(Component&)>& visit);
    static const std::vector<Ref<SceneObject>>& Roots();

    // --- Scenes of the content, by name or by their number in "scenes/index.json"
    SCRIPT
    static void Load(std::string_view name);  ///< at the end of the frame, replacing all others
    SCRIPT
    static Routine LoadAdditive(std::string name);
    SCRIPT
    static Routine Unload(std::string name);
    SCRIPT
    static bool IsLoaded(std::string_view name);
    SCRIPT
    static bool SetActiveScene(std::string_view name);  ///< new objects belong to it
    SCRIPT
    static std::string get_activeScene();
    SCRIPT
    static int get_sceneCount();  ///< that could be loaded
    SCRIPT
    static std::string GetSceneName(int index);
    /// The object's tree survives the loading of other scenes.
    SCRIPT
    static void KeepAcrossScenes(Ref<SceneObject> object);
    /// Objects being moved away, so that a whole scene can be unloaded: called with the scene's name after loading.
    static void OnLoaded(std::function<void(const std::string&)> listener);
};

}  // namespace brawl::engine
