#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// Creates, finds and destroys the objects of the running game, and loads scenes from the content. Several scenes can
/// be loaded at the same time.
class SCRIPT Scene {
public:
    SCRIPT static Ref<SceneObject> New(std::string name, Ref<SceneObject> parent = nullptr);
    /// Copies an object with all its components and children. The copy is named "…(Clone)". References between the
    /// copied objects point to the copies. The local position relative to the parent stays the same.
    SCRIPT static Ref<SceneObject> Copy(Ref<SceneObject> original, Ref<SceneObject> parent = nullptr);
    SCRIPT static Ref<SceneObject> CopyAt(Ref<SceneObject> original, Vector3 position, Quaternion rotation = {},
                                          Ref<SceneObject> parent = nullptr);
    /// Like `Copy`, but calls `prepare` with the copy before any of its components runs.
    static Ref<SceneObject> CopyPrepared(Ref<SceneObject> original, Ref<SceneObject> parent,
                                         const std::function<void(SceneObject&)>& prepare);

    /// Destroys a scene object with all its children, a component, or a loaded asset at the end of the frame.
    SCRIPT static void Destroy(Ref<Object> object);
    SCRIPT static void DestroyAfter(Ref<Object> object, float gameSeconds);
    SCRIPT static void DestroyNow(Ref<Object> object);

    /// Finds an active object by its name, or by a path that begins with the name of any active object.
    SCRIPT static Ref<SceneObject> Find(std::string_view path);
    SCRIPT static std::vector<Ref<SceneObject>> FindByTag(std::string_view tag);
    /// Returns all active components of a class in the order of the scene tree. Fast enough to be called in every
    /// frame, because the result is cached until such components are added, removed or reordered.
    SCRIPT static std::vector<Ref<Component>> FindAll(const Type& type);
    template <class T>
    static std::vector<Ref<T>> FindAll() {
        const std::vector<Ref<Component>>& components = FindCached(Type::Of(typeid(T)));
        std::vector<Ref<T>> found;
        found.reserve(components.size());
        for (const Ref<Component>& component : components) found.push_back(As<T>(component.get()));
        return found;
    }
    template <class T>
    static Ref<T> FindFirst() {
        const std::vector<Ref<Component>>& found = FindCached(Type::Of(typeid(T)));
        return found.empty() ? nullptr : As<T>(found.front().get());
    }
    /// Returns all objects that have no parent.
    static const std::vector<Ref<SceneObject>>& get_roots();

    // --- Scenes in the content. "scenes/index.json" lists their names; a scene's number is its index in this list.
    /// Loads a scene at the end of the frame and destroys the objects of all other scenes.
    SCRIPT static void Load(std::string_view name);
    /// Loads a scene immediately and keeps the scenes that are already loaded.
    SCRIPT static void LoadAdditive(std::string_view name);
    SCRIPT static void Unload(std::string_view name);
    /// Unloads the scene that this object belongs to. Needed if the same scene is loaded several times.
    SCRIPT static void Unload(Ref<SceneObject> part);
    SCRIPT static bool IsLoaded(std::string_view name);
    /// New objects belong to the active scene, and are destroyed when it is unloaded. If several scenes have this name,
    /// the one that was loaded last becomes active.
    SCRIPT static void set_activeScene(std::string_view name);
    SCRIPT static std::string get_activeScene();
    /// Returns the root objects of a loaded scene, including those that were created later.
    SCRIPT static std::vector<Ref<SceneObject>> GetRoots(std::string_view name);
    SCRIPT static int get_sceneCount();
    SCRIPT static std::string GetSceneName(int number);
    /// Keeps the object, its parents and all their children when other scenes are loaded.
    SCRIPT static void KeepAcrossScenes(Ref<SceneObject> object);

private:
    friend class Application;
    friend class Loop;
    friend class SceneObject;

    static void UnloadScene(int number);
    static const std::vector<Ref<Component>>& FindCached(const Type& type);
    /// Must be called when a component becomes active or inactive, because cached search results may be outdated then.
    static void OnComponentChanged(const Component& component);
    /// Must be called when the order of objects has changed.
    static void OnOrderChanged();
    static void CreateObjects(const Template& scene);
    static void AddRoot(SceneObject& object);
    static void RemoveRoot(SceneObject& object);
    static void EndFrame();
    static void Clear();
};

}  // namespace brawl::engine
