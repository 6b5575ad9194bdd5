#include "game/framework/lua/ScriptRunner.h"

#include "engine/scene/Application.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/LuaComponent.h"

namespace brawl {

void ScriptRunner::Update() {
    if (own) own->Tick();
    if (begun || Scene::get_activeScene().empty()) return;
    begun = true;
    if (Scene::FindFirst<GameRuntime::LuaComponent>()) return;
    if (!LuaBehaviour::GetLuaEnv()) {
        own = std::make_unique<engine::Lua>();
        LuaBehaviour::SetLuaEnv(own.get());
    }
    LuaBehaviour::GetLuaEnv()->RunFile(engine::Application::get_options().run);
}

}  // namespace brawl
