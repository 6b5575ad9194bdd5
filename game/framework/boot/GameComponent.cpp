/*
 * Keeps the registry of framework components and shuts the framework down. Components enter the
 * registry from Created, and the first one of a class wins. Lookups go through the list in order
 * of registration and skip references that have become empty, so a class can register again after
 * its component is gone.
 */
#include "game/framework/boot/GameComponent.h"

#include "engine/scene/Application.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/GameModuleManager.h"
#include "game/framework/boot/Log.h"
#include "game/sdk/manager/SDKManager.h"

namespace brawl::GameRuntime {

static std::vector<Ref<GameComponent>> components;  // sorted by the time of their registration

/// Registers the component. If there is already a component of the same class, the new one is destroyed before it
/// starts, because it would load the scripts or bundles a second time.
void GameComponent::Created() {
    GameComponentManager::RegisterComponent(this);
    // RegisterComponent doesn't report a rejection, so looking up the own class shows whether this
    // object was accepted.
    if (GameComponentManager::GetComponent(get_type()) == this) return;
    set_enabled(false);
    Scene::Destroy(this);
}

void GameComponentManager::RegisterComponent(Ref<GameComponent> component) {
    if (!component) return Log::Error("Game component is invalid.");
    if (GetComponent(component->get_type()))
        return Log::Error("Game component type '{0}' is already exist.", std::string(component->get_type().name));
    components.push_back(component);
}

// Compares the exact class. A component of a derived class isn't found through its base class.
Ref<GameComponent> GameComponentManager::GetComponent(const engine::Type& type) {
    for (const Ref<GameComponent>& component : components)
        if (component && &component->get_type() == &type) return component;
    return nullptr;
}

Ref<GameComponent> GameComponentManager::GetComponent(std::string_view typeName) {
    for (const Ref<GameComponent>& component : components) {
        if (!component) continue;
        std::string_view name = component->get_type().name;
        // For "GameRuntime.BaseComponent" the dot is at index 11, so the short name starts at 12.
        // Without a dot, rfind returns npos, and npos + 1 is 0, which leaves the whole name.
        if (name == typeName || name.substr(name.rfind('.') + 1) == typeName) return component;
    }
    return nullptr;
}

void GameComponentManager::Shutdown(ShutdownType type) {
    // Indexed by the value of ShutdownType, so the order must match the enum.
    static constexpr const char* kNames[] = {"kNone", "kRestart", "kQuit"};
    Log::Info("Shutdown Game ({0})...", std::string(kNames[static_cast<int>(type)]));
    // Has to happen before the registry is cleared, because the component is found through it.
    if (Ref<BaseComponent> base = GetComponent<BaseComponent>()) base->Shutdown();
    components.clear();
    GameModuleManager::Shutdown();
    SDKManager::RemoveCallbacksAndProducts();
    if (type == ShutdownType::kQuit) engine::Application::Quit();
    if (type == ShutdownType::kRestart) Scene::Load(Scene::GetSceneName(kLaunchSceneID));
}

}  // namespace brawl::GameRuntime
