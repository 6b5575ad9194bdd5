#pragma once
#include <functional>
#include <memory>
#include <string>

#include "game/social_ui/list/UmboLoopScrollView.h"

namespace brawl::engine {
class Button;
class Text;
}  // namespace brawl::engine

namespace brawl {

class UmboUserProfile;

/// The button at the end of a row. Each row shows only one of them.
enum class SubButtonMode : int32_t {
    SubButtonModeNone,
    SubButtonModeFollow,
    SubButtonModeUnFollow,
    SubButtonModeJoin,
    SubButtonModeInvite,
    SubButtonModeLeave,
    SubButtonModeInvited,  ///< an icon that says that the user was invited; can't be clicked
};

enum class FriendPageType : int32_t { Follow, Fans };

/// A row that shows a user. Search results use this class directly. Derived classes add what friends and team members
/// need.
class SCRIPT UmboUserBaseScrollItem : public UmboLoopScrollViewItem {
public:
    void SetData(const std::any& data) override;
    void Refresh() override;
    void RefreshRedDot();
    void SwitchSubButtonMode(SubButtonMode btn_mode);
    SCRIPT std::string GetPlayerID() const;
    /// The action is called with the account id of the user when the player clicks the row.
    void SetClickItemAction(std::function<void(const std::string&)> action);
    void SetSubBtnAction(std::function<void(Ref<UmboUserBaseScrollItem>)> action);

    void Created() override;

protected:
    void ShowPlayState(float rowOpacity);

    std::shared_ptr<UmboUserProfile> userProfile;

private:
    void OnToggleChanged(bool is_on);
    void OnClickTeamInvite();
    void OnClickTeamAskJoin();
    void OnClickTeamLeave();
    void OnClickFollow();
    void OnClickUnfollow();
    void OnSubButtonClicked();

    Ref<engine::Text> name_txt, playing_txt, red_dot_text;
    Ref<SceneObject> playing_obj, followeachObj, red_dot;
    Ref<engine::Image> flag_img, gender_img, player_head;
    Ref<SceneObject> subButtons[7];  // by SubButtonMode
    std::function<void(const std::string&)> item_on_action;
    std::function<void(Ref<UmboUserBaseScrollItem>)> sub_btn_action_;
};

/// A row in the list of followed users or fans.
class SCRIPT UmboPlayerRelationScrollItem : public UmboUserBaseScrollItem {
public:
    void SetState(FriendPageType type);
    void Update() override;

private:
    SubButtonMode ChooseSubButtonMode() const;

    FriendPageType m_pageType = FriendPageType::Follow;
    bool isWaitingForAnswer = false;  // whether this user hasn't answered an invitation or a request yet
};

/// A row in the list of team members.
class SCRIPT UmboPlayerTeamScrollItem : public UmboUserBaseScrollItem {
public:
    void Refresh() override;
    void SetState();
};

}  // namespace brawl
