#pragma once
#include <memory>
#include <optional>

#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Another way to begin: one object that runs the script "game_main" in an environment of its own, without the
/// framework. Scripts come from the bundle "luabundle.bundle"; there, the module "a/b" is the file
/// "common_a_b.lua.bytes", or one that begins with "cly" or "cly_svo".
class GameRoot : public Component {
public:
    static constexpr int Order = -100;  // the other objects' scripts need the environment

    static Ref<GameRoot> Instance;  ///< the first one; later ones rest

    /// The text of a module; nothing when there is none.
    std::optional<std::string> LoadLuaFile(const std::string& module);

    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    static std::optional<std::string> ReadFileFromAB(const std::string& file);

    std::unique_ptr<engine::Lua> environment;
};

}  // namespace brawl
