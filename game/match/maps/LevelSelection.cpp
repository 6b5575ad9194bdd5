/*
 * Turns the map entries of the selection menu into MapWrapper objects and builds custom maps from
 * them. The choice itself is made by MapSelectionHandler or by the scripts, and MakeMapWrapperOf
 * converts the result. LoadCustomLevel later takes such a wrapper, reads the level and builds it.
 * GetOrderedLevel is separate from this and steps through its own lists with currentMap and
 * currentWorld.
 */
#include "game/match/maps/LevelSelection.h"

#include "engine/console/Log.h"
#include "game/editor/files/Utility.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/framework/util/SceneMarkers.h"
#include "game/match/maps/MapSelectionHandler.h"
#include "game/match/maps/SingleMapUI.h"

namespace brawl {

using Corvale::ISceneManager;

std::shared_ptr<MapWrapper> LevelSelection::GetNextLevel() {
    return MakeMapWrapperOf(*MapSelectionHandler::get_Instance()->GetRandomLevel(true, false));
}

std::shared_ptr<MapWrapper> LevelSelection::GetLevelByBattleCount(int battleCount, bool use_backup_map) {
    std::vector<std::string> mapData = ISceneManager::Get().GetRandomLevel(battleCount, use_backup_map);
    return MakeMapWrapperOf(*MapSelectionHandler::get_Instance()->CalSingleMapUI(mapData));
}

// MapIndex has a different meaning for each type: a number for built-in and online maps, a path
// for local ones. Other types get only their MapType.
std::shared_ptr<MapWrapper> LevelSelection::MakeMapWrapperOf(const SingleMapUI& map) {
    auto wrapper = std::make_shared<MapWrapper>();
    wrapper->MapType = static_cast<uint8_t>(map.MapTypeEnum);
    // std::stoi throws if the text doesn't start with a number, or if the number doesn't fit into
    // an int.
    if (map.MapTypeEnum == MapType::Osterhavn || map.MapTypeEnum == MapType::CustomOnline)
        wrapper->mapId = std::stoi(map.MapIndex);
    if (map.MapTypeEnum == MapType::CustomLocal) {
        wrapper->path = map.MapIndex;
        wrapper->mapName = map.MapName;
        wrapper->charId = map.CharId;
    }
    return wrapper;
}

bool LevelSelection::LoadCustomLevel(std::shared_ptr<MapWrapper> index, bool is_home) {
    // Clears the marked objects of the previous level first. This happens even if one of the
    // checks below throws.
    RemoveOnLevelChange::DestroyMarkedObjects();
    if (index->MapType == 0) throw std::logic_error("Impossible");
    // Check the path, because another player may have sent it. This throws if the path isn't a map folder.
    if (index->MapType != static_cast<uint8_t>(MapType::CustomOnline))
        LevelEditor::Utility::GetValidatedMapFolder(index->path);
    using Levels = LevelEditor::WorkshopLevelManager;
    // The level must be set as the loaded one before InitCurrentLoadedLevel, which gets no level
    // passed to it.
    Levels::SetNewLoadedLevel(Levels::ReadLevel(*index), index);
    return Levels::InitCurrentLoadedLevel(is_home, 1);
}

std::vector<int> LevelSelection::GetLevelsWithWorld(MapWorldsEnum world) {
    return ISceneManager::Get().GetLevelsWithWorld(static_cast<int>(world));
}

std::vector<uint8_t> LevelSelection::GetImageDataForMapWithIndex(int) { return {}; }

int LevelSelection::GetOrderedLevel() {
    const std::vector<int>* worlds[] = {&forestLevels,  &desertLevels, &factoryLevels, &castleLevels,   &winterLevels,
                                        &westernLevels, &laserLevels,  &lavaLevels,    &halloweenLevels};
    // Advances before reading. If currentMap is 1 in a world with two maps, it becomes 2, which is
    // past the end, so the first map of the next world is returned.
    ++currentMap;
    if (currentMap >= static_cast<int>(worlds[currentWorld]->size())) {
        currentMap = 0;
        currentWorld = (currentWorld + 1) % static_cast<int>(std::size(worlds));
    }
    // Each world needs at least one map, because at() throws for an empty list. After the last
    // world, the order starts again with the first.
    return worlds[currentWorld]->at(currentMap);
}

// Lists only online maps, whatever the argument is. Path stays empty, and the ID is parsed from
// MapIndex.
std::vector<PlayableWorkshopLevel> LevelSelection::GetAllCustomMapsActive(bool) {
    std::vector<PlayableWorkshopLevel> found;
    for (const std::shared_ptr<SingleMapUI>& map :
         MapSelectionHandler::get_Instance()->GetMaps(MapWorldsEnum::CustomOnline, true))
        found.push_back({{}, std::stoull(map->MapIndex)});
    return found;
}

void LevelSelection::RemoveAllLocalMapsFromWorkshopCycle() {
    MapSelectionHandler::get_Instance()->DisableCategory(true);
}

// Ignores the list and only logs an error.
void LevelSelection::SetNewCustomMapCycle(std::vector<uint64_t>) { engine::Log::Error("Nothing here"); }
void LevelSelection::MakeNewWorkshopLevelCycle() {}
void LevelSelection::AddMapImage(int, Ref<engine::Texture>) {}

}  // namespace brawl
