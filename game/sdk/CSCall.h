#pragma once
#include "game/editor/files/HttpClient.h"
#include "game/editor/level/WorkshopLevelManager.h"

namespace brawl {

namespace engine {
class Image;
class Rectangle;
class Template;
class Text;
class Texture;
}  // namespace engine

class Weapon;

/// Services for the scripts that have no other way to them. Failures of the files reach the script.
class SCRIPT CSCall {
public:
    enum class SCRIPT EventType { kPointDown, kPointUp, kPointClick, kPressStart, kPressEnd, kOnLongPress };
    using Sent = engine::Callback<std::string, int64_t, std::string>;  ///< error, status, answer
    using Fetched = engine::Callback<std::string, int64_t>;

    // --- Home-made maps in the match
    /// One of the player's own, as home: in the middle, where everybody is already.
    SCRIPT static void LoadLevel(const std::string& level_name);
    /// Puts the built-in maps among the player's, once in a run, and may bring the one called "home".
    SCRIPT static void SetDefaultHome(bool is_load_home = true);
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
    SCRIPT static bool IsValideMapData(std::shared_ptr<LevelEditor::CustomLevel> map_data, const std::string& info);
    SCRIPT static bool IsDirectoryExists(const std::string& path);
    SCRIPT static void CreateDirectory(const std::string& path);
    SCRIPT static void DeleteOnlineMap(const std::string& path);
    SCRIPT static int64_t LastWriteTime(const std::string& filePath);  ///< seconds since 1970
    /// A file that came with the game, by its path below the program's folder: "/content/readme.txt".
    SCRIPT static std::string GetImageData(const std::string& path);

    // --- Between players
    SCRIPT static void PostMapFile(const std::string& url, const std::string& token, const std::string& localPath,
                                   Sent callback);
    SCRIPT static void SetHome(const std::string& https_url, const std::string& map_name, const std::string& token,
                               Sent callback);
    SCRIPT static void DownloadMapFile(const std::string& url, const std::string& localPath, Fetched callback);
    /// Into a folder below one of the player's own.
    SCRIPT static void DownLoadFile(const std::string& url, const std::string& mapName, const std::string& folder,
                                    Fetched callback);
    SCRIPT static void DeleteFile(const std::string& url, const std::string& token, Fetched callback);
    SCRIPT static void WebRequest(const std::string& url, Callback<std::shared_ptr<DownloadHandler>> callback = {});
    SCRIPT static void DownLoadNotice(const std::string& url, Callback<std::string> callback = {});

    // --- Pictures, PNG or JPEG. What is new belongs to the script, which destroys it.
    /// The map in the editor, as its preview shows it.
    SCRIPT static Ref<engine::Texture> CaptureScreenshot();
    SCRIPT static void LoadImage(Ref<engine::Texture> texture2D, const std::string& data);
    SCRIPT static Ref<engine::Texture> LoadImageData(const std::string& data);
    SCRIPT static Ref<engine::Sprite> GetSprite(const std::string& data);  ///< stands on its lower left corner

    // --- The interface
    SCRIPT static void AddPointEvent(Ref<SceneObject> gameObject, Callback<> function,
                                     EventType event_type = EventType::kPointDown);
    SCRIPT static int GetLengthOfText(const std::string& message, Ref<engine::Text> txt);
    SCRIPT static int GetCharLength(const std::string& text);  ///< wide characters count twice
    SCRIPT static void ForceRebuildLayoutImmediate(Ref<engine::Rectangle> rectTransform);
    /// One of the sounds for the time before the game has started.
    SCRIPT static void PlaySplashSound(const std::string& au_name);
    SCRIPT static void SetUmboIcon(Ref<engine::Image> image, const std::string& icon);
    SCRIPT static void SetUmboNation(Ref<engine::Image> image, const std::string& nation);
    SCRIPT static void SetUmboGender(Ref<engine::Image> image, const std::string& gender);

    // --- Over the fighters' heads. Slots count from 0.
    SCRIPT static void OnlinePlayerUIInit();
    SCRIPT static void OnlinePlayerUIActive(bool active);
    /// For three seconds. Nothing happens while the slot still shows another one.
    SCRIPT static void SetEmoticonNode(int id, Ref<SceneObject> gameObject);
    SCRIPT static bool isShowingEmoticon(int id);

    // --- The device
    SCRIPT static std::string GetIp();  ///< "0,0,0,0" without one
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
    SCRIPT static std::string getNativeLanguage();  ///< "German", "ChineseSimplified"
    SCRIPT static std::string GetSysVersion();      ///< without the system's family name
    SCRIPT static std::string GetOperatingSystem();
    SCRIPT static std::string GetDeviceModel();
    SCRIPT static std::string GetProcessorType();
    SCRIPT static std::string GetProcessorCount();
    SCRIPT static std::string GetProcessorFrequency();  ///< MHz
    SCRIPT static std::string GetGraphicsDeviceName();

    // --- Publisher and crash reports
    SCRIPT static void QuerySkuDetails(const std::string& item_type, const std::string& skus);
    SCRIPT static void SendReportLog(const std::string& json);
    SCRIPT static void SendReport(const std::string& json);
    SCRIPT static void OpenPermissionActive();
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

private:
    static Ref<engine::Template> s_levelHoneObject;  ///< the built-in maps, once they are there
};

}  // namespace brawl
