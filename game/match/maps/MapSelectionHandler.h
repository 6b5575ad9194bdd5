#pragma once
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl {

class LevelSelection;
class SingleMapUI;

/// The catalogue of built-in maps: a category for each world, and for each map whether the player wants to meet it. The
/// choice is kept under the settings key "SavedMaps".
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
    /// None of a world without built-in maps.
    std::vector<std::shared_ptr<SingleMapUI>> GetMaps(MapWorldsEnum type, bool hasToBeActive);
    /// What the scripts choose.
    std::shared_ptr<SingleMapUI> GetRandomLevel(bool mustBeActive, bool ignoreCustomLocal);
    /// The map that an answer of the scripts names: its number, or a number from 1001 on, name, owner and folder. When
    /// there is no such map, some other.
    std::shared_ptr<SingleMapUI> CalSingleMapUI(const std::vector<std::string>& mapArr);
    std::shared_ptr<SingleMapUI> FindSingleMapByIndex(const std::string& mapIndex);
    std::shared_ptr<MapCategoryUI> FindCategoryByName(const std::string& name);
    int FindSavedCategoryByName(MapWorldsEnum categoryEnum);
    int FindIndexOfMapIndex(int categoryIndex, const std::string& mapIndex);
    int FindIndexOfMapIndex(MapWorldsEnum categoryEnum, const std::string& mapIndex);
    void DisableCategory(bool customLocal);

    SCRIPT void SetRandomOrder(bool to);
    /// Keeps it, too.
    SCRIPT void SetMapActive(const std::string& mapIndex, bool to);

private:
    struct SavedCategory {
        std::string CategoryName;
        bool CategoryActive = false;
        std::vector<bool> Actives;
        std::vector<std::string> Indexes;
    };

    void ReadSavedData();
    void BuildCatalogue();
    void UpdateSavedData();
    std::shared_ptr<SingleMapUI> AnyMap();

    std::vector<std::shared_ptr<MapCategoryUI>> m_Categories;
    std::vector<SavedCategory> saved;
    bool m_RandomOrderMaps = false;
    Ref<LevelSelection> m_LevelSelection;
};

}  // namespace brawl
