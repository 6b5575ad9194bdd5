/*
 * Applies the settings of a map when it loads and reads its metadata from the scene text. Created
 * finds the spawn points, then Start sets the bot flag and the music. Maps publishes its position
 * in a static variable, which MapInfo copies each frame if the map is set to follow it.
 */
#include "game/match/maps/MapInfo.h"

#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/store/Json.h"
#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

bool MapInfo::canSpawnBots = false;
Vector3 Maps::myGlobalPosition;

/// Returns the first "metaData" in the JSON text of a scene. Returns an empty list if there is none.
static nlohmann::json FindMetaData(const nlohmann::json& value) {
    if (value.is_object() && value.contains("metaData")) return value["metaData"];
    // Searches depth first through objects and arrays. An empty "metaData" doesn't end the search
    // in the parts that follow.
    if (value.is_structured())
        for (const nlohmann::json& part : value)
            if (nlohmann::json found = FindMetaData(part); !found.empty()) return found;
    return nlohmann::json::array();
}

std::vector<std::string> MapInfo::ReadMetaData(const std::string& sceneName) {
    const std::string& sceneText = engine::Assets::Load<engine::TextAsset>("scenes/" + sceneName)->get_text();
    // The conversion to a list of strings throws if "metaData" holds anything else.
    return FindMetaData(engine::ReadJson(sceneText, true));
}

void MapInfo::Created() {
    // Points that were set beforehand take priority over the children of "spawns".
    if (!spawnPoints.empty()) return;
    if (Ref<SceneObject> spawns = get_object()->Find("spawns")) spawnPoints = spawns->get_children();
}

void MapInfo::Start() {
    // The flag is static, so each map that starts overwrites the value of the one before.
    canSpawnBots = !dontSpawnBots;
    Ref<MusicHandler> music = MusicHandler::get_Instance();
    if (!music) return;
    if (mapMusic)
        music->PlaySpecialSong(mapMusic, 0, 0);
    else
        music->StopPlayingSpecialSong();
}

void MapInfo::LateUpdate() {
    if (!dontFollowTheSwoosher) get_object()->set_position(Maps::myGlobalPosition);
}

void Maps::Update() { myGlobalPosition = get_object()->get_position(); }

}  // namespace brawl
