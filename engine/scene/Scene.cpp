/*
 * Keeps the object tree of the running game, beginning with the parentless objects in `roots`.
 * New, copied and loaded objects are first built completely, then get their active state, and then
 * have their components enabled. A root gets the id of the scene that is active when it is added,
 * and unloading picks objects by this id. Destroy and Load only queue a request;
 * ExecuteDestroyAndLoadRequests carries it out and also frees the memory of what DestroyNow has
 * taken apart. Searches for components are cached per class until a change to the tree drops them.
 */
#include "engine/scene/Scene.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/console/Log.h"
#include "engine/scene/Application.h"
#include "engine/scene/Copier.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/store/Json.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {
namespace {

struct LoadedScene {
    int id;
    std::string name;
};

constexpr int kNoScene = 0;  // the scene id of objects that don't belong to a scene and are never unloaded

std::vector<Ref<SceneObject>> roots;
std::vector<LoadedScene> loaded;
// Scene ids count up from 1 and aren't reused, so the id of an unloaded scene can't match a later
// one.
int activeScene = kNoScene, lastScene = kNoScene;
std::string nextScene;

std::vector<Ref<Object>> toDestroy;  // will be destroyed at the end of this frame
struct Delayed {
    Ref<Object> object;
    double at;  // game time
};
std::vector<Delayed> delayed;
/// Destroyed objects. Their memory is freed at the end of the frame, because loops may still use it. This list is never
/// destroyed, because objects are also destroyed while the program exits.
std::vector<Object*>& toFree = *new std::vector<Object*>;

// The cached results of searches for components. The keys are the classes of the components.
std::unordered_map<const Type*, std::vector<Ref<Component>>> componentCache;

// The index is read at the first call and kept until the program ends. If reading throws, the
// static stays uninitialized and the next call tries again.
const std::vector<std::string>& GetSceneNames() {
    static const std::vector<std::string> names = [] {
        try {
            return ReadJson(Assets::Load<TextAsset>("scenes/index")->get_text()).get<std::vector<std::string>>();
        } catch (const std::exception& error) {
            throw std::runtime_error(fmt::format("Can't load 'scenes/index.json': {}", DescribeJsonError(error)));
        }
    }();
    return names;
}

}  // namespace

// --- Creating objects

Ref<SceneObject> Scene::New(std::string name, Ref<SceneObject> parent) {
    auto* object = new SceneObject(std::move(name), parent, true);
    if (!parent) AddRoot(*object);
    std::vector<Component*> none;
    object->UpdateActiveState(none);
    return object;
}

Ref<SceneObject> Scene::CopyAndPrepare(Ref<SceneObject> original, Ref<SceneObject> parent,
                                       const std::function<void(SceneObject&)>& prepare) {
    if (!original) throw std::invalid_argument("can't copy an object that is null or was destroyed");
    auto* copy = new SceneObject(original->get_name() + "(Clone)", parent, true);
    if (!parent) AddRoot(*copy);
    Copier copier;
    copier.Copy(*original, *copy);
    // Has to wait until the whole tree is copied, because a component may refer to an object that
    // is copied after it.
    copier.RedirectReferencesToCopies();
    // The copy hasn't been activated yet, so changes made here are in place when its components
    // start.
    if (prepare) prepare(*copy);
    std::vector<Component*> toEnable;
    copy->UpdateActiveState(toEnable);
    Loop::EnableComponents(std::move(toEnable));
    return copy;
}

Ref<SceneObject> Scene::Copy(Ref<SceneObject> original, Ref<SceneObject> parent) {
    return CopyAndPrepare(original, parent, nullptr);
}

Ref<SceneObject> Scene::CopyAt(Ref<SceneObject> original, Vector3 position, Quaternion rotation,
                               Ref<SceneObject> parent) {
    // The pose is in world space even if there is a parent. With an unrotated, unscaled parent at
    // (10, 0, 0), the position (12, 0, 0) becomes the local position (2, 0, 0).
    return CopyAndPrepare(original, parent, [&](SceneObject& copy) { copy.set_pose({position, rotation}); });
}

/// Creates all objects of a scene, and then starts their components.
void Scene::CreateObjects(const Template& scene) {
    // One Copier serves all roots, so that references from the tree of one root into another are
    // redirected as well.
    Copier copier;
    std::vector<SceneObject*> created;
    for (const Ref<SceneObject>& root : scene.get_roots()) {
        created.push_back(new SceneObject(root->get_name(), nullptr, true));
        AddRoot(*created.back());
        copier.Copy(*root, *created.back());
    }
    copier.RedirectReferencesToCopies();
    std::vector<Component*> toEnable;
    // Every root gets its active state before the first component is enabled, so that components
    // find the complete scene when they start.
    for (SceneObject* root : created) root->UpdateActiveState(toEnable);
    Loop::EnableComponents(std::move(toEnable));
}

void Scene::AddRoot(SceneObject& object) {
    // SetParent also comes here when an object loses its parent. The object then belongs to the
    // active scene, which may differ from the one it came from.
    object.sceneId = activeScene;
    roots.push_back(&object);
}

void Scene::RemoveRoot(SceneObject& object) { std::erase(roots, &object); }

// --- Destroying objects

void Scene::Destroy(Ref<Object> object) {
    if (object) toDestroy.push_back(std::move(object));
}

void Scene::DestroyAfter(Ref<Object> object, float gameSeconds) {
    // At game time 10, a delay of 2.5 is due in the first pass at time 12.5 or later.
    if (object) delayed.push_back({std::move(object), Time::get_time() + gameSeconds});
}

static void CallDestroyed(Component& component) {
    Loop::CallAndLogErrors(component, "Destroyed", [&] { component.Destroyed(); });
}

void Scene::DestroyNow(Ref<Object> object) {
    Object* pointer = object.get();
    if (!pointer) return;
    if (auto* component = dynamic_cast<Component*>(pointer)) {
        // The flag is set before any callback runs, so a Destroyed callback that destroys its own
        // component again returns here.
        if (component->destroying) return;
        component->destroying = true;
        InvalidateComponentCache(*component);
        Loop::DisableComponent(*component);
        Routines::StopAll(*component);
        if (component->created) CallDestroyed(*component);
        if (component->object) std::erase(component->object->components, component);
        component->InvalidateReferencesToThis();
        toFree.push_back(component);
    } else if (auto* node = dynamic_cast<SceneObject*>(pointer)) {
        if (node->destroying) return;
        node->destroying = true;
        std::vector<Component*> none;
        // With `destroying` set, the whole tree becomes inactive. Its active components are
        // disabled and their routines are stopped before the tree is taken apart below.
        node->UpdateActiveState(none);
        while (!node->children.empty()) DestroyNow(node->children.back());
        while (!node->components.empty()) DestroyNow(node->components.back());
        if (node->parent)
            std::erase(node->parent->children, node);
        else
            RemoveRoot(*node);
        node->InvalidateReferencesToThis();
        toFree.push_back(node);
    } else {
        pointer->InvalidateReferencesToThis();
        toFree.push_back(pointer);
    }
}

void Scene::ExecuteDestroyAndLoadRequests() {
    for (size_t i = 0; i < delayed.size();) {
        if (delayed[i].at > Time::get_time()) {
            ++i;
            continue;
        }
        Destroy(delayed[i].object);
        delayed.erase(delayed.begin() + static_cast<long>(i));
    }
    if (!nextScene.empty()) {
        // Emptied before anything is destroyed or created, so that a Load from a callback counts
        // as a new request for the next pass.
        std::string name = std::exchange(nextScene, {});
        for (const Ref<SceneObject>& root : roots)
            if (root->sceneId != kNoScene) Destroy(root);
        // The old objects go before the new scene is created, so that its components don't find
        // them. Objects queued during loading are handled by the second loop below.
        for (size_t i = 0; i < toDestroy.size(); ++i) DestroyNow(toDestroy[i]);
        loaded.clear();
        Time::ResetTimeSinceLevelLoad();
        try {
            LoadAdditionalScene(name);
            set_activeScene(name);
        } catch (...) {
            Application::RecoverFromLoadFailure();
            Loop::LogExceptionWithPrefix(fmt::format("Can't load the scene \"{}\"", name));
        }
    }
    // Use an index instead of an iterator, because a destroyed object may add further objects to this list.
    for (size_t i = 0; i < toDestroy.size(); ++i) DestroyNow(toDestroy[i]);
    toDestroy.clear();
    // Destroyed components have been disabled by DestroyNow, so they leave the call lists before
    // their memory is freed.
    Loop::RemoveDisabledFromCallLists();
    for (Object* object : toFree) delete object;
    toFree.clear();
}

void Scene::Clear() {
    delayed.clear();
    while (!roots.empty()) DestroyNow(roots.back());
    loaded.clear();
    nextScene.clear();  // a callback may have requested another scene
    // With no scene requested, this only destroys what is still queued and frees the memory.
    ExecuteDestroyAndLoadRequests();
    Routines::Clear();
}

// --- Finding objects

const std::vector<Ref<SceneObject>>& Scene::get_roots() { return roots; }

void Scene::InvalidateComponentCache(const Component& changedComponent) {
    // Drops a search if its class is the component's class or a base of it. If B derives from A, a
    // changed B drops the results for A and B, but not those for an unrelated C.
    std::erase_if(componentCache, [&](const auto& search) { return changedComponent.get_type().IsA(*search.first); });
}

void Scene::ClearComponentCache() { componentCache.clear(); }

const std::vector<Ref<Component>>& Scene::GetCachedComponents(const Type& type) {
    auto [search, isNew] = componentCache.try_emplace(&type);
    std::vector<Ref<Component>>& found = search->second;
    // An empty result is cached too. The returned reference is valid until this entry is dropped,
    // so callers take what they need from it before they run other code.
    if (isNew)
        for (const Ref<SceneObject>& root : roots)
            root->VisitComponentsInTree(false, [&](Component& component) {
                if (component.get_type().IsA(type)) found.push_back(&component);
                return false;
            });
    return found;
}

std::vector<Ref<Component>> Scene::FindAll(const Type& type) { return GetCachedComponents(type); }

static Ref<SceneObject> FindActive(const std::vector<Ref<SceneObject>>& among, std::string_view name) {
    for (const Ref<SceneObject>& object : among) {
        // Objects below an inactive one are inactive too, so the whole branch is skipped.
        if (!object->get_activeInHierarchy()) continue;
        if (object->get_name() == name) return object;
        if (Ref<SceneObject> found = FindActive(object->get_children(), name)) return found;
    }
    return nullptr;
}

Ref<SceneObject> Scene::Find(std::string_view path) {
    size_t slash = path.find('/');
    // For "Arena/Gate/Lock", the first active object named "Arena" is looked up in the whole tree,
    // and "Gate/Lock" is followed from there. Without a slash, substr returns the full path.
    Ref<SceneObject> first = FindActive(roots, path.substr(0, slash));
    return first && slash != std::string_view::npos ? first->Find(path.substr(slash + 1)) : first;
}

static void CollectByTag(const std::vector<Ref<SceneObject>>& among, std::string_view tag,
                         std::vector<Ref<SceneObject>>& found) {
    for (const Ref<SceneObject>& object : among) {
        if (!object->get_activeInHierarchy()) continue;
        if (object->get_tag() == tag) found.push_back(object);
        CollectByTag(object->get_children(), tag, found);
    }
}

std::vector<Ref<SceneObject>> Scene::FindByTag(std::string_view tag) {
    std::vector<Ref<SceneObject>> found;
    CollectByTag(roots, tag, found);
    return found;
}

// --- Scenes

static void CheckSceneExists(std::string_view sceneName) {
    if (Assets::Has(fmt::format("scenes/{}", sceneName))) return;
    NameSuggestion suggestion(sceneName);
    constexpr std::string_view kFolder = "scenes/", kEnding = ".json";
    // For "scenes/arena.json" with 17 characters, the candidate starts at 7 and has 17 - 7 - 5 = 5
    // characters: "arena".
    for (const std::string& file : Assets::List(kFolder))
        if (file.ends_with(kEnding))
            suggestion.AddCandidate(
                std::string_view(file).substr(kFolder.size(), file.size() - kFolder.size() - kEnding.size()));
    throw std::invalid_argument(fmt::format("there is no scene \"{}\"{}", sceneName, suggestion.get_hint()));
}

void Scene::Load(std::string_view sceneName) {
    // Checked right away, so that a wrong name throws in the caller and not at the end of the
    // frame.
    CheckSceneExists(sceneName);
    nextScene = sceneName;
}

void Scene::LoadAdditionalScene(std::string_view sceneName) {
    CheckSceneExists(sceneName);
    Ref<Template> scene = Assets::Load<Template>(fmt::format("scenes/{}", sceneName));
    // The new id is active while the objects are created, so AddRoot marks their roots with it,
    // including those that components create when they start. Both exits restore the former id.
    int before = std::exchange(activeScene, ++lastScene);
    loaded.push_back({activeScene, std::string(sceneName)});
    try {
        CreateObjects(*scene);
    } catch (...) {
        activeScene = before;
        throw;
    }
    activeScene = before;
}

void Scene::Unload(std::string_view sceneName) {
    // Takes the scene with this name that was loaded first, whereas set_activeScene takes the
    // last.
    auto scene = std::find_if(loaded.begin(), loaded.end(), [&](const LoadedScene& s) { return s.name == sceneName; });
    if (scene == loaded.end()) throw std::invalid_argument(fmt::format("the scene \"{}\" isn't loaded", sceneName));
    UnloadScene(scene->id);
}

void Scene::Unload(Ref<SceneObject> part) { UnloadScene(part->get_root()->sceneId); }

void Scene::UnloadScene(int sceneId) {
    // Ids that aren't loaded are ignored. This includes kNoScene, so unloading by a part of a kept
    // object destroys nothing.
    if (!std::erase_if(loaded, [&](const LoadedScene& scene) { return scene.id == sceneId; })) return;
    for (const Ref<SceneObject>& root : roots)
        if (root->sceneId == sceneId) Destroy(root);
    // Until another scene becomes active, new roots get kNoScene and therefore survive scene
    // changes.
    if (activeScene == sceneId) activeScene = kNoScene;
}

bool Scene::IsLoaded(std::string_view sceneName) {
    return std::any_of(loaded.begin(), loaded.end(), [&](const LoadedScene& s) { return s.name == sceneName; });
}

void Scene::set_activeScene(std::string_view sceneName) {
    auto last = std::find_if(loaded.rbegin(), loaded.rend(), [&](const LoadedScene& s) { return s.name == sceneName; });
    if (last != loaded.rend())
        activeScene = last->id;
    else
        throw std::invalid_argument(fmt::format("the scene \"{}\" isn't loaded", sceneName));
}

std::string Scene::get_activeScene() {
    for (const LoadedScene& scene : loaded)
        if (scene.id == activeScene) return scene.name;
    return {};
}

std::vector<Ref<SceneObject>> Scene::GetRoots(std::string_view sceneName) {
    std::vector<Ref<SceneObject>> found;
    for (const LoadedScene& scene : loaded)
        if (scene.name == sceneName)
            std::copy_if(roots.begin(), roots.end(), std::back_inserter(found),
                         [&](const Ref<SceneObject>& root) { return root->sceneId == scene.id; });
    return found;
}

int Scene::get_sceneCount() { return static_cast<int>(GetSceneNames().size()); }

std::string Scene::GetSceneName(int number) {
    if (number < 0 || number >= get_sceneCount())
        throw std::out_of_range(fmt::format("there is no scene with the number {}", number));
    return GetSceneNames()[number];
}

// The id is changed on the root, because that is where loading and unloading look for it.
void Scene::KeepAcrossScenes(Ref<SceneObject> object) { object->get_root()->sceneId = kNoScene; }

}  // namespace brawl::engine
