#pragma once
#include <memory>

#include "engine/types/Type.h"

namespace brawl {

/// A part of the framework that is updated in every frame, for example the event manager or the download manager.
class GameModule {
public:
    virtual ~GameModule();
    virtual void Update(float scaledSeconds, float unscaledSeconds);
};

/// Creates each module when it is first requested, and keeps it until the framework shuts down.
class GameModuleManager {
public:
    /// Returns the module that implements an interface. For example, `GetModule<IEventManager>()` returns the
    /// EventManager.
    template <class Interface>
    static Interface& GetModule() {
        return dynamic_cast<Interface&>(GetModule(engine::TypeOf<Interface>()));
    }
    static GameModule& GetModule(const engine::Type& interface);
    /// Updates all modules in the order of their creation.
    static void Update(float scaledSeconds, float unscaledSeconds);
    static void Shutdown();
};

}  // namespace brawl
