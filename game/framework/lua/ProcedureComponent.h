#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/LuaBootInterfaces.h"
#include "game/framework/resources/ContentUpdate.h"

namespace brawl::GameRuntime {

/// Contains the steps of the game's start. Scripts call them in the right order. The steps report their results to the
/// Lua tables "ProcedureManager", "CheckVersionProcedure" and "ResourceUpdater".
class SCRIPT ProcedureComponent : public GameComponent {
public:
    void Update() override;

    /// Enables or disables the update of the Lua table "ProcedureManager" in every frame.
    SCRIPT void SetUpdateLuaProcedure(bool to);

    SCRIPT void InitResources();
    /// Loads the bundle with the scripts of the game. The patch is a separate bundle, which is loaded earlier.
    SCRIPT void LoadLuaBundle();
    /// Returns the content of a file in the program's folder, or an empty text if the file can't be read.
    SCRIPT std::string ReadTextFromStreamingAssetsPath(const std::string& path);
    /// Grants the permission immediately, because this platform doesn't ask the player for permissions.
    SCRIPT void GrantPermission(int permission);
    void OnPermissionGrantCallBack(int result);

    // --- Updates and repairs

    /// Downloads the signed list of the newest content. A length or hash of 0 isn't checked.
    SCRIPT void UpdateVersionList(int length, int hash_code, int zip_length, int zip_hash_code);
    /// Checks which bundles are missing or damaged. If there are none, a downloaded update is installed.
    SCRIPT void CheckResources();
    /// Downloads the missing and damaged bundles, and then installs the update.
    SCRIPT void UpdateResources();
    /// Counts the missing and damaged bundles of the running version.
    SCRIPT void CheckResourceFix();
    /// Returns whether all downloaded bundles are undamaged.
    SCRIPT bool ConfirmResourceOK();

private:
    bool need_update_lua_procedure_ = false;
    // The Lua tables are cached when they are first needed.
    ILuaProcedureManager lua_procedure_manager_;
    std::shared_ptr<UpdateVersionListCallbacks> update_version_list_cbs_;
    ILuaCheckVersionProcedure lua_check_version_procedure_;
    ILuaResourceUpdater lua_resource_updater_;
};

}  // namespace brawl::GameRuntime
