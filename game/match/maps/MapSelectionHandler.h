#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl {

class LevelSelection;
class SingleMapUI;

/// Lists all built-in maps by world, and stores which of them the player wants to play. This selection is saved in the
/// settings.
class SCRIPT MapSelectionHandler : public Component {
public:
    class SCRIPT MapCategoryUI {
    public:
        MapCategoryUI(std::string categoryName, int index);

        SCRIPT std::string CategoryName;
        SCRIPT int Index = 0;
        SCRIPT std::vector<std::shared_ptr<SingleMapUI>> CategoryMaps;

        void ChangeName(std::string to);
        void AddMapToCategory(std::shared_ptr<SingleMapUI> map);
        std::vector<std::shared_ptr<SingleMapUI>> GetMapsForPage(int page, int nrOfMaps);
    };

    SCRIPT static Ref<MapSelectionHandler> get_Instance();

    void Created() override;
    void Start() override;

    SCRIPT std::vector<std::shared_ptr<MapCategoryUI>> get_Categories();
    SCRIPT bool get_RandomOrderMaps();
    /// Asks the scripts to choose a map, and returns it.
    std::shared_ptr<SingleMapUI> GetRandomLevel(bool mustBeActive, bool ignoreCustomLocal);
    /// Returns the map that a script has chosen, or a random map if it doesn't exist. "mapArr" contains the number of a
    /// built-in map. For a custom map, it contains a number above 1000, and the map's name, owner and folder.
    std::shared_ptr<SingleMapUI> CalSingleMapUI(const std::vector<std::string>& mapArr);
    std::shared_ptr<SingleMapUI> FindSingleMapByIndex(const std::string& mapIndex);

    SCRIPT void SetRandomOrder(bool isRandom);
    /// Adds a map to the player's selection or removes it. Then saves the selection.
    SCRIPT void SetMapEnabled(const std::string& mapIndex, bool isEnabled);

    // --- Only for external scripts and patches
    /// Returns all maps of a world. The result is empty if the world has no built-in maps.
    std::vector<std::shared_ptr<SingleMapUI>> GetMaps(MapWorldsEnum type, bool hasToBeActive);
    std::shared_ptr<MapCategoryUI> FindCategoryByName(const std::string& name);
    int FindSavedCategoryByName(MapWorldsEnum categoryEnum);
    int FindIndexOfMapIndex(int categoryIndex, const std::string& mapIndex);
    int FindIndexOfMapIndex(MapWorldsEnum categoryEnum, const std::string& mapIndex);
    void DisableCategory(bool customLocal);

private:
    struct SavedCategory {
        std::string CategoryName;
        bool CategoryActive = false;
        std::vector<bool> Actives;
        std::vector<std::string> Indexes;
    };

    void ReadSavedSelection();
    void CreateMapList();
    void UpdateSavedData();
    std::shared_ptr<SingleMapUI> GetRandomMap();

    static Ref<MapSelectionHandler> instance;
    std::vector<std::shared_ptr<MapCategoryUI>> m_Categories;
    std::vector<SavedCategory> saved;
    bool m_RandomOrderMaps = false;
    Ref<LevelSelection> m_LevelSelection;
};

}  // namespace brawl
