/*
 * Declares the component behind the search tab, with its input field, buttons and user list, and
 * the data source that fills the list's cells by index. `MainPanel` adds the component and calls
 * `RefreshRecommond` when the tab is chosen.
 */
#pragma once
#include <memory>

#include "game/social_ui/list/UmboLoopScrollData.h"
#include "game/social_ui/list/UmboLoopScrollRect.h"

namespace brawl::engine {
class Button;
class InputField;
class Text;
}  // namespace brawl::engine

namespace brawl {

class LoopScrollSearchData : public UmboLoopScrollData {
public:
    LoopScrollSearchData();
    void ProvideData(const Ref<SceneObject>& cell, int32_t idx) override;

private:
    void OnClickItem(const std::string& user);
};

/// Shows users that the lobby recommends, and searches for users by name.
class SCRIPT MainFrameSearch : public Component {
public:
    void Created() override;
    void Destroyed() override;

    void RefreshRecommond();

private:
    void UpdateScrollView();
    void OnChangeValue();
    void OnClickSearchBtn();
    void OnClickRefresh();

    Ref<UmboLoopScrollRect> m_loopScrollRect;
    Ref<engine::InputField> SearchInput;
    Ref<engine::Text> SearchInfo;
    Ref<engine::Button> MoreButton, RefreshButton;
    // Starting at -100 makes the time since the "last click" large from the beginning: at second 3
    // it is 103.
    double lastClickRecommondTime = -100, lastClickSearchTime = -100;  // real seconds
};

}  // namespace brawl
