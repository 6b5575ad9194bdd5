/*
 * Runs the game's scripts in one Lua environment, which is created with the component, ticked in
 * each frame and released at the end.
 */
#include "game/framework/LuaComponent.h"

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/Application.h"

namespace brawl::GameRuntime {

void LuaComponent::Created() {
    GameComponent::Created();
    lua = std::make_unique<engine::Lua>();
    lua->AddLoader([](const std::string& module) -> std::optional<std::string> {
        std::string name = "scripts/" + module + ".lua.bytes";
        // Starts after the 8 characters of "scripts/", so that slash stays. The module "ui/shop"
        // becomes "scripts/ui_shop.lua.bytes".
        std::replace(name.begin() + 8, name.end(), '/', '_');
        if (!engine::Assets::Has(name)) return std::nullopt;
        return engine::Assets::Load<engine::TextAsset>(name)->get_text();
    });
}

void LuaComponent::Start() {
    lua->Run("require 'main'", "start");
    const std::string& file = engine::Application::get_options().run;
    // Runs after 'main', so the file can use what 'main' has set up.
    if (!file.empty()) lua->RunFile(file);
}

void LuaComponent::Update() { lua->Tick(); }
void LuaComponent::Destroyed() { lua.reset(); }
Ref<engine::Lua> LuaComponent::GetLuaEnv() { return lua.get(); }

}  // namespace brawl::GameRuntime
