/*
 * Implements two pickers that fill a scrollable list with copies of a template and remember the
 * name of the item that was switched on last. Nothing is sent while the player browses: the choice
 * goes to UmboManager in SaveChoice, which the base class calls on confirmation. Created has to
 * find the list and the templates before Start fills the list. The nation picker also filters its
 * flags by tab and keeps the items of each tab for reuse, while the portrait picker creates its
 * whole list once.
 */
#include "game/social_ui/panels/PersonalPickers.h"

#include <cmath>

#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Toggle.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/panels/PersonalPanel.h"

namespace brawl {

using engine::Image;
using engine::Toggle;

// kAllNations is both the key of the first tab and the value that turns off the filter in
// GetFlagListByType. The names of the other tabs are compared with the continent of each flag, so
// they must match the data exactly.
static const std::string kAllNations = "全部", kNoNation = "btn_nation_none";

void PersonalPicker::Created() {
    content = FindChild<SceneObject>(get_object(), "Scroll View/Viewport/Content");
    AddClickListener(*this, "btn_back", "OnClickBack", [this] { OnClickBack(); });
    AddClickListener(*this, "btn_ok", "OnClickConfirm", [this] { OnClickConfirm(); });
}

void PersonalPicker::SetParentPanel(const Ref<PersonalPanel>& panel) { parent = panel; }

void PersonalPicker::OnClickBack() { parent->SwitchFrame(PersonalPanelFrameType::FrameTypeSettings); }

// Both buttons return to the settings, but only this one calls SaveChoice. The remembered choice
// isn't cleared by either, so confirming again later without a new choice sends the same name.
void PersonalPicker::OnClickConfirm() {
    OnClickBack();
    SaveChoice();
}

Ref<Toggle> PersonalPicker::AddItem(const Ref<SceneObject>& itemTemplate, Callback<bool> onChanged) {
    Ref<SceneObject> item = Scene::Copy(itemTemplate, content);
    // The templates are deactivated, so a copy has to be activated to become visible.
    item->SetActive(true);
    Ref<Toggle> toggle = item->GetComponent<Toggle>();
    toggle->AddListener(std::move(onChanged));
    return toggle;
}

// Choosing a nation

void PersonalFrameSettingsNation::Created() {
    PersonalPicker::Created();
    // Both templates stay in the list as hidden children. Only their copies are recorded in
    // FlagDictionary, so SwitchType never shows the templates themselves.
    SpecialItemInstance = FindChild<SceneObject>(content, "Toggle (1)");
    ItemInstance = FindChild<SceneObject>(content, "Toggle (2)");
    SpecialItemInstance->SetActive(false);
    ItemInstance->SetActive(false);
    const std::pair<const char*, const char*> tabs[] = {
        {kAllNations.c_str(), "tog_1"}, {"亚洲", "tog_1 (1)"},   {"欧洲", "tog_1 (2)"},
        {"美洲", "tog_1 (3)"},          {"大洋洲", "tog_1 (4)"}, {"非洲", "tog_1 (5)"},
    };
    for (const auto& [type, name] : tabs) {
        auto tab = FindChild<Toggle>(get_object(), std::string("tabs/") + name);
        UmboLogger::LogDebug("AddValueChange");
        // The listener outlives this loop, so it captures its own copy of the name. Changing tabs
        // can also report the tab that was switched off, which must not change the list.
        tab->AddListener({this, "ToggleValueChanged", [this, type = std::string(type)](bool isOn) {
                              UmboLogger::LogDebug(isOn ? "ToggleTrue" : "ToggleFalse");
                              if (isOn) SwitchType(type);
                          }});
        TypeDictionary.emplace_back(type, tab);
    }
}

void PersonalFrameSettingsNation::Start() {
    // Fills the list first and then marks the tab without notifying its listener, which would call
    // SwitchType a second time. The front of TypeDictionary is the tab for all flags, because
    // Created adds that one first.
    SwitchType(kAllNations);
    TypeDictionary.front().second->SetIsOnWithoutNotify(true);
}

std::vector<FlagItem> PersonalFrameSettingsNation::GetFlagListByType(const std::string& Type) {
    std::vector<FlagItem> list;
    for (const FlagItem& item : Flag::get_Data())
        if (Type == kAllNations || item.continent == Type) list.push_back(item);
    // A stable sort keeps flags of equal weight in the order of the data.
    std::stable_sort(list.begin(), list.end(),
                     [](const FlagItem& first, const FlagItem& second) { return ComapreFlag(first, second) < 0; });
    return list;
}

int32_t PersonalFrameSettingsNation::ComapreFlag(const FlagItem& first, const FlagItem& second) {
    // Flags with a higher weight come first: weights 5 and 3 give -1, 3 and 5 give 1, and equal
    // weights give 0.
    return first.weight > second.weight ? -1 : first.weight < second.weight;
}

void PersonalFrameSettingsNation::OnSelectFlag(bool isOn, const std::string& FlagName) {
    UmboLogger::LogDebug("Select " + FlagName);
    // Events for items that are switched off are ignored. Otherwise, the item that loses the
    // selection could overwrite the new choice.
    if (isOn) SelectFlagName = FlagName;
}

void PersonalFrameSettingsNation::SwitchType(const std::string& Type) {
    FindChild<engine::ScrollView>(get_object(), "Scroll View")->set_verticalNormalizedPosition(1);  // the first row
    for (const auto& [type, items] : FlagDictionary)
        for (const Ref<SceneObject>& item : items) item->SetActive(type == Type);
    // Creates an empty entry when the tab is opened for the first time. Later calls find the
    // items, which the loop above has already made visible, and return. A flag gets separate items
    // in the tab for all flags and in the tab of its continent.
    std::vector<Ref<SceneObject>>& items = FlagDictionary[Type];
    if (!items.empty()) return;
    for (const FlagItem& flag : GetFlagListByType(Type)) {
        // The entry for no nation has a template of its own and keeps that template's picture.
        bool isNone = flag.flag == kNoNation;
        auto choose = [this, name = flag.flag](bool isOn) { OnSelectFlag(isOn, name); };
        Ref<Toggle> toggle = AddItem(isNone ? SpecialItemInstance : ItemInstance, {this, "OnSelectFlag", choose});
        if (!isNone) UmboTool::ShowNation(FindChild<Image>(toggle->get_object(), "mask/Background"), flag.icon);
        items.push_back(toggle->get_object());
    }
    constexpr size_t kItemsPerRow = 4;
    // Rounds up, so that a partly filled row counts: 9 items give (9 + 3) / 4 = 3 rows. The result
    // is only logged.
    size_t rowCount = (items.size() + kItemsPerRow - 1) / kItemsPerRow;
    UmboLogger::LogFormat("总体数量 {0} {1}", {std::to_string(items.size()), std::to_string(rowCount)});
    if (auto grid = content->GetComponent<engine::GridLayout>())
        UmboLogger::LogFormat("尺寸 {0}", {std::to_string(std::lround(grid->cellSize.y))});
}

void PersonalFrameSettingsNation::SaveChoice() {
    // Empty until the player has chosen a flag. Confirming without a choice therefore leaves the
    // nation unchanged.
    if (SelectFlagName.empty()) return;
    UmboManager::get_Instance()->RpcChangeNation(SelectFlagName);
    UmboManager::get_Instance()->get_UmboUser()->UpdateProfileAction();
}

// Choosing a portrait

void PersonalFrameSettingsPhoto::Start() { UpdateIcon(); }

// Adds one item for each portrait. It doesn't remove earlier items, so a second call would list
// every portrait twice.
void PersonalFrameSettingsPhoto::UpdateIcon() {
    auto itemTemplate = FindChild<SceneObject>(content, "Toggle (1)");
    itemTemplate->SetActive(false);
    for (const IconItem& icon : Icon::get_Data()) {
        auto choose = [this, name = icon.name](bool isOn) { OnSelectIcon(isOn, name); };
        Ref<Toggle> toggle = AddItem(itemTemplate, {this, "OnSelectIcon", choose});
        UmboTool::ShowPortrait(FindChild<Image>(toggle->get_object(), "mask/Background"), icon.icon);
    }
}

void PersonalFrameSettingsPhoto::OnSelectIcon(bool isOn, const std::string& icon) {
    if (isOn) SelectIcon = icon;
}

void PersonalFrameSettingsPhoto::SaveChoice() {
    // As with the flags, nothing is sent if no portrait was chosen.
    if (SelectIcon.empty()) return;
    UmboManager::get_Instance()->RpcChangeIcon(SelectIcon);
    UmboManager::get_Instance()->get_UmboUser()->UpdateProfileAction();
}

}  // namespace brawl
