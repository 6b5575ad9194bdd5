#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace brawl::engine {

class Template;

/// The objects that live now, in one or several loaded scenes of the content.
class SCRIPT Scene {
public:
    SCRIPT static Ref<SceneObject> New(std::string name, Ref<SceneObject> parent = nullptr);
    /// A deep copy, named "…(Clone)"; references between its own objects point into the copy. It keeps its place
    /// relative to the new parent. `prepare` may set it up before any of its components runs.
    SCRIPT static Ref<SceneObject> Copy(Ref<SceneObject> original, Ref<SceneObject> parent = nullptr);
    SCRIPT static Ref<SceneObject> CopyAt(Ref<SceneObject> original, Vector3 position, Quaternion rotation = {},
                                          Ref<SceneObject> parent = nullptr);
    static Ref<SceneObject> CopyPrepared(Ref<SceneObject> original, Ref<SceneObject> parent,
                                         const std::function<void(SceneObject&)>& prepare);

    /// Destroys a scene object with all below it, a component, or a loaded asset, at the end of the frame.
    SCRIPT static void Destroy(Ref<Object> object);
    SCRIPT static void DestroyAfter(Ref<Object> object, float gameSeconds);
    SCRIPT static void DestroyNow(Ref<Object> object);

    /// Among active objects, by name or by path from a root.
    SCRIPT static Ref<SceneObject> Find(std::string_view path);
    SCRIPT static std::vector<Ref<SceneObject>> FindByTag(std::string_view tag);
    /// Active components of a class, in the order of the scene. May be asked every frame: the answer is remembered
    /// until components come, go or change their order.
    SCRIPT static std::vector<Ref<Component>> FindAll(const Type& type);
    template <class T>
    static std::vector<Ref<T>> FindAll() {
        const std::vector<Ref<Component>>& components = Search(Type::Of(typeid(T)));
        std::vector<Ref<T>> found;
        found.reserve(components.size());
        for (const Ref<Component>& component : components) found.push_back(As<T>(component.get()));
        return found;
    }
    template <class T>
    static Ref<T> FindFirst() {
        const std::vector<Ref<Component>>& found = Search(Type::Of(typeid(T)));
        return found.empty() ? nullptr : As<T>(found.front().get());
    }
    static const std::vector<Ref<SceneObject>>& Roots();

    // --- Scenes of the content: "scenes/index.json" lists their names; a number is a place in that list.
    /// At the end of the frame, replacing all others.
    SCRIPT static void Load(std::string_view name);
    /// Beside the others, now.
    SCRIPT static void LoadAdditive(std::string_view name);
    SCRIPT static void Unload(std::string_view name);
    /// The scene that this object belongs to, if any: there may be several of one name.
    SCRIPT static void Unload(Ref<SceneObject> part);
    SCRIPT static bool IsLoaded(std::string_view name);
    /// New objects belong to the active scene and go with it. Of scenes of one name, the one that came last is meant.
    SCRIPT static void set_activeScene(std::string_view name);
    SCRIPT static std::string get_activeScene();
    /// What stands at the top of a loaded scene, be it placed there or made since.
    SCRIPT static std::vector<Ref<SceneObject>> GetRoots(std::string_view name);
    SCRIPT static int get_sceneCount();
    SCRIPT static std::string GetSceneName(int number);
    /// The object's whole tree survives the loading of other scenes.
    SCRIPT static void KeepAcrossScenes(Ref<SceneObject> object);

private:
    friend class Application;
    friend class Loop;
    friend class SceneObject;

    static void UnloadNumber(int number);
    static const std::vector<Ref<Component>>& Search(const Type& type);
    /// An active component came or went.
    static void Changed(const Component& component);
    /// Objects changed their order.
    static void Reordered();
    static void Place(const Template& scene);
    static void AddRoot(SceneObject& object);
    static void RemoveRoot(SceneObject& object);
    static void EndFrame();
    static void Clear();
};

}  // namespace brawl::engine
