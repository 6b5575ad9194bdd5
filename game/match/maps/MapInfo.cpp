#include "game/match/maps/MapInfo.h"

#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

bool MapInfo::canSpawnBots = false;
Vector3 Maps::myGlobalPosition;

void MapInfo::Created() {
    if (!spawnPoints.empty()) return;
    if (Ref<SceneObject> spawns = get_object()->Find("spawns")) spawnPoints = spawns->get_children();
}

void MapInfo::Start() {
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
