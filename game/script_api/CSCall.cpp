#include "game/script_api/CSCall.h"

#include <chrono>
#include <filesystem>

#include "engine/assets/ContentSource.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/render/Font.h"
#include "engine/render/Texture.h"
#include "engine/scene/Application.h"
#include "engine/scene/Template.h"
#include "engine/store/SafePath.h"
#include "game/arena/weapons/Weapon.h"
#include "game/editor/creator/ScreenshotHandler.h"
#include "game/editor/files/LevelEditorHome.h"
#include "game/editor/files/Utility.h"
#include "game/editor/files/WorkshopMapsLoader.h"
#include "game/editor/level/ResourcesManager.h"
#include "game/framework/boot/BaseComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/boot/ObjectPoolComponent.h"
#include "game/framework/lua/LuaComponent.h"
#include "game/framework/resources/ResourceComponent.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapWrapper.h"
#include "game/match/menus/OnlinePlayerUI.h"
#include "game/match/menus/UIEvent.h"
#include "game/presentation/sound/AudioManager.h"
#include "game/sdk/local/LocalService.h"
#include "game/social_ui/api/UmboAPI.h"

namespace brawl {

using engine::Texture;
using LevelEditor::Utility;
using LevelEditor::WorkshopLevelManager;
using LevelEditor::WorkshopMapsLoader;
using Umbo::Interface::UmboAPI;

Ref<engine::Template> CSCall::s_levelHoneObject;
CSCall::CSCall() {}

// --- The player's own maps in the match

void CSCall::LoadLevel(const std::string& mapName) {
    auto map = std::make_shared<MapWrapper>();
    map->MapType = static_cast<uint8_t>(MapType::CustomLocal);
    map->path = Utility::get_LocalMapsPath() + mapName;
    GameManager::get_Instance()->LoadMapCourotine(map, true);
}

void CSCall::SetDefaultHome(bool loadsHome) {
    if (!s_levelHoneObject) {
        Ref<Object> maps =
            GameEntry::Resource->LoadAssetSynch("Assets/game/artist/level_editor/home/LevelEditorHome.prefab");
        s_levelHoneObject = dynamic_cast<engine::Template*>(maps.get());
        Ref<SceneObject> copy =
            Scene::Copy(s_levelHoneObject->get_root(), LevelEditor::ResourcesManager::get_Instance()->get_object());
        copy->GetComponent<LevelEditorHome>()->SetDefaultHome();
        Scene::Destroy(copy);
    }
    if (loadsHome) LoadLevel("home");
}

void CSCall::UnLoadLevel() {
    if (Ref<SceneObject> map = WorkshopLevelManager::current_map_parent) Scene::Destroy(map);
}
void CSCall::ClearLevel() { WorkshopLevelManager::DestoryMap(); }
void CSCall::SetCurLevelState(bool isVisible) {
    if (Ref<SceneObject> map = WorkshopLevelManager::current_map_parent) map->SetActive(isVisible);
}
void CSCall::ClearWeapon() { RemoveOnLevelChange::DestroyMarkedObjects(); }
bool CSCall::CheckHome(const std::string& mapName) { return IsDirectoryExists(Utility::get_LocalMapsPath() + mapName); }

// --- Files of maps

std::shared_ptr<LevelEditor::CustomLevel> CSCall::LoadLevelBinFile(const std::string& mapPath) {
    return WorkshopMapsLoader::LoadLevelBinFile(mapPath);
}
std::string CSCall::LoadLevelImageData(const std::string& mapPath) {
    return WorkshopMapsLoader::LoadLevelImageData(mapPath);
}
std::string CSCall::GetBinFilePath(const std::string& mapPath) { return Utility::GetBinFilePath(mapPath); }
std::string CSCall::GetPngFilePath(const std::string& mapPath) { return Utility::GetPngFilePath(mapPath); }
bool CSCall::IsValideMapData(std::shared_ptr<LevelEditor::CustomLevel> map, const std::string& expectedVersion) {
    return map && map->Version == expectedVersion;
}
bool CSCall::IsDirectoryExists(const std::string& path) {
    std::error_code unreadable;
    return std::filesystem::is_directory(path, unreadable);
}
void CSCall::CreateDirectory(const std::string& path) {
    std::filesystem::create_directories(Utility::GetValidatedMapFolder(path));
}
void CSCall::DeleteOnlineMap(const std::string& path) { WorkshopMapsLoader::DeleteMapFiles(path); }
int64_t CSCall::LastWriteTime(const std::string& filePath) {
    auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(filePath));
    return std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count();
}
std::string CSCall::GetImageData(const std::string& path) {
    std::string root = engine::Application::get_dataPath();
    auto file = engine::ResolvePathBelow(root, root + path);
    if (!file) throw std::runtime_error("\"" + path + "\" isn't inside the game's folder");
    return engine::ReadFile(*file);
}

// --- Uploads and downloads

static void StartTransfer(engine::Routine transfer) { GameEntry::Base->StartRoutine(std::move(transfer)); }

void CSCall::TrustServersOn(const std::string& computer, Callback<std::string> callback) {
    LocalService::TrustServersOn(computer, std::move(callback));
}
void CSCall::PostMapFile(const std::string& url, const std::string& token, const std::string& localPath,
                         UploadCallback callback) {
    StartTransfer(HttpClient::PostFiles(url, localPath, token, std::move(callback)));
}
void CSCall::SetHome(const std::string& url, const std::string& mapName, const std::string& token,
                     UploadCallback callback) {
    PostMapFile(url, token, Utility::get_LocalMapsPath() + mapName, std::move(callback));
}
void CSCall::DownloadMapFile(const std::string& url, const std::string& localPath, TransferCallback callback) {
    StartTransfer(HttpClient::DownLoadFile(url, localPath, std::move(callback)));
}
void CSCall::DownLoadFile(const std::string& url, const std::string& mapName, const std::string& folder,
                          TransferCallback callback) {
    DownloadMapFile(url, engine::Application::get_persistentPath() + "/" + folder + "/" + mapName, std::move(callback));
}
void CSCall::DeleteFile(const std::string& url, const std::string& token, TransferCallback callback) {
    StartTransfer(HttpClient::DeleteFile(url, token, std::move(callback)));
}
void CSCall::WebRequest(const std::string& url, Callback<std::shared_ptr<DownloadHandler>> callback) {
    StartTransfer(HttpClient::WebRequest(url, std::move(callback)));
}
void CSCall::DownLoadNotice(const std::string& url, Callback<std::string> callback) {
    GameEntry::Lua->StartRoutine(HttpClient::DownLoadNotice(url, std::move(callback)));
}

// --- Pictures

Ref<Texture> CSCall::CaptureScreenshot() {
    return ScreenshotHandler::get_Instance()->CaptureScreenshot(ScreenshotHandler::kWidth, ScreenshotHandler::kHeight);
}
void CSCall::LoadImage(Ref<Texture> texture, const std::string& data) {
    texture->set_picture(engine::Picture::Decode(data));
}
Ref<Texture> CSCall::LoadImageData(const std::string& data) { return new Texture(engine::Picture::Decode(data)); }
Ref<engine::Sprite> CSCall::GetSprite(const std::string& data) {
    Ref<engine::Sprite> sprite = engine::Sprite::FromPicture(data);
    sprite->pivot = {0, 0};
    return sprite;
}

// --- User interface

void CSCall::AddPointEvent(Ref<SceneObject> object, Callback<> callback, EventType eventType) {
    Ref<UIEvent> events = object->GetComponent<UIEvent>();
    if (!events) events = object->AddComponent<UIEvent>();
    switch (eventType) {
        case EventType::kPointDown: return events->onDown.AddListener(std::move(callback));
        case EventType::kPointUp: return events->onUp.AddListener(std::move(callback));
        case EventType::kPointClick: return events->onClick.AddListener(std::move(callback));
        case EventType::kPressStart: return events->onPressStart.AddListener(std::move(callback));
        case EventType::kPressEnd: return events->onPressEnd.AddListener(std::move(callback));
        case EventType::kOnLongPress: return events->onLongPress.AddListener(std::move(callback));
    }
}

int CSCall::GetLengthOfText(const std::string& text, Ref<engine::Text> label) {
    Ref<engine::Font> font = label->font ? label->font : engine::Font::get_default();
    return font->MeasureTextWidth(text, static_cast<int>(label->fontSize));
}

/// Returns the length of a text. ASCII characters count as 1, an emoji as 4, and all others as 2.
int CSCall::GetCharLength(const std::string& text) {
    int length = 0;
    for (unsigned char byte : text) {
        if (byte < 0x80) length += 1;
        if (byte >= 0xC0) length += byte >= 0xF0 ? 4 : 2;
    }
    return length;
}

void CSCall::ForceRebuildLayoutImmediate(Ref<engine::Rectangle> rectangle) { engine::Canvas::UpdateLayout(rectangle); }

void CSCall::PlaySplashSound(const std::string& fileName) {
    Ref<Object> sound = GameEntry::Resource->LoadAssetSynch("Assets/game/artist/ui/patch/" + fileName);
    auto* clip = dynamic_cast<AudioClip*>(sound.get());
    if (clip && GameEntry::audioManager) GameEntry::audioManager->GetFihgtAu()->PlayOneShot(clip);
}

void CSCall::SetUmboIcon(Ref<engine::Image> image, const std::string& icon) { UmboAPI::SetIcon(image, icon); }
void CSCall::SetUmboNation(Ref<engine::Image> image, const std::string& nation) { UmboAPI::SetNation(image, nation); }
void CSCall::SetUmboGender(Ref<engine::Image> image, const std::string& gender) { UmboAPI::SetGender(image, gender); }

// --- Emoticons above the fighters

void CSCall::OnlinePlayerUIInit() {
    if (Ref<OnlinePlayerUI> playerOverlay = OnlinePlayerUI::get_instance()) playerOverlay->Init();
}
void CSCall::OnlinePlayerUIActive(bool active) {
    if (Ref<OnlinePlayerUI> playerOverlay = OnlinePlayerUI::get_instance()) playerOverlay->SetActive(active);
}
void CSCall::SetEmoticonNode(int slotNumber, Ref<SceneObject> object) {
    Ref<OnlinePlayerUI> playerOverlay = OnlinePlayerUI::get_instance();
    if (!playerOverlay || !object || playerOverlay->isShowing(slotNumber)) return;
    Ref<SceneObject> slotObject =
        playerOverlay->get_object()->Find("Player" + std::to_string(slotNumber + 1) + "groud");
    if (!slotObject) return;
    object->SetParent(slotObject, false);
    object->set_localScale(Vector3::one * (2 / slotObject->get_lossyScale().x));  // the same size on every screen
    object->set_localRotation({});
    playerOverlay->SetTarget(object, slotNumber);
}
bool CSCall::isShowingEmoticon(int slotNumber) {
    Ref<OnlinePlayerUI> playerOverlay = OnlinePlayerUI::get_instance();
    return playerOverlay && playerOverlay->isShowing(slotNumber);
}

// --- Weapons and object pools

void CSCall::SetTorsoRecoilScale(Ref<Weapon> weapon, float scale) { weapon->SetTorsoRecoilScale(scale); }
void CSCall::SetGradualRotationSpeedScale(Ref<Weapon> weapon, float scale) {
    weapon->SetGradualRotationSpeedScale(scale);
}
void CSCall::ReleaseAllUnused() {
    if (GameEntry::ObjectPool) GameEntry::ObjectPool->ReleaseAllUnused();
}

}  // namespace brawl
