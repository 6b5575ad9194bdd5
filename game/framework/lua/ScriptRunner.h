#pragma once
#include <memory>

#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Runs the Lua file that the command line names, in scenes without a framework. Where there is one, it does so itself
/// as soon as its own scripts are ready.
class ScriptRunner : public Component {
public:
    void Update() override;

private:
    bool begun = false;
    std::unique_ptr<engine::Lua> own;
};

}  // namespace brawl
