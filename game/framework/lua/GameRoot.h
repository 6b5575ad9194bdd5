#pragma once
#include <memory>
#include <optional>

#include "engine/script/Lua.h"
#include "game/Engine.h"

namespace brawl {

/// Runs scripts in scenes without the framework. The first script is "game_main". Scripts are loaded from the bundle
/// "luabundle.bundle". The module "a/b" is the file "common_a_b.lua.bytes" in this bundle. The file name can also begin
/// with "cly" or "cly_svo" instead of "common".
class GameRoot : public Component {
public:
    static constexpr int kOrder = -100;  // runs before other components, because their scripts need the Lua environment

    static Ref<GameRoot> Instance;  ///< the first GameRoot; any others run no scripts

    /// Returns the source code of a module, or nothing if the module doesn't exist.
    std::optional<std::string> LoadLuaFile(const std::string& module);
    /// Called when a script requires a module. Returns the same as `LoadLuaFile`.
    std::optional<std::string> StreamingAssetsPathLoader(const std::string& module);

    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    static std::optional<std::string> ReadFileFromAB(const std::string& file);

    std::unique_ptr<engine::Lua> environment;
};

}  // namespace brawl
