#pragma once
#include <string_view>
#include <vector>

#include "game/Engine.h"
#include "game/framework/util/TemplateReplacement.h"

namespace brawl {

namespace engine {
struct Type;
}

namespace GameRuntime {

/// Base class for the components of the framework. They register themselves when they are created. There can be only
/// one component of each class.
class GameComponent : public Component {
public:
    void Created() override;
};

enum class ShutdownType { kNone, kRestart, kQuit };

/// Registry of the framework's components. It contains at most one component of each class.
class GameComponentManager {
public:
    static constexpr int kLaunchSceneID = 0;

    static void RegisterComponent(Ref<GameComponent> component);
    template <class T>
    static Ref<T> GetComponent() {
        if (HotPatch::TemplateReplacement patch{"GameRuntime.GameComponentManager", "__Hotfix_GetComponent_0"})
            return patch.Run<Ref<T>>();
        return dynamic_cast<T*>(GetComponent(engine::Type::Of(typeid(T))).get());
    }
    static Ref<GameComponent> GetComponent(const engine::Type& type);
    /// Finds a component by the name of its class. This can be the full name, "GameRuntime.BaseComponent", or only
    /// "BaseComponent".
    static Ref<GameComponent> GetComponent(std::string_view typeName);
    /// Shuts down the framework and all its modules, so that a restart begins in a clean state.
    static void Shutdown(ShutdownType type);
};

}  // namespace GameRuntime
}  // namespace brawl
