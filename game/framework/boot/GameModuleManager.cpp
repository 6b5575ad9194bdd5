#include "game/framework/boot/GameModuleManager.h"

#include <fmt/format.h>

#include <vector>

#include "engine/scene/Copier.h"
#include "game/framework/boot/GameException.h"

namespace brawl {
namespace {

struct Running {
    const engine::Type* interface;
    std::shared_ptr<void> owner;
    GameModule* module;
};
// The two lists are never destroyed. When the program ends, objects that the modules use may be destroyed before the
// modules.
std::vector<Running>& modules = *new std::vector<Running>;
// Modules of a framework that was shut down. Code may still use them until the end of the current frame.
std::vector<Running>& ended = *new std::vector<Running>;

}  // namespace

GameModule::~GameModule() = default;
void GameModule::Update(float, float) {}

GameModule& GameModuleManager::GetModule(const engine::Type& interface) {
    for (const Running& running : modules)
        if (running.interface == &interface) return *running.module;

    std::string name(interface.name);
    size_t start = name.rfind('.') + 1;
    if (name[start] != 'I' || interface.construct)
        throw GameException(fmt::format("You must get module by interface, but '{}' is not.", name));
    name.erase(start, 1);
    const engine::Type* type = engine::Type::Find(name);
    if (!type || !type->IsA(engine::TypeOf<GameModule>()))
        throw GameException(fmt::format("Can not find Game module type '{}'.", name));
    std::shared_ptr<void> made = engine::Copier::CreateValue(*type);
    auto* module = static_cast<GameModule*>(type->CastToBase(made.get(), engine::TypeOf<GameModule>()));
    modules.push_back({&interface, made, module});
    return *module;
}

void GameModuleManager::Update(float scaled, float unscaled) {
    if (!modules.empty()) ended.clear();
    for (size_t i = 0; i < modules.size(); ++i) modules[i].module->Update(scaled, unscaled);
}

void GameModuleManager::Shutdown() { ended = std::exchange(modules, {}); }

}  // namespace brawl
