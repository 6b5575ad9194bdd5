/*
 * Waits for the first frame with an active scene, then runs the file once unless a LuaComponent
 * exists.
 */
#include "game/framework/lua/ScriptRunner.h"

#include "engine/scene/Application.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/LuaComponent.h"

namespace brawl {

void ScriptRunner::Update() {
    if (ownEnvironment) ownEnvironment->ContinueRoutines();
    if (hasStarted || Scene::get_activeScene().empty()) return;
    hasStarted = true;
    if (Scene::FindFirst<GameRuntime::LuaComponent>()) return;
    if (!LuaBehaviour::GetLuaEnv()) {
        // Stored in the member first, because the shared pointer passed on below doesn't own the
        // environment.
        ownEnvironment = std::make_unique<engine::Lua>();
        LuaBehaviour::SetLuaEnv(ownEnvironment.get());
    }
    LuaBehaviour::GetLuaEnv()->RunFile(engine::Application::get_options().run);
}

}  // namespace brawl
