#pragma once
#include <memory>

#include "game/social_ui/core/UmboUIPanel.h"

namespace brawl::engine {
class Button;
class Toggle;
}  // namespace brawl::engine

namespace brawl {

class MainFrameFriends;
class MainFrameSearch;
class MainFrameTeam;
class UmboUserProfile;

/// The lobby's first page: the own user on top, and below it friends, team or people to find.
class SCRIPT MainPanel : public UmboUIPanel {
public:
    void Created() override;
    void Start() override;
    void Destroyed() override;

    void UpdateMyProfile();
    void RefreshRedDot();
    /// Leads to the people one could follow.
    void GetFriendAction();
    /// Leads to the own team, if a main panel is open.
    static void ShowTeam();

protected:
    void OnClose() override;

private:
    enum { FriendTab, TeamTab, FindTab };

    void ToggleValueChanged(bool bState);
    void SelectTypeToggle(const Ref<engine::Toggle>& tab);
    /// Which of the two labels a page button shows.
    void ShowPageToggle(const Ref<engine::Toggle>& toggle);
    void SetPlayericon(const std::string& icon);
    void SetNation(const std::string& nation);
    void OnClickHeadIcon();
    void OnClickSetting();

    Ref<engine::Image> PlayerHeadIcon, NationFlag;
    Ref<engine::Text> PlayerNameText, PlayerWordsText;
    Ref<engine::Toggle> FollowPageToggle, FansPageToggle, ListToggles[3];
    Ref<SceneObject> RedDotFriendList, RedDotFollowPage, RedDotFanPage, RedDotTeamList;
    Ref<SceneObject> FrameFriendList, FrameSearch, FrameTeam;
    std::shared_ptr<UmboUserProfile> my_profile;
    Ref<MainFrameFriends> m_mainFriend;
    Ref<MainFrameSearch> m_mainSearch;
    Ref<MainFrameTeam> m_mainTeam;
};

/// Lies below the main panel and over the game: a press beside the panel closes both.
class SCRIPT BlankPanel : public UmboUIPanel {
public:
    void Start() override;

private:
    void OnClickBtn();
};

/// Makes a button of the game the way into the lobby, also for who has to sign in first. Its child "red_dot" is seen
/// while somebody's lines are unread.
class SCRIPT OpenUmboUI : public Component {
public:
    void Created() override;
    void Start() override;
    void Update() override;
    void Disabled() override;
    void Destroyed() override;

private:
    void RefreshRedDot();
    void OnClickBtn();

    Ref<engine::Button> mButton;
    Ref<SceneObject> RedDot;
    float waitsUntil = 0, saysSoAt = 0;  // real seconds; for a login
};

}  // namespace brawl
