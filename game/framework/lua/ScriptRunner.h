#pragma once
#include <memory>

#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Runs the Lua file of the command line option --run, in scenes without the framework. In other scenes, the framework
/// runs this file as soon as its own scripts are ready.
class ScriptRunner : public Component {
public:
    void Update() override;

private:
    bool hasStarted = false;
    std::unique_ptr<engine::Lua> ownEnvironment;
};

}  // namespace brawl
