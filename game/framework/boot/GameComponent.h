#pragma once
#include <string_view>
#include <vector>

#include "game/Engine.h"
#include "game/hotpatch/binding/Session.h"

namespace brawl {

namespace engine {
struct Type;
}

namespace GameRuntime {

/// Base of the framework's components. Each one enters itself into the registry when it is created; there is one of
/// each.
class GameComponent : public Component {
public:
    void Created() override;
};

enum class ShutdownType { kNone, kRestart, kQuit };

/// The framework's components, at most one of each exact class.
class GameComponentManager {
public:
    static constexpr int kLaunchSceneID = 0;

    static void RegisterComponent(Ref<GameComponent> component);
    template <class T>
    static Ref<T> GetComponent() {
        if (HotPatch::Session patch{"GameRuntime.GameComponentManager", "__Hotfix_GetComponent_0"})
            return patch.Run<Ref<T>>();
        return dynamic_cast<T*>(GetComponent(engine::Type::Of(typeid(T))).get());
    }
    static Ref<GameComponent> GetComponent(const engine::Type& type);
    /// By full or short name, "GameRuntime.BaseComponent" or "BaseComponent".
    static Ref<GameComponent> GetComponent(std::string_view typeName);
    /// Ends the framework. The modules end too, so that a restart begins afresh.
    static void Shutdown(ShutdownType type);
};

}  // namespace GameRuntime
}  // namespace brawl
