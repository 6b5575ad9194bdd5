/*
 * Forwards events of booting, updating, downloading and loading from C++ to global Lua tables. A
 * static `Get` fetches the table by its global name through `LuaBehaviour`, and the other methods
 * hand their arguments, unchanged and in the same order, to the Lua function named in `Call`. The
 * wrappers hold no state of their own and interpret nothing, so decisions are left to the scripts.
 * The strings are the contract with Lua: the C++ compiler can't notice if a name, or the number or
 * order of arguments, no longer fits the script.
 */
#include "game/framework/lua/LuaBootInterfaces.h"

#include "game/framework/lua/LuaBehaviour.h"

namespace brawl {

// Looks the global up anew on each call, so a table that a script has assigned in the meantime is
// found. The Lua environment must exist by then.
ILuaProcedureManager ILuaProcedureManager::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaProcedureManager>("ProcedureManager");
}
// Both durations are floats and reach Lua by position only. Swapping them would still compile, and
// the script would silently use the wrong clock.
void ILuaProcedureManager::Update(float elapse_second, float real_elapse_second) const {
    Call("Update", elapse_second, real_elapse_second);
}
void ILuaProcedureManager::OnLuaBundleLoaded() const { Call("OnLuaBundleLoaded"); }
void ILuaProcedureManager::OnInitResources() const { Call("OnInitResources"); }
// `ret` is passed on as a plain number. Its meaning is agreed between the caller and the script,
// so a change of its values needs a change on both sides.
void ILuaProcedureManager::OnPermissionGrantCallBack(int ret) const { Call("OnPermissionGrantCallBack", ret); }

ILuaCheckVersionProcedure ILuaCheckVersionProcedure::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaCheckVersionProcedure>("CheckVersionProcedure");
}
// The local path comes before the address. Both are strings, so a swapped pair would raise no
// error here.
void ILuaCheckVersionProcedure::UpdateVersionListSuccessCallback(const std::string& download_path,
                                                                 const std::string& download_uri) const {
    Call("UpdateVersionListSuccessCallback", download_path, download_uri);
}
// There is no path in this case, and the address moves to the first place. A Lua handler therefore
// can't share its parameter list with the success callback.
void ILuaCheckVersionProcedure::UpdateVersionListFailureCallback(const std::string& download_uri,
                                                                 const std::string& error_message) const {
    Call("UpdateVersionListFailureCallback", download_uri, error_message);
}
// The three counts and flags come first, then the two totals. For example, (true, 2, 5, 9000,
// 4000) means that 2 entries were removed and 5 need an update, with 9000 bytes in full and 4000
// zipped. The totals are 64-bit because a sum over many bundles can exceed 2147483647, the limit
// of a 32-bit int.
void ILuaCheckVersionProcedure::CheckResourcesCompleteCallback(bool need_update_resources, int removed_count,
                                                               int update_count, int64_t update_total_length,
                                                               int64_t update_total_zip_length) const {
    Call("CheckResourcesCompleteCallback", need_update_resources, removed_count, update_count, update_total_length,
         update_total_zip_length);
}
void ILuaCheckVersionProcedure::CheckResourcesFixCallback(int need_fix_count, int64_t need_fix_total_zip_length) const {
    Call("CheckResourcesFixCallback", need_fix_count, need_fix_total_zip_length);
}

ILuaResourceUpdater ILuaResourceUpdater::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaResourceUpdater>("ResourceUpdater");
}
// The lengths are ints here, unlike the 64-bit totals of the version check, because they belong to
// a single bundle. One bundle must therefore stay below 2 GB.
void ILuaResourceUpdater::ResourceUpdateStart(const std::string& name, const std::string& download_path,
                                              const std::string& download_uri, int current_length, int zip_length,
                                              int retry_count) const {
    Call("ResourceUpdateStart", name, download_path, download_uri, current_length, zip_length, retry_count);
}
// Takes the arguments of `ResourceUpdateStart` except the retry count, so a script that shows it
// must remember it from the start.
void ILuaResourceUpdater::ResourceUpdateChanged(const std::string& name, const std::string& download_path,
                                                const std::string& download_uri, int current_length,
                                                int zip_length) const {
    Call("ResourceUpdateChanged", name, download_path, download_uri, current_length, zip_length);
}
// The fourth argument is the `length` here, in the place where the two methods above pass
// `current_length`.
void ILuaResourceUpdater::ResourceUpdateSuccess(const std::string& name, const std::string& download_path,
                                                const std::string& download_uri, int length, int zip_length) const {
    Call("ResourceUpdateSuccess", name, download_path, download_uri, length, zip_length);
}
// Passes the retry count along with its total, so a script can compare the two without counting
// the attempts itself. The download path is left out, which moves the address to the second place.
void ILuaResourceUpdater::ResourceUpdateFailure(const std::string& name, const std::string& download_uri,
                                                int retry_count, int total_retry_count,
                                                const std::string& error_message) const {
    Call("ResourceUpdateFailure", name, download_uri, retry_count, total_retry_count, error_message);
}
// Names no bundle, because it concerns the update as a whole. A script that wants a summary must
// have collected it from the earlier calls.
void ILuaResourceUpdater::UpdateResourcesCompleteCallback() const { Call("UpdateResourcesCompleteCallback"); }

ILuaDownloadManager ILuaDownloadManager::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaDownloadManager>("DownloadManager");
}
// The id comes first in all four download methods, so a script can match the messages of one
// download without comparing addresses.
void ILuaDownloadManager::OnDownloadStart(int download_id, const std::string& download_url,
                                          const std::string& download_path, int downloaded_file_size) const {
    Call("OnDownloadStart", download_id, download_url, download_path, downloaded_file_size);
}
void ILuaDownloadManager::OnDownloadUpdate(int download_id, const std::string& download_url,
                                           const std::string& download_path, int downloaded_file_size) const {
    Call("OnDownloadUpdate", download_id, download_url, download_path, downloaded_file_size);
}
void ILuaDownloadManager::OnDownloadSuccess(int download_id, const std::string& download_url,
                                            const std::string& download_path, int downloaded_file_size) const {
    Call("OnDownloadSuccess", download_id, download_url, download_path, downloaded_file_size);
}
// The fourth argument is an error text, where the other three methods pass a size. A Lua handler
// shared by all four must not calculate with it.
void ILuaDownloadManager::OnDownloadFailure(int download_id, const std::string& download_url,
                                            const std::string& download_path, const std::string& error_message) const {
    Call("OnDownloadFailure", download_id, download_url, download_path, error_message);
}

// The name of the global differs from the class name. Renaming the class is harmless to the
// lookup, but the string must follow the scripts.
ILuaLoadAssetCallbacks ILuaLoadAssetCallbacks::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaLoadAssetCallbacks>("ResLoadMgr");
}
// The asset is passed as the base type `Object`, so one Lua function serves assets of different
// types.
void ILuaLoadAssetCallbacks::OnLoadAssetSuccess(int load_id, const std::string& asset_name, Ref<Object> asset,
                                                float duration) const {
    Call("OnLoadAssetSuccess", load_id, asset_name, asset, duration);
}
// The status crosses over as a number, so reordering the values of the enumeration behind it would
// change what the scripts see.
void ILuaLoadAssetCallbacks::OnLoadAssetFailure(int load_id, const std::string& asset_name, int status,
                                                const std::string& error_message) const {
    Call("OnLoadAssetFailure", load_id, asset_name, status, error_message);
}
void ILuaLoadAssetCallbacks::OnLoadAssetUpdate(int load_id, const std::string& asset_name, float progress) const {
    Call("OnLoadAssetUpdate", load_id, asset_name, progress);
}
// Reports progress in whole assets, for example 2 of 5, whereas `OnLoadAssetUpdate` passes a
// float.
void ILuaLoadAssetCallbacks::OnLoadAssetDependencyAsset(int load_id, const std::string& asset_name,
                                                        const std::string& dependency_asset_name, int loaded_count,
                                                        int total_count) const {
    Call("OnLoadAssetDependencyAsset", load_id, asset_name, dependency_asset_name, loaded_count, total_count);
}

ILuaLoadSceneCallbacks ILuaLoadSceneCallbacks::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaLoadSceneCallbacks>("SceneLoadManager");
}
// There is no request id as there is for assets. The scene's asset name is the only key, so two
// requests for the same scene can't be told apart by the arguments.
void ILuaLoadSceneCallbacks::OnLoadSceneSuccess(const std::string& scene_asset_name, float duration) const {
    Call("OnLoadSceneSuccess", scene_asset_name, duration);
}
void ILuaLoadSceneCallbacks::OnLoadSceneFailure(const std::string& scene_asset_name, int status,
                                                const std::string& error_message) const {
    Call("OnLoadSceneFailure", scene_asset_name, status, error_message);
}
void ILuaLoadSceneCallbacks::OnLoadSceneUpdate(const std::string& scene_asset_name, float progress) const {
    Call("OnLoadSceneUpdate", scene_asset_name, progress);
}
void ILuaLoadSceneCallbacks::OnLoadSceneDependencyAsset(const std::string& scene_asset_name,
                                                        const std::string& dependency_asset_name, int loaded_count,
                                                        int total_count) const {
    Call("OnLoadSceneDependencyAsset", scene_asset_name, dependency_asset_name, loaded_count, total_count);
}

// Fetches the same global as `ILuaLoadSceneCallbacks`. One Lua table must therefore provide both
// groups of functions, and a script that replaces it must supply them all.
ILuaUnLoadSceneCallbacks ILuaUnLoadSceneCallbacks::Get() {
    return LuaBehaviour::GetLuaEnv()->GetGlobalTable<ILuaUnLoadSceneCallbacks>("SceneLoadManager");
}
void ILuaUnLoadSceneCallbacks::OnUnLoadSceneSuccess(const std::string& scene_asset_name) const {
    Call("OnUnLoadSceneSuccess", scene_asset_name);
}
// Carries neither a status nor a message, unlike a failed load, so the script learns only which
// scene is affected.
void ILuaUnLoadSceneCallbacks::OnUnLoadSceneFailure(const std::string& scene_asset_name) const {
    Call("OnUnLoadSceneFailure", scene_asset_name);
}

}  // namespace brawl
