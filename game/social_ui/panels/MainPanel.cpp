/*
 * Runs the main panel of the lobby, the button behind it, and the button in the game that opens
 * it. `OpenUmboUI` opens the panel at once if the player is logged in; otherwise it asks Lua for a
 * login and polls in `Update` until the login succeeds or a deadline passes. `MainPanel::Created`
 * collects the children, and `Start` adds the three tab components and the listeners. From then
 * on, the state of the toggles decides which frame is visible, which one is refreshed, and which
 * red dots appear. The panel and `BlankPanel` close each other.
 */
#include "game/social_ui/panels/MainPanel.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboSettings.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/sdk/SdkV3d.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/MainFrameFriends.h"
#include "game/social_ui/panels/MainFrameSearch.h"
#include "game/social_ui/panels/MainFrameTeam.h"

namespace brawl {

using engine::Button;
using engine::Image;
using engine::Text;
using engine::Toggle;
using Tovakit::Ventrel3d::SdkV3d;

// Real seconds: how long the button waits for a login, when a message about this appears, and how often it is repeated.
static const float kLoginTimeout = 20, kSecondsBeforeMessage = 0.6f, kSecondsBetweenMessages = 1.7f;

// Just looks up children and sets their first state. The tab components are added later in
// `Start`, so nothing here may use `m_mainFriend`, `m_mainSearch` or `m_mainTeam`.
void MainPanel::Created() {
    Ref<SceneObject> root = get_object(), upper = FindChild<SceneObject>(root, "tween/bg/upper");
    Ref<SceneObject> middle = FindChild<SceneObject>(root, "tween/bg/middle"),
                     tabs = FindChild<SceneObject>(root, "tween/bg/bottom");
    PlayerHeadIcon = FindChild<Image>(upper, "head_bg/head");
    PlayerNameText = FindChild<Text>(upper, "name");
    NationFlag = FindChild<Image>(upper, "head_bg/flagmask/flag");
    PlayerWordsText = FindChild<Text>(upper, "playing");
    ListToggles[FriendTab] = FindChild<Toggle>(tabs, "toggle_friendlist");
    ListToggles[TeamTab] = FindChild<Toggle>(tabs, "toggle_team");
    ListToggles[FindTab] = FindChild<Toggle>(tabs, "toggle_discover");
    RedDotFriendList = FindChild<SceneObject>(tabs, "toggle_friendlist/reddot");
    RedDotTeamList = FindChild<SceneObject>(tabs, "toggle_team/reddot");
    FrameFriendList = FindChild<SceneObject>(middle, "friendlist_group");
    FrameTeam = FindChild<SceneObject>(middle, "team_group");
    FrameSearch = FindChild<SceneObject>(middle, "search_group");

    Ref<SceneObject> pages = FindChild<SceneObject>(FrameFriendList, "togglegroup");
    FollowPageToggle = FindChild<Toggle>(pages, "toggle_following");
    FansPageToggle = FindChild<Toggle>(pages, "toggle_fans");
    RedDotFollowPage = FindChild<SceneObject>(pages, "toggle_following/reddot");
    RedDotFanPage = FindChild<SceneObject>(pages, "toggle_fans/reddot");

    // The dots stay hidden until `RefreshRedDot` has asked the chat for unread messages.
    for (const auto& dot : {RedDotFriendList, RedDotFollowPage, RedDotFanPage, RedDotTeamList}) dot->SetActive(false);
    UmboUIManager::get_Instance()->IsMainPanelEnabled = true;
}

// The order matters: `UpdateMyProfile` uses `m_mainFriend`, so the tab components must exist
// before the profile is shown or its update event is subscribed to.
void MainPanel::Start() {
    m_mainFriend = FrameFriendList->AddComponent<MainFrameFriends>();
    m_mainFriend->setGetFriendFrame.Add({this, "GetFriendAction", [this] { GetFriendAction(); }});
    m_mainSearch = FrameSearch->AddComponent<MainFrameSearch>();
    m_mainTeam = FrameTeam->AddComponent<MainFrameTeam>();

    my_profile = Lobby()->GetMyProfile();
    UpdateMyProfile();
    AddClickListener(*this, "tween/bg/upper/head_bg/head", "OnClickHeadIcon", [this] { OnClickHeadIcon(); });
    AddClickListener(*this, "tween/bg/upper/btn_setting", "OnClickSetting", [this] { OnClickSetting(); });
    Lobby()->get_UmboUser()->ActionProfileUpdate.Add([this] { UpdateMyProfile(); }, this);
    UmboUIManager::get_Instance()->RefreshRedDot.Add([this] { RefreshRedDot(); }, this);

    // Happens before the listeners are added, so this first choice doesn't run
    // `ToggleValueChanged`. The loop below updates the labels itself.
    ListToggles[FriendTab]->set_isOn(true);
    for (const Ref<Toggle>& tab : ListToggles) {
        SelectTypeToggle(tab);
        tab->AddListener({this, "ToggleValueChanged", [this](bool isOn) { ToggleValueChanged(isOn); }});
    }
    for (const Ref<Toggle>& page : {FollowPageToggle, FansPageToggle}) {
        UpdateToggleLabel(page);
        // Captures `page` by value, because the loop variable is gone when the toggle changes
        // later. The dots of the two pages depend on which page is selected, so they are updated
        // too.
        page->AddListener({this, "RefreshRedDot", [this, page](bool) {
                               UpdateToggleLabel(page);
                               RefreshRedDot();
                           }});
    }
    RefreshRedDot();
    CheckNotchScreen(88);
}

void MainPanel::UpdateToggleLabel(const Ref<Toggle>& toggle) {
    FindChild<SceneObject>(toggle->get_object(), "Background/Label")->SetActive(!toggle->get_isOn());
    FindChild<SceneObject>(toggle->get_object(), "Background/Checkmark")->SetActive(toggle->get_isOn());
}

void MainPanel::UpdateMyProfile() {
    // Without a profile the panel keeps the texts and images that it has.
    if (!my_profile) return;
    PlayerNameText->text = my_profile->name;
    std::string words =
        my_profile->intro.empty() ? UmboUIManager::GetTextFormatByKey(PanelText::NoSignature) : my_profile->intro;
    UIExtension::SetTextAutoAdaptLength(PlayerWordsText, words);
    // The friends tab shows the player's profile as well, so it is updated together with the
    // header.
    m_mainFriend->UpdateMyProfile();
    SetPlayericon(my_profile->icon);
    SetNation(my_profile->nation);
}

void MainPanel::SetPlayericon(const std::string& icon) { UmboTool::ShowPortrait(PlayerHeadIcon, icon); }
void MainPanel::SetNation(const std::string& nation) { UmboTool::ShowNation(NationFlag, nation); }

// Reacts to the toggle that goes on and ignores the one that goes off, so that a change of tabs is
// handled once.
void MainPanel::ToggleValueChanged(bool bState) {
    if (!bState) return;
    // Looks for the first toggle that is on. If the team tab is on, the loop stops at 1. If none
    // is on, `chosen` becomes 3, which is past `FindTab`, and the frames stay as they are.
    int chosen = FriendTab;
    while (chosen <= FindTab && !ListToggles[chosen]->get_isOn()) ++chosen;
    if (chosen > FindTab) return;
    // The frames must be switched before the refresh below, because `MainFrameTeam::Refresh` does
    // nothing while its object is inactive.
    FrameFriendList->SetActive(chosen == FriendTab);
    FrameTeam->SetActive(chosen == TeamTab);
    FrameSearch->SetActive(chosen == FindTab);
    for (const Ref<Toggle>& tab : ListToggles) SelectTypeToggle(tab);
    if (chosen == FriendTab) {
        m_mainFriend->RefreshView();
    } else if (chosen == TeamTab) {
        // Asks the lobby for the current team, while `Refresh` already shows what is known. If the
        // team changes later, the tab's own subscription refreshes it again.
        Lobby()->get_UmboTeam()->RpcTeamGetInfo();
        m_mainTeam->Refresh();
    } else {
        m_mainSearch->RefreshRecommond();
    }
}

void MainPanel::SelectTypeToggle(const Ref<Toggle>& tab) {
    FindChild<SceneObject>(tab->get_object(), "Label")->SetActive(!tab->get_isOn());
    FindChild<SceneObject>(tab->get_object(), "Background/Checkmark")->SetActive(tab->get_isOn());
    // The dot on the friends tab depends on whether this tab is selected, so it has to follow the
    // change.
    RefreshRedDot();
}

// Shows a dot where unread messages are waiting, except on a tab or page that is already selected.
// For example, with the friends tab and its "following" page selected, an unread message from a
// fan lights up just the dot on the fans page.
void MainPanel::RefreshRedDot() {
    std::shared_ptr<UmboChat> chat = Lobby()->get_UmboChat();
    bool hasUnread = chat->HasUnreadMessage();
    RedDotFriendList->SetActive(hasUnread && !ListToggles[FriendTab]->get_isOn());
    RedDotFollowPage->SetActive(hasUnread && chat->get_HasUnreadFollowMessage() && !FollowPageToggle->get_isOn());
    RedDotFanPage->SetActive(hasUnread && chat->get_HasUnreadFanMessage() && !FansPageToggle->get_isOn());
}

// The argument is either a profile or a pair of a profile and a frame number. `std::any` keeps the
// exact type, so the receiver must ask for the same one.
static void OpenPersonalPanel(const std::any& argument) {
    UmboUIManager::get_Instance()->CloseOtherPanel({"MainPanel"});
    UmboUIManager::get_Instance()->OpenPanel("PersonalPanel", argument);
}

void MainPanel::OnClickHeadIcon() { OpenPersonalPanel(my_profile); }
void MainPanel::OnClickSetting() { OpenPersonalPanel(std::pair(my_profile, 1)); }  // frame 1: the settings

// Relies on the listener of the toggle: it calls `ToggleValueChanged`, which switches the frames
// and loads the recommended users.
void MainPanel::GetFriendAction() { ListToggles[FindTab]->set_isOn(true); }

void MainPanel::OpenTeamTab() {
    if (Ref<UmboUIPanel> panel = UmboUIManager::get_Instance()->GetPanel("MainPanel"))
        panel->GetComponent<MainPanel>()->ListToggles[TeamTab]->set_isOn(true);
}

/// Closes the main panel, together with all other panels and the button that covers the game. If there is a panel
/// beside the main panel, that panel closes first.
void MainPanel::OnClose() {
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    // Must be determined before `CloseOtherPanel` below, which closes these panels.
    bool hasPanelBeside = manager->HasPersonalPanel() || manager->HasMessagePanel();
    CloseWithAnimation("close", hasPanelBeside ? 0.2f : 0);
    manager->CloseOtherPanel({"MainPanel"});
    if (Ref<UmboUIPanel> blank = manager->GetPanel("BlankPanel")) blank->Close();
}

void MainPanel::Destroyed() {
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    // The manager can already be gone, for example when the game shuts down. Then there is nothing
    // to unsubscribe from.
    if (!manager) return;
    manager->RefreshRedDot.Remove(this);
    manager->IsMainPanelEnabled = Scene::FindAll<MainPanel>().size() > 0;  // a new main panel may already be open
    if (std::shared_ptr<UmboUser> user = Lobby()->get_UmboUser()) user->ActionProfileUpdate.Remove(this);
}

// Closing the panels

void BlankPanel::Start() {
    GetComponent<Button>()->onClick.AddListener({this, "OnClickBtn", [this] { OnClickBtn(); }});
}

void BlankPanel::OnClickBtn() {
    UmboLogger::LogDebug("关闭umbo");
    if (Ref<UmboUIPanel> main = UmboUIManager::get_Instance()->GetPanel("MainPanel")) main->Close();
    // Closing the main panel normally closes this one too, through `MainPanel::OnClose`. The check
    // avoids closing it twice, and still closes it if there was no main panel.
    if (IsOpen()) Close();
}

// Opening the panels

void OpenUmboUI::Created() { RedDot = FindChild<SceneObject>(get_object(), "red_dot"); }

void OpenUmboUI::Start() {
    RedDot->SetActive(false);
    mButton = GetComponent<Button>();
    // Returns before anything is subscribed, so an object without a button never reacts to clicks.
    if (!mButton) return UmboLogger::LogError("Need button component !!!");
    if (!GlobalSetting::EnableUmbo) get_object()->SetActive(false);
    mButton->onClick.AddListener({this, "OnClickBtn", [this] { OnClickBtn(); }});
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance())
        manager->RefreshRedDot.Add([this] { RefreshRedDot(); }, this);
    // `RefreshRedDot` is otherwise called by the manager's event, which reports later changes but
    // not the current state.
    if (Lobby()->get_HasLogin()) RefreshRedDot();  // messages may have arrived before this scene was loaded
}

void OpenUmboUI::RefreshRedDot() { RedDot->SetActive(Lobby()->get_UmboChat()->HasUnreadMessage()); }

// Opens the panel if the player is logged in. Otherwise it starts waiting and leaves the login to
// Lua; `Update` calls this method again when the login is complete. Another click while waiting
// starts the time limit anew.
void OpenUmboUI::OnClickBtn() {
    if (!GlobalSetting::EnableUmbo) return;
    if (Lobby()->get_HasLogin()) return Lobby()->OpenUI(UmboPanelType::UmboPanelTypeMain, "");
    // A value other than 0 means that a login is awaited. After a click at second 100, the
    // deadline is 120 and the first message can appear after 100.6. Unscaled time keeps running if
    // the game is paused or slowed down.
    loginDeadline = Time::get_unscaledTime() + kLoginTimeout;
    nextMessageTime = Time::get_unscaledTime() + kSecondsBeforeMessage;
    CSCallback::Get().CallWithoutSelf("OnLobbyButtonPressed");
}

/// Opens the main panel as soon as the login is complete. Gives up after a while, because the panel mustn't cover a
/// fight that has begun since then.
void OpenUmboUI::Update() {
    if (loginDeadline == 0) return;
    if (Lobby()->get_HasLogin()) {
        // Ends the waiting first, so that the panel is opened once and not again in the next
        // frame.
        loginDeadline = 0;
        OnClickBtn();
    } else if (Time::get_unscaledTime() > loginDeadline) {
        loginDeadline = 0;
        // The message appears if the SDK has a login but the lobby still has none. If the player
        // didn't sign in at all, the waiting ends silently.
        if (SdkV3d::hasLogin()) Lobby()->get_UmboChat()->ShowTipByKey(UmboText::Disconnected);
    } else if (Time::get_unscaledTime() > nextMessageTime && SdkV3d::hasLogin()) {
        nextMessageTime = Time::get_unscaledTime() + kSecondsBetweenMessages;
        Lobby()->get_UmboChat()->ShowTips(LanguageTextComponent::Translate("Connecting to the server"));
    }
}

// Forgets the click when the button is disabled. Otherwise the panel could open unexpectedly once
// the button is enabled again.
void OpenUmboUI::Disabled() { loginDeadline = 0; }

void OpenUmboUI::Destroyed() {
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance()) manager->RefreshRedDot.Remove(this);
}

}  // namespace brawl
