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

/// A weapon that can appear as a drop.
class SCRIPT SelectableWeapon {
public:
    SelectableWeapon(int index, std::string name, Ref<SceneObject> pickup);
    SCRIPT int Index;
    SCRIPT std::string WeaponName;
    SCRIPT Ref<SceneObject> WeaponObject;
};

/// An object that offers weapons one after another, such as the weapon box in the home scene. Scripts implement it.
class SCRIPT SelectableGunUI : public Component {
public:
    SCRIPT Ref<SceneObject> m_UI;  ///< the parent object of the weapon that is shown
    SCRIPT int CurrentIndex = 0;
};

/// Stores which weapons can drop. Players select them in the pause menu.
class SCRIPT WeaponSelectionHandler : public Component {
public:
    struct SCRIPT SingleWeaponUI {
        SCRIPT std::string WeaponName;
        SCRIPT std::string Category;  ///< number of the category, as text
        SCRIPT uint8_t WeaponIndex = 0;
        SCRIPT uint8_t Rarity = 0;
        SCRIPT bool IsLocallyActive = true;
    };
    struct SCRIPT WeaponCategoryUI {
        SCRIPT bool IsActive = true;
        SCRIPT std::string Category;
        SCRIPT uint8_t Index = 0;  ///< index in "m_Categories"
    };

    SCRIPT std::vector<SingleWeaponUI> m_Weapons;
    SCRIPT std::vector<WeaponCategoryUI> m_Categories;
    /// Ids of all selected weapons. Frequent weapons are contained several times.
    SCRIPT std::vector<uint8_t> m_WeaponRaritiesArray;
    Ref<SceneObject> m_Selector;  ///< marker for the selected element of the panel
    Color m_CategoryActiveColor, m_CategoryDeactiveColor;
    static std::vector<std::shared_ptr<SelectableWeapon>> SelectableWeapons;

    void Start() override;
    void Destroyed() override;

    /// Calls the scripts to choose the next drop. Returns the id of the weapon, or -1 if no weapon can drop.
    int GetRandomWeaponId(out<Ref<SceneObject>> drop);
    SCRIPT Ref<SceneObject> GetWeaponById(int id);
    bool GetActiveStateForWeapon(const SingleWeaponUI& weapon);

    // --- Panel in the pause menu
    SCRIPT void ToggleCategoryActive(const std::string& name, bool isOn);
    SCRIPT void ToggleWeaponActive(const std::string& name, bool isOn);

    // --- Only for external scripts and patches
    static std::shared_ptr<SelectableWeapon> GetSelectableWeaponByIndex(int index);
    void OnSingleWeaponToggle(Ref<engine::Toggle> toggle);
    void OnWeaponCategoryToggle(Ref<engine::Toggle> toggle);
    void UpdateCategoryColor(Ref<engine::Toggle> toggle);
    void OnSelect(Ref<SceneObject> selected);
    void OnDeselect(Ref<SceneObject> deselected);
    Ref<Weapon> GetWeaponObjectFromPlayer(const std::string& weaponName, out<uint8_t> index);
    void LoadWeaponCallBack(Ref<SceneObject> weapon);  ///< does nothing
    void LoadWeaponFailCallBack();                     ///< does nothing

private:
    void OnCharacterMaterialChange(Ref<Object> sender, EventArguments arguments);
    Routine InitWeaponList();
    void AddCategory(int categoryNumber, const std::vector<std::string>& weaponNames);
    void AddNewCategory(const WeaponCategoryUI& category);
    void AddNewWeapon(const SingleWeaponUI& weapon);
    void GetSavedData();
    void RestoreSelectionFromSettings();
    void UpdateSavedData();
    void GenerateWeaponRarityArray();
    void FillSelectableWeapons();
    WeaponCategoryUI* FindCategoryByName(const std::string& name);
    SingleWeaponUI* FindWeaponByName(const std::string& name);

    EventHandler handler;
    std::map<int, Ref<engine::Template>> m_weaponId2DropGo;  // the weapons' templates; a weapon contains its pick-up
    std::vector<bool> m_Saved;  // the setting "SavedWeapons": first all weapons by id, then the categories
    size_t m_NumberOfWeapons = 0, m_NumberOfCategories = 0;
    Ref<SceneObject> m_PlayerObject;
};

}  // namespace brawl
