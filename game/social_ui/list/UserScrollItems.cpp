/*
 * Fills list rows that show one user each, and sends the clicks on them to the lobby or to
 * callbacks. Created looks up the child objects; then a list sets the data, calls Refresh and adds
 * extras such as unread messages or the play state. Refresh hides these extras, so it has to run
 * before them. Rows are reused for other users, so each fill must replace what the previous user
 * left. Derived classes choose the button at the end of the row.
 */
#include "game/social_ui/list/UserScrollItems.h"

#include <stdexcept>
#include <utility>

#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/UmboTool.h"

namespace brawl {

using engine::Button;
using engine::Image;
using engine::Text;
using engine::Toggle;
using enum SubButtonMode;

static const float kNameWidth = 200;
static const int kTeamSize = 4;
/// Rows of offline users are paler, but still readable.
static const float kOfflineAlpha = 0.68f;

void UmboUserBaseScrollItem::Created() {
    Ref<SceneObject> root = get_object();
    name_txt = FindChild<Text>(root, "name");
    playing_txt = FindChild<Text>(root, "playing");
    playing_obj = FindChild<SceneObject>(root, "playing");
    followeachObj = FindChild<SceneObject>(root, "head_bg/ico_followeach");
    flag_img = FindChild<Image>(root, "head_bg/flagmask/flag");
    gender_img = FindChild<Image>(root, "name/ico_gender");
    player_head = FindChild<Image>(root, "head_bg/head");
    red_dot = FindChild<SceneObject>(root, "amount_msg");
    red_dot_text = FindChild<Text>(root, "amount_msg/Text");

    // Stores the object in the slot of its mode and, if there is a key, makes it clickable. A
    // missing button leaves its slot null and is skipped later. No call fills the slot of
    // SubButtonModeNone, so that mode shows nothing.
    auto bind = [&](SubButtonMode mode, const char* name, const char* key, void (UmboUserBaseScrollItem::*clicked)()) {
        Ref<SceneObject>& button = subButtons[static_cast<int>(mode)];
        button = FindChild<SceneObject>(root, name);
        if (key && button)
            button->GetComponent<Button>()->onClick.AddListener({this, key, [this, clicked] { (this->*clicked)(); }});
    };
    bind(SubButtonModeFollow, "btn_follow", "OnClickFollow", &UmboUserBaseScrollItem::OnClickFollow);
    bind(SubButtonModeUnFollow, "btn_unfollow", "OnClickUnfollow", &UmboUserBaseScrollItem::OnClickUnfollow);
    bind(SubButtonModeJoin, "btn_join", "OnClickTeamAskJoin", &UmboUserBaseScrollItem::OnClickTeamAskJoin);
    bind(SubButtonModeInvite, "btn_invite", "OnClickTeamInvite", &UmboUserBaseScrollItem::OnClickTeamInvite);
    bind(SubButtonModeLeave, "btn_leave", "OnClickTeamLeave", &UmboUserBaseScrollItem::OnClickTeamLeave);
    bind(SubButtonModeInvited, "ico_invited", nullptr, nullptr);
    GetComponent<Toggle>()->AddListener({this, "OnToggleChanged", [this](bool is_on) { OnToggleChanged(is_on); }});
}

// The pointer form of any_cast returns null on a wrong type instead of throwing. The row then has
// no user: Refresh does nothing and GetPlayerID returns an empty string.
void UmboUserBaseScrollItem::SetData(const std::any& data) {
    const auto* profile = std::any_cast<std::shared_ptr<UmboUserProfile>>(&data);
    userProfile = profile ? *profile : nullptr;
    if (!userProfile) UmboLogger::LogError("Error on data type");
    UmboLoopScrollViewItem::SetData(data);
    GetComponent<Toggle>()->SetIsOnWithoutNotify(false);  // the previous user of this cell may have been selected
}

void UmboUserBaseScrollItem::Refresh() {
    if (!userProfile) return;
    UIExtension::SetTextAutoAdaptLength(name_txt, userProfile->GetViewName(), kNameWidth);
    UmboTool::ShowPortrait(player_head, userProfile->icon);
    flag_img->get_object()->SetActive(UmboTool::ShowNation(flag_img, userProfile->nation));
    gender_img->get_object()->SetActive(UmboTool::ShowGender(gender_img, userProfile->gender));
    followeachObj->SetActive(Lobby()->get_UmboFriend()->CheckIsFriend(GetPlayerID()));
    // Both stay hidden in search results, which call neither ShowPlayState nor RefreshRedDot.
    playing_obj->SetActive(false);
    red_dot->SetActive(false);
}

void UmboUserBaseScrollItem::RefreshRedDot() {
    int unread = Lobby()->get_UmboChat()->GetConversation(GetPlayerID())->GetUnreadMessageNum();
    red_dot->SetActive(unread != 0);
    // Shows at most 99, so 150 unread messages also appear as 99.
    red_dot_text->text = std::to_string(std::min(unread, 99));
}

// Hides all buttons first, so that at most one remains visible. The number of the mode is the
// index: SubButtonModeInvite is 4 and shows subButtons[4]. A value outside 0 to 6 throws, with all
// buttons already hidden.
void UmboUserBaseScrollItem::SwitchSubButtonMode(SubButtonMode btn_mode) {
    int chosen = static_cast<int>(btn_mode);
    for (const Ref<SceneObject>& button : subButtons)
        if (button) button->SetActive(false);
    if (chosen < 0 || chosen >= static_cast<int>(std::size(subButtons)))
        throw std::invalid_argument("This btn_mode is not implments");
    if (subButtons[chosen]) subButtons[chosen]->SetActive(true);
}

std::string UmboUserBaseScrollItem::GetPlayerID() const { return userProfile ? userProfile->get_Aid() : ""; }

void UmboUserBaseScrollItem::SetClickItemAction(std::function<void(const std::string&)> action) {
    item_on_action = std::move(action);
}

void UmboUserBaseScrollItem::SetSubBtnAction(std::function<void(Ref<UmboUserBaseScrollItem>)> action) {
    sub_btn_action_ = std::move(action);
}

// Needs a user, so both callers check userProfile first. The opacity is set for online users too,
// because the row may still be pale from an offline one.
void UmboUserBaseScrollItem::ShowPlayState(float rowOpacity) {
    playing_obj->SetActive(true);
    playing_txt->text = userProfile->GetPlayStateString();
    GetComponent<engine::CanvasGroup>()->alpha = rowOpacity;
}

/// Called when the player clicks the row. Switches the toggle off again, so that the next click on the same row also
/// counts.
void UmboUserBaseScrollItem::OnToggleChanged(bool is_on) {
    if (!is_on) return;
    // Without notification, because this method is itself the listener of the toggle.
    GetComponent<Toggle>()->SetIsOnWithoutNotify(false);
    if (item_on_action && userProfile) item_on_action(userProfile->get_Aid());
}

void UmboUserBaseScrollItem::OnClickTeamInvite() {
    std::shared_ptr<UmboTeam> team = Lobby()->get_UmboTeam();
    team->RpcTeamInvite(GetPlayerID());
    // Uses what the team knows directly after the request. Without a valid invitation, the button
    // stays and can be clicked again.
    SwitchSubButtonMode(team->HasValidSelfInvite(GetPlayerID()) ? SubButtonModeInvited : SubButtonModeInvite);
}

void UmboUserBaseScrollItem::OnClickTeamAskJoin() {
    if (!userProfile) return;
    Lobby()->get_UmboTeam()->RpcTeamAskJoin(userProfile->get_playingTeamId(), GetPlayerID());
    SwitchSubButtonMode(SubButtonModeNone);
}

void UmboUserBaseScrollItem::OnClickTeamLeave() {
    Lobby()->get_UmboTeam()->RpcTeamLeave();
    SwitchSubButtonMode(SubButtonModeNone);
}

// Hides the button without waiting for an answer, so that a second click can't repeat the request.
// Then calls the optional callback, which the team buttons don't do.
void UmboUserBaseScrollItem::OnClickFollow() {
    if (!userProfile) return;
    Lobby()->get_UmboFriend()->RpcServerAddFollow(userProfile);
    SwitchSubButtonMode(SubButtonModeNone);
    OnSubButtonClicked();
}

void UmboUserBaseScrollItem::OnClickUnfollow() {
    if (!userProfile) return;
    Lobby()->get_UmboFriend()->RpcServerUnFollow(GetPlayerID());
    SwitchSubButtonMode(SubButtonModeNone);
    OnSubButtonClicked();
}

void UmboUserBaseScrollItem::OnSubButtonClicked() {
    if (sub_btn_action_) sub_btn_action_(this);
}

// Rows of followed users and fans

void UmboPlayerRelationScrollItem::SetState(FriendPageType type) {
    // Kept even if there is no user, because Update passes it to SetState again.
    m_pageType = type;
    if (!userProfile) return;
    ShowPlayState(userProfile->is_online ? 1 : kOfflineAlpha);
    SwitchSubButtonMode(ChooseSubButtonMode());
}

// Needs a user. Fans can only be followed back, and get no button if they are already followed or
// friends. For followed users, the choice depends on both teams.
SubButtonMode UmboPlayerRelationScrollItem::ChooseSubButtonMode() const {
    std::string aid = GetPlayerID();
    if (m_pageType != FriendPageType::Follow)
        return userProfile->is_friend || userProfile->is_follow ? SubButtonModeNone : SubButtonModeFollow;
    if (!userProfile->is_online || !Lobby()->get_UmboFriend()->CheckIsFollow(aid)) return SubButtonModeNone;

    std::shared_ptr<UmboTeam> team = Lobby()->get_UmboTeam();
    int otherMembers = team->CountOnlineTeammates();
    bool otherHasTeam = userProfile->get_hasValidTeamMembers();
    // Joining is offered only while the player has no online teammates and no valid request to
    // this user.
    if (otherHasTeam) return otherMembers > 0 || team->HasValidSelfEnquire(aid) ? SubButtonModeNone : SubButtonModeJoin;
    // The player counts too: with 3 online teammates, 3 + 1 reaches 4 and the team is full; with
    // 2, there is still room.
    if (otherMembers + 1 >= kTeamSize) return SubButtonModeNone;
    return team->HasValidSelfInvite(aid) ? SubButtonModeInvited : SubButtonModeInvite;
}

/// Updates the button when an invitation or request has expired, because no event reports this.
void UmboPlayerRelationScrollItem::Update() {
    std::shared_ptr<UmboTeam> team = Lobby()->get_UmboTeam();
    bool isWaitingNow = team->HasValidSelfInvite(GetPlayerID()) || team->HasValidSelfEnquire(GetPlayerID());
    // Compares with the previous call. Only a change from waiting to not waiting chooses the
    // button again; otherwise the row isn't touched.
    if (std::exchange(isWaitingForAnswer, isWaitingNow) && !isWaitingNow) SetState(m_pageType);
}

// Rows of team members

void UmboPlayerTeamScrollItem::Refresh() {
    // Must come first, because it hides the play state that SetState shows again.
    UmboUserBaseScrollItem::Refresh();
    SetState();
}

void UmboPlayerTeamScrollItem::SetState() {
    if (!userProfile) return;
    ShowPlayState(1);
    if (GetPlayerID() == Lobby()->GetMyAid())
        SwitchSubButtonMode(SubButtonModeLeave);
    else
        SwitchSubButtonMode(Lobby()->get_UmboFriend()->CheckIsFollow(GetPlayerID()) ? SubButtonModeNone
                                                                                    : SubButtonModeFollow);
}

}  // namespace brawl
