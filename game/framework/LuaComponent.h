/*
 * Declares the component that owns the Lua environment and hands it out to other code.
 */
#pragma once
#include <memory>

#include "engine/script/Lua.h"
#include "game/framework/GameComponent.h"

namespace brawl::GameRuntime {

/// Owner of the one script environment.
class SCRIPT LuaComponent : public GameComponent {
public:
    void Created() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

    SCRIPT Ref<engine::Lua> GetLuaEnv();

private:
    // Set from Created until Destroyed. Outside that time GetLuaEnv has nothing to return.
    std::unique_ptr<engine::Lua> lua;
};

}  // namespace brawl::GameRuntime
