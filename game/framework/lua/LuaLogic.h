#pragma once
#include <map>
#include <string>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

/// Runs a Lua script for a scene object, in scenes with the framework. The module `lua_path` must store a table under
/// its own name in the global table "lua_logic_scripts". This table can contain these functions, which are called like
/// those of a component: Created, Enabled, Start, FixedStep, Update, LateUpdate, BeforeDrawn. Several objects can share
/// a script. Therefore, "transform__" in the table is set to the current object before each call.
class LuaLogic : public Component {
public:
    std::string lua_path;

    void Created() override;
    void Enabled() override;
    void Start() override;
    void FixedStep() override;
    void Update() override;
    void LateUpdate() override;
    void BeforeDrawn() override;

private:
    void Call(const char* callback);

    engine::LuaTable module;
    std::map<std::string, engine::LuaFunction> lua_functions;
};

}  // namespace brawl
