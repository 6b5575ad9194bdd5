#include "game/framework/boot/GameModuleManager.h"

#include <fmt/format.h>

#include <vector>

#include "engine/scene/Copier.h"
#include "game/framework/boot/GameException.h"

namespace brawl {
namespace {

struct RunningModule {
    const engine::Type* interface;
    std::shared_ptr<void> owner;
    GameModule* module;
};
// The two lists are never destroyed. When the program ends, objects that the modules use may be destroyed before the
// modules.
std::vector<RunningModule>& modules = *new std::vector<RunningModule>;
// Modules of a framework that was shut down. Code may still use them until the end of the current frame.
std::vector<RunningModule>& previousModules = *new std::vector<RunningModule>;

}  // namespace

GameModule::~GameModule() = default;
void GameModule::Update(float, float) {}

GameModule& GameModuleManager::GetModule(const engine::Type& interface) {
    for (const RunningModule& running : modules)
        if (running.interface == &interface) return *running.module;

    std::string name(interface.name);
    size_t start = name.rfind('.') + 1;
    if (name[start] != 'I' || interface.construct)
        throw GameException(fmt::format("You must get module by interface, but '{}' is not.", name));
    name.erase(start, 1);
    const engine::Type* type = engine::Type::Find(name);
    if (!type || !type->IsA(engine::TypeOf<GameModule>()))
        throw GameException(fmt::format("Can not find Game module type '{}'.", name));
    std::shared_ptr<void> object = engine::Copier::CreateValue(*type);
    auto* module = static_cast<GameModule*>(type->CastToBase(object.get(), engine::TypeOf<GameModule>()));
    modules.push_back({&interface, object, module});
    return *module;
}

void GameModuleManager::Update(float scaledSeconds, float unscaledSeconds) {
    if (!modules.empty()) previousModules.clear();
    for (size_t i = 0; i < modules.size(); ++i) modules[i].module->Update(scaledSeconds, unscaledSeconds);
}

void GameModuleManager::Shutdown() { previousModules = std::exchange(modules, {}); }

}  // namespace brawl
