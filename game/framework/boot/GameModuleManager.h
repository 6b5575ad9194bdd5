#pragma once
#include <memory>

#include "engine/types/Type.h"

namespace brawl {

/// A part of the framework that works every frame: events, pools, resources, downloads, ticks.
class GameModule {
public:
    virtual ~GameModule();
    virtual void Update(float scaled, float unscaled);
};

/// Makes each module at its first request and keeps it until the framework shuts down.
class GameModuleManager {
public:
    /// Asked for by interface: `GetModule<IEventManager>()` is the one EventManager.
    template <class Interface>
    static Interface& GetModule() {
        return dynamic_cast<Interface&>(GetModule(engine::TypeOf<Interface>()));
    }
    static GameModule& GetModule(const engine::Type& interface);
    /// All modules, in the order in which they were made.
    static void Update(float scaled, float unscaled);
    static void Shutdown();
};

}  // namespace brawl
