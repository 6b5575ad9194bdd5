/*
 * Gives Lua scripts a flat set of static functions for home-made maps, files, web requests, device
 * data, reports and weapons. A script needs no object of this class, and the class declares no
 * data of its own. Functions that take a callback return void, so their outcome can reach the
 * script only through the arguments of that callback. The other functions answer with their return
 * value, or not at all. The map that `LoadLevelBinFile` returns has the type that
 * `IsValideMapData` accepts, so a script can pass it straight on.
 */
#pragma once
#include "game/editor/HttpClient.h"
#include "game/editor/level/WorkshopLevelManager.h"

namespace brawl {

// A forward declaration is enough, because this header names `Weapon` only inside `Ref<Weapon>`
// parameters. Code that uses its members needs the full definition.
class Weapon;

/// Services for the scripts that have no other way to them. Failures of the files reach the script.
class SCRIPT CSCall {
public:
    using Sent = engine::Callback<std::string, int64_t, std::string>;  ///< error, status, answer
    using Fetched = engine::Callback<std::string, int64_t>;

    // --- Home-made maps in the match
    SCRIPT static void UnLoadLevel();
    SCRIPT static void ClearLevel();
    SCRIPT static void SetCurLevelState(bool state);  ///< seen or hidden
    SCRIPT static void ClearWeapon();
    SCRIPT static bool CheckHome(const std::string& map_name);  ///< the player has a map of that name

    // --- Map folders
    SCRIPT static std::shared_ptr<LevelEditor::CustomLevel> LoadLevelBinFile(const std::string& mapPath);
    SCRIPT static std::string LoadLevelImageData(const std::string& mapPath);
    SCRIPT static std::string GetBinFilePath(const std::string& mapPath);
    SCRIPT static std::string GetPngFilePath(const std::string& mapPath);
    // Scripts refer to this function by its name as spelled here, so a renaming has to include
    // them; the C++ compiler can't find those uses.
    SCRIPT static bool IsValideMapData(std::shared_ptr<LevelEditor::CustomLevel> map_data, const std::string& info);
    SCRIPT static bool IsDirectoryExists(const std::string& path);
    SCRIPT static void CreateDirectory(const std::string& path);
    // Unlike `DeleteFile`, this has neither a token nor a callback, and it returns void, so the
    // caller gets no status from it.
    SCRIPT static void DeleteOnlineMap(const std::string& path);

    // --- Between players
    SCRIPT static void PostMapFile(const std::string& url, const std::string& token, const std::string& localPath,
                                   Sent callback);
    // Identifies the map by its name, whereas `PostMapFile` takes a path. The token is the third
    // argument here but the second one there. Since all of them are strings, the compiler doesn't
    // notice when they are swapped.
    SCRIPT static void SetHome(const std::string& https_url, const std::string& map_name, const std::string& token,
                               Sent callback);
    // Takes the complete `localPath`, while `DownLoadFile` takes the name of a map and a folder.
    // The two names also differ in the capital L, which matters in Lua.
    SCRIPT static void DownloadMapFile(const std::string& url, const std::string& localPath, Fetched callback);
    /// Into a folder below one of the player's own.
    SCRIPT static void DownLoadFile(const std::string& url, const std::string& mapName, const std::string& folder,
                                    Fetched callback);
    SCRIPT static void DeleteFile(const std::string& url, const std::string& token, Fetched callback);
    // The callback gets only the handler, without the separate error and status of `Fetched`, so
    // the result has to be read from that object.
    SCRIPT static void WebRequest(const std::string& url, Callback<std::shared_ptr<DownloadHandler>> callback);
    SCRIPT static void DownLoadNotice(const std::string& url, Callback<std::string> callback);

    // --- Pictures and texts
    SCRIPT static Ref<engine::Sprite> GetSprite(const std::string& data);
    // For example, two narrow and two wide characters give 2 + 2 * 2 = 6, so the result is neither
    // the number of characters nor that of bytes.
    SCRIPT static int GetCharLength(const std::string& text);  ///< wide characters count twice

    // --- The device
    SCRIPT static std::string GetUdid();
    SCRIPT static std::string GetSdkVersion();
    SCRIPT static std::string GetAppChannel();
    SCRIPT static std::string GetMacAddress();
    SCRIPT static std::string GetNetworkState();
    SCRIPT static std::string GetIdfa();
    SCRIPT static std::string GetIMEI();
    SCRIPT static std::string GetISP();
    SCRIPT static bool IsRoot();
    SCRIPT static std::string getAppVersion();
    SCRIPT static std::string GetCountryZipCode();
    SCRIPT static std::string GetSdkInfo();
    SCRIPT static std::string GetBundleId();
    SCRIPT static std::string getNativeLanguage();

    // --- Publisher and crash reports
    SCRIPT static void QuerySkuDetails(const std::string& item_type, const std::string& skus);
    SCRIPT static void SendReportLog(const std::string& json);
    SCRIPT static void SendReport(const std::string& json);
    SCRIPT static void OpenPermissionActive();
    // Has no callback and no result, so a script can't learn from this call how the player
    // responded.
    SCRIPT static void ShowSecTips(const std::string& title, const std::string& content, const std::string& confirm,
                                   const std::string& cancle);
    SCRIPT static void GrantReadExternalStoragePermission();
    SCRIPT static void FaultwrenSetUserInfo(const std::string& serverName, const std::string& userId,
                                            const std::string& userName);
    SCRIPT static void FaultwrenSetVersion(const std::string& engineVersion, const std::string& resVersion);
    SCRIPT static void FaultwrenPostScriptDump(const std::string& title, const std::string& content);
    SCRIPT static void FaultwrenPostV3d(const std::string& title, const std::string& content);
    SCRIPT static void FaultwrenPostMessage(const std::string& title, const std::string& msg);

    // --- Weapons and pools
    SCRIPT static void SetTorsoRecoilScale(Ref<Weapon> weapon, float scale);
    SCRIPT static void SetGradualRotationSpeedScale(Ref<Weapon> weapon, float scale);
    SCRIPT static void ReleaseAllUnused();
};

}  // namespace brawl
