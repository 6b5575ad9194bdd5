#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"
#include "game/match/maps/MapWrapper.h"

namespace brawl {

namespace engine {
class Text;
}  // namespace engine

class MapSelectionPreviewUI;
class SingleMapUI;

/// An entry in the list from which players choose a map. Despite its name, this class has nothing to do with weapons.
/// When the player points at the entry or selects it, it calls "previewAction", which shows details about the map.
class SCRIPT SingleWeaponCellUI : public Component, public engine::PointerHover, public engine::Selection {
public:
    using PreviewAction = Callback<Ref<SingleWeaponCellUI>>;

    SCRIPT void Init(std::shared_ptr<SingleMapUI> map, PreviewAction previewAction);
    SCRIPT std::string get_MapIndex();
    SCRIPT std::string get_MapName();
    SCRIPT std::string get_Description();
    SCRIPT std::string get_Author();
    SCRIPT std::string get_DateTime();

    void OnPointerEnter(engine::PointerEventRef event) override;
    void OnPointerExit(engine::PointerEventRef event) override;
    void OnSelect() override;
    void OnDeselect() override;

private:
    std::string mapIndex, mapName, description, author, dateTime;
    PreviewAction m_PreviewAction;
};

/// Shows the picture of a map, and below it the map's name, author, description and date.
class SCRIPT MapSelectionPreviewUI : public Component {
public:
    Ref<engine::Image> m_Image;

    void Created() override;
    void Enabled() override;
    SCRIPT void AssignNewPreview(Ref<engine::Sprite> tex, Ref<SingleWeaponCellUI> map);
    /// Updates the text if "map" is the map that is currently shown.
    SCRIPT void TextUpdated(Ref<SingleWeaponCellUI> map);

private:
    Ref<engine::Text> m_InfoText;
    Ref<SingleWeaponCellUI> m_CurrentMap;
};

}  // namespace brawl
