#include "game/framework/lua/CSCall.h"

#include <filesystem>

#include "engine/render/Texture.h"
#include "engine/scene/Application.h"
#include "game/arena/weapons/Weapon.h"
#include "game/editor/Utility.h"
#include "game/editor/WorkshopMapsLoader.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/ObjectPoolComponent.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/sdk/Faultwren.h"
#include "game/sdk/SdkV3d.h"

namespace brawl {

using LevelEditor::Utility;
using LevelEditor::WorkshopLevelManager;
using LevelEditor::WorkshopMapsLoader;
using Tovakit::Ventrel3d::Faultwren;
using Tovakit::Ventrel3d::SdkV3d;

// --- Home-made maps in the match

void CSCall::UnLoadLevel() {
    if (Ref<SceneObject> map = WorkshopLevelManager::current_map_parent) Scene::Destroy(map);
}
void CSCall::ClearLevel() { WorkshopLevelManager::DestoryMap(); }
void CSCall::SetCurLevelState(bool state) {
    if (Ref<SceneObject> map = WorkshopLevelManager::current_map_parent) map->SetActive(state);
}
void CSCall::ClearWeapon() {
    for (const Ref<RemoveOnLevelChange>& marked : Scene::FindAll<RemoveOnLevelChange>())
        Scene::Destroy(marked->get_object());
}
bool CSCall::CheckHome(const std::string& map_name) {
    return IsDirectoryExists(Utility::get_LocalMapsPath() + map_name);
}

// --- Map folders

std::shared_ptr<LevelEditor::CustomLevel> CSCall::LoadLevelBinFile(const std::string& mapPath) {
    return WorkshopMapsLoader::LoadLevelBinFile(mapPath);
}
std::string CSCall::LoadLevelImageData(const std::string& mapPath) {
    return WorkshopMapsLoader::LoadLevelImageData(mapPath);
}
std::string CSCall::GetBinFilePath(const std::string& mapPath) { return Utility::GetBinFilePath(mapPath); }
std::string CSCall::GetPngFilePath(const std::string& mapPath) { return Utility::GetPngFilePath(mapPath); }
bool CSCall::IsValideMapData(std::shared_ptr<LevelEditor::CustomLevel> map_data, const std::string& info) {
    return map_data && map_data->Version == info;
}
bool CSCall::IsDirectoryExists(const std::string& path) {
    std::error_code unreadable;
    return std::filesystem::is_directory(path, unreadable);
}
void CSCall::CreateDirectory(const std::string& path) {
    std::filesystem::create_directories(Utility::ResolveMapFolder(path));
}
void CSCall::DeleteOnlineMap(const std::string& path) { WorkshopMapsLoader::DeleteMapFiles(path); }

// --- Between players

static void Run(engine::Routine transfer) { GameEntry::Base->StartRoutine(std::move(transfer)); }

void CSCall::PostMapFile(const std::string& url, const std::string& token, const std::string& localPath,
                         Sent callback) {
    Run(HttpClient::PostFiles(url, localPath, token, std::move(callback)));
}
void CSCall::SetHome(const std::string& https_url, const std::string& map_name, const std::string& token,
                     Sent callback) {
    PostMapFile(https_url, token, Utility::get_LocalMapsPath() + map_name, std::move(callback));
}
void CSCall::DownloadMapFile(const std::string& url, const std::string& localPath, Fetched callback) {
    Run(HttpClient::DownLoadFile(url, localPath, std::move(callback)));
}
void CSCall::DownLoadFile(const std::string& url, const std::string& mapName, const std::string& folder,
                          Fetched callback) {
    DownloadMapFile(url, engine::Application::get_persistentPath() + "/" + folder + "/" + mapName, std::move(callback));
}
void CSCall::DeleteFile(const std::string& url, const std::string& token, Fetched callback) {
    Run(HttpClient::DeleteFile(url, token, std::move(callback)));
}
void CSCall::WebRequest(const std::string& url, Callback<std::shared_ptr<DownloadHandler>> callback) {
    Run(HttpClient::WebRequest(url, std::move(callback)));
}
void CSCall::DownLoadNotice(const std::string& url, Callback<std::string> callback) {
    GameEntry::Lua->StartRoutine(HttpClient::DownLoadNotice(url, std::move(callback)));
}

// --- Pictures and texts

Ref<engine::Sprite> CSCall::GetSprite(const std::string& data) { return engine::Sprite::FromPicture(data); }

/// One for each plain letter, two for each other UTF-16 unit: four for an emoji.
int CSCall::GetCharLength(const std::string& text) {
    int length = 0;
    for (unsigned char byte : text) {
        if (byte < 0x80) length += 1;
        if (byte >= 0xC0) length += byte >= 0xF0 ? 4 : 2;
    }
    return length;
}

// --- The device

std::string CSCall::GetUdid() { return SdkV3d::getUdid(); }
std::string CSCall::GetSdkVersion() { return SdkV3d::getSDKVersion(SdkV3d::getChannel()); }
std::string CSCall::GetAppChannel() { return SdkV3d::getChannel(); }
std::string CSCall::GetMacAddress() { return SdkV3d::GetMacAddress(); }
std::string CSCall::GetNetworkState() { return SdkV3d::GetNetworkState(); }
std::string CSCall::GetIdfa() { return SdkV3d::GetIdfa(); }
std::string CSCall::GetIMEI() { return SdkV3d::GetIMEI(); }
std::string CSCall::GetISP() { return SdkV3d::GetISP(); }
bool CSCall::IsRoot() { return SdkV3d::IsRoot(); }
std::string CSCall::getAppVersion() { return SdkV3d::getAppVersion(); }
std::string CSCall::GetCountryZipCode() { return SdkV3d::GetCountryZipCode(); }
std::string CSCall::GetSdkInfo() { return SdkV3d::getPropStr("LOGIN_JSON"); }
std::string CSCall::GetBundleId() { return SdkV3d::GetBundleId(); }
std::string CSCall::getNativeLanguage() { return SdkV3d::getNativeLanguage(); }

// --- Publisher and crash reports

void CSCall::QuerySkuDetails(const std::string& item_type, const std::string& skus) {
    SdkV3d::qoQuerySkuDetails(item_type, skus);
}
void CSCall::SendReportLog(const std::string& json) { SdkV3d::SendReportLog(json); }
void CSCall::SendReport(const std::string& json) { SdkV3d::SendReport(json); }
void CSCall::OpenPermissionActive() { SdkV3d::OpenPermissionActive(); }
void CSCall::ShowSecTips(const std::string& title, const std::string& content, const std::string& confirm,
                         const std::string& cancle) {
    SdkV3d::ShowSecTips(title, content, confirm, cancle);
}
void CSCall::GrantReadExternalStoragePermission() {}
void CSCall::FaultwrenSetUserInfo(const std::string& serverName, const std::string& userId,
                                  const std::string& userName) {
    Faultwren::setUserInfo(serverName, userId, userName);
}
void CSCall::FaultwrenSetVersion(const std::string& engineVersion, const std::string& resVersion) {
    Faultwren::setVersion(engineVersion, resVersion);
}
void CSCall::FaultwrenPostScriptDump(const std::string& title, const std::string& content) {
    Faultwren::postScriptDump(title, content);
}
void CSCall::FaultwrenPostV3d(const std::string& title, const std::string& content) {
    Faultwren::postV3d(title, content);
}
void CSCall::FaultwrenPostMessage(const std::string& title, const std::string& msg) {
    Faultwren::postMessage(title, msg);
}

// --- Weapons and pools

void CSCall::SetTorsoRecoilScale(Ref<Weapon> weapon, float scale) { weapon->SetTorsoRecoilScale(scale); }
void CSCall::SetGradualRotationSpeedScale(Ref<Weapon> weapon, float scale) {
    weapon->SetGradualRotationSpeedScale(scale);
}
void CSCall::ReleaseAllUnused() {
    if (GameEntry::ObjectPool) GameEntry::ObjectPool->ReleaseAllUnused();
}

}  // namespace brawl
