#pragma once
#include "game/framework/boot/GameComponent.h"
#include "game/framework/lua/LuaBootInterfaces.h"
#include "game/framework/resources/ContentUpdate.h"

namespace brawl::GameRuntime {

/// The steps of the game's start, for the scripts to put in order. Each one reports its end to the scripts' tables
/// "ProcedureManager", "CheckVersionProcedure" and "ResourceUpdater".
class SCRIPT ProcedureComponent : public GameComponent {
public:
    void Update() override;

    /// While on, "ProcedureManager" is updated every frame, as soon as it exists.
    SCRIPT void SetUpdateLuaProcedure(bool to);

    SCRIPT void InitResources();
    /// The scripts of the game itself, beyond the patch.
    SCRIPT void LoadLuaBundle();
    /// A file that came with the program; empty when it can't be read.
    SCRIPT std::string ReadTextFromStreamingAssetsPath(const std::string& path);
    /// There is nobody to ask: every permission is granted at once.
    SCRIPT void GrantPermission(int permission);
    void OnPermissionGrantCallBack(int result);

    // Updates and repairs. Lengths and hashes of 0 aren't checked: the list is signed.
    SCRIPT void UpdateVersionList(int length, int hash_code, int zip_length, int zip_hash_code);
    SCRIPT void CheckResources();
    SCRIPT void UpdateResources();
    SCRIPT void CheckResourceFix();
    SCRIPT bool ConfirmResourceOK();

private:
    bool need_update_lua_procedure_ = false;
    // Kept once they were found
    ILuaProcedureManager lua_procedure_manager_;
    std::shared_ptr<UpdateVersionListCallbacks> update_version_list_cbs_;
    ILuaCheckVersionProcedure lua_check_version_procedure_;
    ILuaResourceUpdater lua_resource_updater_;
};

}  // namespace brawl::GameRuntime
