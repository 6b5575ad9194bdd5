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

/// What can be done with the user of a row. Of these, it shows one.
enum class SubButtonMode : int32_t {
    SubButtonModeNone,
    SubButtonModeFollow,
    SubButtonModeUnFollow,
    SubButtonModeJoin,
    SubButtonModeInvite,
    SubButtonModeLeave,
    SubButtonModeInvited,  ///< a mark, not a button
};

enum class FriendPageType : int32_t { Follow, Fans };

/// A row that shows a user: people found, as it is; friends and team with what they add below.
class SCRIPT UmboUserBaseScrollItem : public UmboLoopScrollViewItem {
public:
    void SetData(const std::any& data) override;
    void Refresh() override;
    void RefreshRedDot();
    void SwitchSubButtonMode(SubButtonMode btn_mode);
    SCRIPT std::string GetPlayerID() const;
    /// Called with the user's account id when the row is chosen.
    void SetClickItemAction(std::function<void(const std::string&)> action);
    void SetSubBtnAction(std::function<void(Ref<UmboUserBaseScrollItem>)> action);

    void Created() override;

protected:
    void ShowPlayState(float alpha);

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
    Ref<SceneObject> subButtons[7];  // by mode
    std::function<void(const std::string&)> item_on_action;
    std::function<void(Ref<UmboUserBaseScrollItem>)> sub_btn_action_;
};

/// Somebody followed, or a fan.
class SCRIPT UmboPlayerRelationScrollItem : public UmboUserBaseScrollItem {
public:
    void SetState(FriendPageType type);
    void Update() override;

private:
    SubButtonMode ChooseButton() const;

    FriendPageType m_pageType = FriendPageType::Follow;
    bool isWaiting = false;  // for an answer of this user
};

/// A member of the own team.
class SCRIPT UmboPlayerTeamScrollItem : public UmboUserBaseScrollItem {
public:
    void Refresh() override;
    void SetState();
};

}  // namespace brawl
