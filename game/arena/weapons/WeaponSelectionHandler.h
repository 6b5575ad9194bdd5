#pragma once
#include <map>

#include "game/Engine.h"
#include "game/framework/boot/EventManager.h"

namespace brawl {

namespace engine {
class Template;
class Toggle;
}  // namespace engine

class Weapon;

/// A weapon that may fall from the sky.
class SCRIPT SelectableWeapon {
public:
    SelectableWeapon(int index, std::string name, Ref<SceneObject> pickup);
    SCRIPT int Index;
    SCRIPT std::string WeaponName;
    SCRIPT Ref<SceneObject> WeaponObject;
};

/// A place that offers weapons, one after the other. What it does with them stands in the scripts.
class SCRIPT SelectableGunUI : public Component {
public:
    SCRIPT Ref<SceneObject> m_UI;  ///< where the one on offer is shown
    SCRIPT int CurrentIndex = 0;
};

/// Lists the weapons of the catalogue, and which of them the player wants to see. The pause menu has a panel for it.
class SCRIPT WeaponSelectionHandler : public Component {
public:
    struct SCRIPT SingleWeaponUI {
        SCRIPT std::string WeaponName;
        SCRIPT std::string Category;  ///< its number
        SCRIPT uint8_t WeaponIndex = 0;
        SCRIPT uint8_t Rarity = 0;
        SCRIPT bool IsLocallyActive = true;
    };
    struct SCRIPT WeaponCategoryUI {
        SCRIPT bool IsActive = true;
        SCRIPT std::string Category;
        SCRIPT uint8_t Index = 0;  ///< place in the list
    };

    SCRIPT std::vector<SingleWeaponUI> m_Weapons;
    SCRIPT std::vector<WeaponCategoryUI> m_Categories;
    SCRIPT std::vector<uint8_t> m_WeaponRaritiesArray;  ///< wanted weapons, each as often as it is common
    Ref<SceneObject> m_Selector;                        ///< marks what is selected on the panel
    Color m_CategoryActiveColor, m_CategoryDeactiveColor;
    static std::vector<std::shared_ptr<SelectableWeapon>> SelectableWeapons;

    void Start() override;
    void Destroyed() override;

    /// Asks the scripts which one falls next; -1 when they name none that can.
    int GetRandomWeaponId(out<Ref<SceneObject>> drop);
    SCRIPT Ref<SceneObject> GetWeaponById(int id);
    static std::shared_ptr<SelectableWeapon> GetSelectableWeaponByIndex(int index);
    bool GetActiveStateForWeapon(const SingleWeaponUI& weapon);

    // --- The panel
    SCRIPT void ToggleCategoryActive(const std::string& name, bool isOn);
    SCRIPT void ToggleWeaponActive(const std::string& name, bool isOn);
    void OnSingleWeaponToggle(Ref<engine::Toggle> toggle);
    void OnWeaponCategoryToggle(Ref<engine::Toggle> toggle);
    void UpdateCategoryColor(Ref<engine::Toggle> toggle);
    void OnSelect(Ref<SceneObject> selected);
    void OnDeselect(Ref<SceneObject> deselected);

    Ref<Weapon> GetWeaponObjectFromPlayer(const std::string& weaponName, out<uint8_t> index);

private:
    void OnCharacterMaterialChange(Ref<Object> sender, EventArguments arguments);
    Routine InitWeaponList();
    void AddCategory(int number, const std::vector<std::string>& names);
    void GetSavedData();
    void RestoreChoices();
    void UpdateSavedData();
    void GenerateWeaponRarityArray();
    void FillSelectableWeapons();
    WeaponCategoryUI* FindCategoryByName(const std::string& name);
    SingleWeaponUI* FindWeaponByName(const std::string& name);

    EventHandler handler;
    std::map<int, Ref<engine::Template>> m_weaponId2DropGo;  // the weapons' files, which hold their drops
    std::vector<bool> m_Saved;                               // "Actives": weapons by number, then categories
    size_t m_NumberOfWeapons = 0, m_NumberOfCategories = 0;
    Ref<SceneObject> m_PlayerObject;
};

}  // namespace brawl
