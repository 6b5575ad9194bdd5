#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// Creates, finds and destroys the objects of the running game. Also loads scenes from the content. Several scenes can
/// be loaded at the same time.
class SCRIPT Scene {
public:
    SCRIPT static Ref<SceneObject> New(std::string name, Ref<SceneObject> parent = nullptr);
    /// Copies an object with all its components and children. References between the copied objects refer to the
    /// copies. The name of the copy ends with "(Clone)". Its local position is the same.
    SCRIPT static Ref<SceneObject> Copy(Ref<SceneObject> original, Ref<SceneObject> parent = nullptr);
    SCRIPT static Ref<SceneObject> CopyAt(Ref<SceneObject> original, Vector3 position, Quaternion rotation = {},
                                          Ref<SceneObject> parent = nullptr);
    /// Copies an object like `Copy`. Calls `prepare` with the copy before any of its components run.
    static Ref<SceneObject> CopyAndPrepare(Ref<SceneObject> original, Ref<SceneObject> parent,
                                           const std::function<void(SceneObject&)>& prepare);

    /// Destroys an object at the end of the frame. This can be a scene object with all its children, a component or an
    /// asset.
    SCRIPT static void Destroy(Ref<Object> object);
    SCRIPT static void DestroyAfter(Ref<Object> object, float gameSeconds);
    SCRIPT static void DestroyNow(Ref<Object> object);

    /// Finds an active object by its name, or any object by its path. A path can begin with any active object. The
    /// objects below it may be inactive.
    SCRIPT static Ref<SceneObject> Find(std::string_view path);
    SCRIPT static std::vector<Ref<SceneObject>> FindByTag(std::string_view tag);
    /// Returns all components of a class whose objects are active, in the order of the scene tree. Includes disabled
    /// components. Results are cached, so this function is fast enough to be called in every frame.
    SCRIPT static std::vector<Ref<Component>> FindAll(const Type& type);
    template <class T>
    static std::vector<Ref<T>> FindAll() {
        const std::vector<Ref<Component>>& components = GetCachedComponents(Type::Of(typeid(T)));
        std::vector<Ref<T>> found;
        found.reserve(components.size());
        for (const Ref<Component>& component : components) found.push_back(As<T>(component.get()));
        return found;
    }
    template <class T>
    static Ref<T> FindFirst() {
        const std::vector<Ref<Component>>& found = GetCachedComponents(Type::Of(typeid(T)));
        return found.empty() ? nullptr : As<T>(found.front().get());
    }
    /// Returns all objects that have no parent.
    static const std::vector<Ref<SceneObject>>& get_roots();

    // --- Scenes in the content. Some of them have a number, which is their index in the list "scenes/index.json".

    /// Loads a scene at the end of the frame and destroys the objects of all other scenes.
    SCRIPT static void Load(std::string_view sceneName);
    /// Loads a scene immediately and keeps the scenes that are already loaded.
    SCRIPT static void LoadAdditionalScene(std::string_view sceneName);
    SCRIPT static void Unload(std::string_view sceneName);
    /// Unloads the scene that contains this object. Use this function if the same scene is loaded several times.
    SCRIPT static void Unload(Ref<SceneObject> part);
    SCRIPT static bool IsLoaded(std::string_view sceneName);
    /// Sets the scene that new objects belong to. They are destroyed when this scene is unloaded. If several scenes
    /// have this name, uses the one that was loaded last.
    SCRIPT static void set_activeScene(std::string_view sceneName);
    SCRIPT static std::string get_activeScene();
    /// Returns the root objects of a loaded scene, including those that were created later.
    SCRIPT static std::vector<Ref<SceneObject>> GetRoots(std::string_view sceneName);
    SCRIPT static int get_sceneCount();
    SCRIPT static std::string GetSceneName(int number);
    /// Keeps the object when another scene is loaded. This also keeps its parents and all their children.
    SCRIPT static void KeepAcrossScenes(Ref<SceneObject> object);

private:
    friend class Application;
    friend class Loop;
    friend class SceneObject;

    static void UnloadScene(int sceneId);
    static const std::vector<Ref<Component>>& GetCachedComponents(const Type& type);
    /// Deletes the cached search results that may contain this component. Must be called when a component is added or
    /// destroyed, and when its object becomes active or inactive.
    static void InvalidateComponentCache(const Component& changedComponent);
    /// Deletes all cached search results. Must be called when the order of objects changes.
    static void ClearComponentCache();
    static void CreateObjects(const Template& scene);
    static void AddRoot(SceneObject& object);
    static void RemoveRoot(SceneObject& object);
    static void ExecuteDestroyAndLoadRequests();
    static void Clear();
};

}  // namespace brawl::engine
