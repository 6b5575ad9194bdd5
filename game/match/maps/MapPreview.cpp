#include "game/match/maps/MapPreview.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/match/maps/SingleMapUI.h"

namespace brawl {

// --- The cell

/// Returns the author of a built-in map. For custom maps, the result is empty, because they don't store their author.
static std::string GetMapAuthor(const SingleMapUI& map) {
    return map.MapTypeEnum == MapType::Osterhavn ? "OSTERHAVN" : "";
}

static std::string GetMapDate(const SingleMapUI& map) {
    if (map.MapTypeEnum == MapType::Osterhavn) return "2017/09/27";
    return map.MapTypeEnum == MapType::CustomFolder ? "Map" : map.DateTime;
}

void SingleWeaponCellUI::Init(std::shared_ptr<SingleMapUI> map, PreviewAction previewAction) {
    if (!map) engine::NullReference::Throw(typeid(SingleMapUI));
    mapIndex = map->MapIndex;
    mapName = map->MapName;
    description = map->Description;
    author = GetMapAuthor(*map);
    dateTime = GetMapDate(*map);
    m_PreviewAction = std::move(previewAction);
}

std::string SingleWeaponCellUI::get_MapIndex() { return mapIndex; }
std::string SingleWeaponCellUI::get_MapName() { return mapName; }
std::string SingleWeaponCellUI::get_Description() { return description; }
std::string SingleWeaponCellUI::get_Author() { return author; }
std::string SingleWeaponCellUI::get_DateTime() { return dateTime; }

void SingleWeaponCellUI::OnPointerEnter(engine::PointerEventRef) { m_PreviewAction(this); }
void SingleWeaponCellUI::OnPointerExit(engine::PointerEventRef) {}
void SingleWeaponCellUI::OnSelect() { m_PreviewAction(this); }
void SingleWeaponCellUI::OnDeselect() {}

// --- The preview

void MapSelectionPreviewUI::Created() { m_InfoText = GetComponentInChildren<engine::Text>(); }

/// Translates the text again, because the language may have changed while the menu was closed.
void MapSelectionPreviewUI::Enabled() { TextUpdated(m_CurrentMap); }

void MapSelectionPreviewUI::AssignNewPreview(Ref<engine::Sprite> tex, Ref<SingleWeaponCellUI> map) {
    m_CurrentMap = map;
    if (m_Image) {
        m_Image->color = Color(1, 1, 1, tex ? 1 : 0.07f);
        m_Image->sprite = tex;
    }
    TextUpdated(map);
}

void MapSelectionPreviewUI::TextUpdated(Ref<SingleWeaponCellUI> map) {
    if (!m_InfoText || !map || map != m_CurrentMap) return;
    const bool isCustomMap = map->get_Author().empty();  // names of custom maps aren't translated
    std::string info;
    for (const std::string& line : {map->get_MapName(), map->get_Author(), map->get_Description(), map->get_DateTime()})
        if (!line.empty())
            info += (info.empty() ? "" : "\n") + (isCustomMap ? line : LanguageTextComponent::Translate(line));
    m_InfoText->richText = !isCustomMap;  // players may type tags into the names of their maps
    m_InfoText->text = info;
}

}  // namespace brawl
