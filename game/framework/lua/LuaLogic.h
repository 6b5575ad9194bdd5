#pragma once
#include <map>
#include <string>

#include "engine/script/LuaValue.h"
#include "game/Engine.h"

namespace brawl {

/// Lets a script say what a scene object does. The module `lua_path` puts a table of functions into the global table
/// "lua_logic_scripts" under its own name, with one function for each moment it cares for: Created, Enabled, Start,
/// FixedStep, Update, LateUpdate, BeforeDrawn. They get no arguments; "transform__" in the table is the object whose
/// moment it is, as many objects may share one script. Rests in scenes without a framework.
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
    void Call(const char* moment);

    engine::LuaTable module;
    std::map<std::string, engine::LuaFunction> lua_functions;
};

}  // namespace brawl
