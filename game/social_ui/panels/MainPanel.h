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

/// The main panel of the lobby. Shows the player's profile, and below it one of three tabs: friends, team, and search.
class SCRIPT MainPanel : public UmboUIPanel {
public:
    void Created() override;
    void Start() override;
    void Destroyed() override;

    void UpdateMyProfile();
    void RefreshRedDot();
    /// Opens the tab with users whom the player could follow.
    void GetFriendAction();
    /// Opens the tab with the player's team, if the main panel is open.
    static void OpenTeamTab();

protected:
    void OnClose() override;

private:
    enum { FriendTab, TeamTab, FindTab };

    void ToggleValueChanged(bool bState);
    void SelectTypeToggle(const Ref<engine::Toggle>& tab);
    /// Updates the label of a toggle, which depends on whether it is on.
    void UpdateToggleLabel(const Ref<engine::Toggle>& toggle);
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

/// An invisible button between the game and the main panel. A click beside the panel closes the panel
/// and this button.
class SCRIPT BlankPanel : public UmboUIPanel {
public:
    void Start() override;

private:
    void OnClickBtn();
};

/// Makes a button in the game open the main panel of the lobby. Signs the player in first if necessary. The button's
/// child "red_dot" is visible if there are unread messages.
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
    double loginDeadline = 0, nextMessageTime = 0;  // times in real seconds, while waiting for a login
};

}  // namespace brawl
