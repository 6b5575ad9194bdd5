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

/// Functions for scripts that deal with maps, files, pictures, the device or the publisher's SDK. If there is an error,
/// for example with a file, the script receives an exception.
class SCRIPT CSCall {
public:
    enum class SCRIPT EventType { kPointDown, kPointUp, kPointClick, kPressStart, kPressEnd, kOnLongPress };
    /// Called after an upload. Receives an error text, the HTTP status, and the answer of the server.
    using UploadCallback = engine::Callback<std::string, int64_t, std::string>;
    /// Called after a download or deletion. Receives an error text and the HTTP status.
    using TransferCallback = engine::Callback<std::string, int64_t>;

    // --- The player's own maps in the match
    /// Loads one of the player's own maps for the home scene. The map appears immediately in the middle of the view.
    SCRIPT static void LoadLevel(const std::string& mapName);
    /// Copies the built-in maps "home" and "editor" to the player's own maps, once in each run of the game. Replaces
    /// older maps with these names. Then loads the map "home" if "loadsHome" is true.
    SCRIPT static void SetDefaultHome(bool loadsHome = true);
    SCRIPT static void ClearLevel();                           ///< removes the map that is loaded at the moment
    SCRIPT static bool CheckHome(const std::string& mapName);  ///< whether the player has a map with this name

    // --- Files of maps
    SCRIPT static std::string GetBinFilePath(const std::string& mapPath);
    SCRIPT static std::string GetPngFilePath(const std::string& mapPath);
    SCRIPT static bool IsDirectoryExists(const std::string& path);
    SCRIPT static int64_t LastWriteTime(const std::string& filePath);  ///< seconds since 1970

    // --- Uploads and downloads
    /// Lets the functions below use the map server on a friend's computer. They trust the certificate that it has now,
    /// until the game ends. `callback` receives this certificate, or an empty text if no server answers there.
    SCRIPT static void TrustServersOn(const std::string& computer, Callback<std::string> callback);
    SCRIPT static void PostMapFile(const std::string& url, const std::string& token, const std::string& localPath,
                                   UploadCallback callback);
    SCRIPT static void DownloadMapFile(const std::string& url, const std::string& localPath, TransferCallback callback);
    SCRIPT static void DeleteFile(const std::string& url, const std::string& token, TransferCallback callback);

    // --- User interface
    SCRIPT static void AddPointEvent(Ref<SceneObject> object, Callback<> callback,
                                     EventType eventType = EventType::kPointDown);
    /// Returns the width of a text in the font and size of the label.
    SCRIPT static int GetLengthOfText(const std::string& text, Ref<engine::Text> label);
    /// Plays a sound from the folder for the start screen.
    SCRIPT static void PlaySplashSound(const std::string& fileName);

    // --- Emoticons above the fighters. The slot number of a player begins with 0.
    SCRIPT static void OnlinePlayerUIInit();
    SCRIPT static void OnlinePlayerUIActive(bool active);
    /// Shows an object above a fighter for three seconds. Does nothing while another object is still shown there.
    SCRIPT static void SetEmoticonNode(int slotNumber, Ref<SceneObject> object);
    SCRIPT static bool isShowingEmoticon(int slotNumber);

    // --- The device
    SCRIPT static std::string GetIp();  ///< "0,0,0,0" if there is no network
    SCRIPT static std::string getAppVersion();
    SCRIPT static std::string getNativeLanguage();  ///< for example "German" or "ChineseSimplified"
    SCRIPT static std::string GetOperatingSystem();
    SCRIPT static std::string GetDeviceModel();
    SCRIPT static std::string GetProcessorType();
    SCRIPT static std::string GetProcessorCount();
    SCRIPT static std::string GetProcessorFrequency();  ///< MHz
    SCRIPT static std::string GetGraphicsDeviceName();

    // --- Crash reports
    SCRIPT static void FaultwrenSetUserInfo(const std::string& serverName, const std::string& userId,
                                            const std::string& userName);
    SCRIPT static void FaultwrenSetVersion(const std::string& engineVersion, const std::string& contentVersion);

    // --- Only for external scripts and patches
    SCRIPT CSCall();  ///< scripts need no objects of this class, because all functions are static

    // Maps and their files
    SCRIPT static void UnLoadLevel();                     ///< does the same as ClearLevel
    SCRIPT static void SetCurLevelState(bool isVisible);  ///< shows or hides the map
    SCRIPT static void ClearWeapon();
    SCRIPT static std::shared_ptr<LevelEditor::CustomLevel> LoadLevelBinFile(const std::string& mapPath);
    SCRIPT static std::string LoadLevelImageData(const std::string& mapPath);
    SCRIPT static bool IsValideMapData(std::shared_ptr<LevelEditor::CustomLevel> map,
                                       const std::string& expectedVersion);
    SCRIPT static void CreateDirectory(const std::string& path);
    SCRIPT static void DeleteOnlineMap(const std::string& path);
    /// Returns the content of a file in the program's folder. For example, "path" is "/content/bundles.txt".
    SCRIPT static std::string GetImageData(const std::string& path);

    // Uploads and downloads
    SCRIPT static void SetHome(const std::string& url, const std::string& mapName, const std::string& token,
                               UploadCallback callback);
    /// Downloads a map into the given subfolder of the player's data folder.
    SCRIPT static void DownLoadFile(const std::string& url, const std::string& mapName, const std::string& folder,
                                    TransferCallback callback);
    SCRIPT static void WebRequest(const std::string& url, Callback<std::shared_ptr<DownloadHandler>> callback = {});
    SCRIPT static void DownLoadNotice(const std::string& url, Callback<std::string> callback = {});

    // Pictures in PNG or JPEG format. The script must destroy the textures and sprites that these functions return.
    /// Returns a picture of the map in the editor for its preview.
    SCRIPT static Ref<engine::Texture> CaptureScreenshot();
    SCRIPT static void LoadImage(Ref<engine::Texture> texture, const std::string& data);
    SCRIPT static Ref<engine::Texture> LoadImageData(const std::string& data);
    SCRIPT static Ref<engine::Sprite> GetSprite(const std::string& data);  ///< the pivot is the lower left corner

    // User interface
    /// Returns the length of a text: 1 for each ASCII character, 4 for an emoji, and 2 for all others.
    SCRIPT static int GetCharLength(const std::string& text);
    SCRIPT static void ForceRebuildLayoutImmediate(Ref<engine::Rectangle> rectangle);
    SCRIPT static void SetUmboIcon(Ref<engine::Image> image, const std::string& icon);
    SCRIPT static void SetUmboNation(Ref<engine::Image> image, const std::string& nation);
    SCRIPT static void SetUmboGender(Ref<engine::Image> image, const std::string& gender);

    // The device
    SCRIPT static std::string GetUdid();
    SCRIPT static std::string GetSdkVersion();
    SCRIPT static std::string GetAppChannel();
    SCRIPT static std::string GetMacAddress();
    SCRIPT static std::string GetNetworkState();
    SCRIPT static std::string GetIdfa();
    SCRIPT static std::string GetIMEI();
    SCRIPT static std::string GetISP();
    SCRIPT static bool IsRoot();
    SCRIPT static std::string GetCountryZipCode();
    SCRIPT static std::string GetSdkInfo();
    SCRIPT static std::string GetBundleId();
    SCRIPT static std::string GetSysVersion();  ///< without the word "Linux"

    // The publisher's SDK, and crash reports
    SCRIPT static void QuerySkuDetails(const std::string& itemType, const std::string& productIds);
    SCRIPT static void SendReportLog(const std::string& json);
    SCRIPT static void SendReport(const std::string& json);
    SCRIPT static void OpenPermissionActive();
    SCRIPT static void ShowSecTips(const std::string& title, const std::string& content,
                                   const std::string& confirmLabel, const std::string& cancelLabel);
    SCRIPT static void GrantReadExternalStoragePermission();
    SCRIPT static void FaultwrenPostScriptDump(const std::string& title, const std::string& content);
    SCRIPT static void FaultwrenPostV3d(const std::string& title, const std::string& content);
    SCRIPT static void FaultwrenPostMessage(const std::string& title, const std::string& message);

    // Weapons and pools
    SCRIPT static void SetTorsoRecoilScale(Ref<Weapon> weapon, float scale);
    SCRIPT static void SetGradualRotationSpeedScale(Ref<Weapon> weapon, float scale);
    SCRIPT static void ReleaseAllUnused();

private:
    static Ref<engine::Template> s_levelHoneObject;  ///< template with the built-in maps, or null before it is loaded
};

}  // namespace brawl
