#pragma once
#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Attaches a script to a scene object.
class SCRIPT LuaBehaviour : public Component {
public:
    /// The environment that all scripts run in: the framework's, or the one set for a scene without a framework.
    SCRIPT static Ref<engine::Lua> GetLuaEnv();
    SCRIPT static void SetLuaEnv(Ref<engine::Lua> to);
};

}  // namespace brawl
