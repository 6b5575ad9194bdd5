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

/// One map on the panel where players choose them. Whoever looks at it, with the pointer or a controller, is shown
/// more: `previewAction` sees to that.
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

/// Shows a map's picture, and below it what is known of the map.
class SCRIPT MapSelectionPreviewUI : public Component {
public:
    Ref<engine::Image> m_Image;

    void Created() override;
    SCRIPT void AssignNewPreview(Ref<engine::Sprite> tex, Ref<SingleWeaponCellUI> map);
    /// Something about that map became known.
    SCRIPT void TextUpdated(Ref<SingleWeaponCellUI> map);

private:
    Ref<engine::Text> m_InfoText;
    Ref<SingleWeaponCellUI> m_CurrentMap;
};

}  // namespace brawl
