/*
 * Shows a user's profile and the list of games that this user has played. PersonalFrameInfo keeps
 * the profile passed to SetProfile and redraws everything in UpdateMyProfile, which also runs
 * whenever the user model reports a changed profile. The same frame serves the player's own
 * profile and those of others, and the account id decides which button appears. PersonalGameList
 * works independently of it and builds one row per game from a hidden template row.
 */
#include "game/social_ui/panels/PersonalFrameInfo.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/framework/util/UIExtension.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboGameEntry.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/GamePage.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/panels/PersonalPanel.h"

namespace brawl {

using engine::Button;
using engine::Image;
using engine::Text;

void PersonalFrameInfo::Created() {
    Ref<SceneObject> top = FindChild<SceneObject>(get_object(), "top"),
                     texts = FindChild<SceneObject>(top, "contentgroup");
    setting_button_ = FindChild<SceneObject>(top, "btn_setting");
    m_followBtn = FindChild<SceneObject>(top, "btn_follow");
    m_chatBtn = FindChild<SceneObject>(top, "btn_chat");
    player_head_icon = FindChild<Image>(top, "head_bg/head");
    player_name_text_ = FindChild<Text>(texts, "txt_nickname");
    player_intro_text_ = FindChild<Text>(texts, "txt_position");
    player_id_text_ = FindChild<Text>(texts, "id");
    player_count_text_ = FindChild<Text>(texts, "txt_followandfans");
    gender_icon = FindChild<Image>(texts, "txt_nickname/ico_gender");
    flag_icon = FindChild<Image>(texts, "txt_nickname/flagmask/flag");
    fans_text = FindChild<Text>(texts, "btn_follow/Text");  // the template has swapped these two names
    follow_text = FindChild<Text>(texts, "btn_fans/Text");

    // Registers each listener with this component and a name. The callbacks run only on a click,
    // so the parent panel may be set after Created, but it must be set before the settings button
    // is used.
    auto listen = [this](const Ref<SceneObject>& button, const char* key, std::function<void()> onClick) {
        button->GetComponent<Button>()->onClick.AddListener({this, key, std::move(onClick)});
    };
    listen(setting_button_, "OnClickSettings",
           [this] { parent->SwitchFrame(PersonalPanelFrameType::FrameTypeSettings); });
    listen(m_followBtn, "OnClickFollow", [this] { OnClickFollow(); });
    listen(m_chatBtn, "OnClickChat", [this] { OnClickChat(); });
    // The callback captures this component, and the second argument is the key under which
    // Destroyed removes it again. Without that removal, a later profile update would call into a
    // destroyed component.
    Lobby()->get_UmboUser()->ActionProfileUpdate.Add([this] { UpdateMyProfile(); }, this);
}

void PersonalFrameInfo::Destroyed() {
    // The user model may already be gone when the component is destroyed, for example while the
    // lobby shuts down, so it is checked first.
    if (std::shared_ptr<UmboUser> user = Lobby()->get_UmboUser()) user->ActionProfileUpdate.Remove(this);
}

void PersonalFrameInfo::SetParentPanel(const Ref<PersonalPanel>& panel) { parent = panel; }

void PersonalFrameInfo::SetProfile(const std::shared_ptr<UmboUserProfile>& profile) {
    my_profile = profile;
    UpdateMyProfile();
}

void PersonalFrameInfo::UpdateMyProfile() {
    // Profile updates can arrive before SetProfile was called. The frame then stays as it is.
    if (!my_profile) return;
    bool isOwn = my_profile->get_Aid() == Lobby()->GetMyAid();
    bool isFollowed = Lobby()->get_UmboFriend()->CheckIsFollow(my_profile->get_Aid());
    UIExtension::SetTextAutoAdaptLength(player_name_text_, isOwn ? my_profile->name : my_profile->GetViewName(),
                                        kPanelNameWidth);
    // Exactly one of the three buttons is visible: settings on the own profile, follow for a user
    // who isn't followed yet, and chat for one who is.
    setting_button_->SetActive(isOwn);
    m_followBtn->SetActive(!isOwn && !isFollowed);
    m_chatBtn->SetActive(!isOwn && isFollowed);

    // The placeholder for a missing signature appears only on the own profile. For other users an
    // empty intro stays empty.
    player_intro_text_->text = isOwn && my_profile->intro.empty()
                                   ? UmboUIManager::GetTextFormatByKey(PanelText::NoSignature)
                                   : my_profile->intro;
    player_id_text_->text = "ID:" + my_profile->get_Aid();
    std::string follows = std::to_string(my_profile->followsCount), fans = std::to_string(my_profile->fansCount);
    player_count_text_->text = UmboUIManager::GetTextFormatByKey(PanelText::FollowsAndFans, {follows, fans});
    fans_text->text = fans;
    follow_text->text = follows;
    UmboTool::ShowPortrait(player_head_icon, my_profile->icon);
    UmboTool::ShowNation(flag_icon, my_profile->nation);
    // ShowGender sets the image and also tells whether there is something to show. If it returns
    // false, the whole icon is hidden.
    gender_icon->get_object()->SetActive(UmboTool::ShowGender(gender_icon, my_profile->gender));
}

void PersonalFrameInfo::OnClickFollow() {
    Lobby()->get_UmboFriend()->RpcServerAddFollow(my_profile);
    // Hides the button at once, so that a second click can't send the request again. The chat
    // button isn't shown here. It appears with the next UpdateMyProfile, once CheckIsFollow
    // returns true.
    m_followBtn->SetActive(false);
}

void PersonalFrameInfo::OnClickChat() {
    // The id is copied before other panels are closed, so that opening the conversation no longer
    // depends on the state of this frame. MessagePanel receives it as its opening argument.
    std::string aid = my_profile->get_Aid();
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    manager->CloseOtherPanel({"MainPanel", "MessagePanel"});
    manager->OpenPanel("MessagePanel", aid);
}

// List of games

void PersonalGameList::Created() {
    m_totalTime = FindChild<Text>(get_object(), "txt_gametime");
    m_itemObject = FindChild<SceneObject>(get_object(), "Scroll View/Viewport/Content/list_tab");
    // The template stays in the list as the source for copies and must never be visible itself.
    m_itemObject->SetActive(false);
}

void PersonalGameList::SetUserData(const std::vector<std::shared_ptr<Umbo::GameEntry>>& games) {
    // Removes the rows of the previous call first, so the method can be called again with a new
    // list. The template isn't in listItems and therefore survives.
    for (const Ref<SceneObject>& row : listItems) Scene::Destroy(row);
    listItems.clear();
    int hours = 0;
    for (const std::shared_ptr<Umbo::GameEntry>& game : games) {
        Ref<SceneObject> row = Scene::Copy(m_itemObject, m_itemObject->get_parent());
        // The copy takes over the inactive state of the template, so it has to be switched on.
        row->SetActive(true);
        FindChild<Text>(row, "tab_bg/name")->text = game->name;
        FindChild<Text>(row, "tab_bg/txt_following")->text = game->GetPlayTimeContent();
        FindChild<Text>(row, "tab_bg/txt_fans")->text = game->GetLastPlayTimeContent();
        // The action captures nothing, so each row opens the same confirmation regardless of its
        // game.
        FindChild<Button>(row, "tab_bg")->onClick.AddListener({this, "OnClickOpenGame", [] {
                                                                   GamePage::OpenAfterConfirmation();
                                                               }});
        listItems.push_back(row);
        // Adds up the hours for the line with the total. Games with 3 and 5 hours give 8, and an
        // empty list gives 0.
        hours += game->GetPlayHours();
    }
    m_totalTime->text = UmboUIManager::GetTextFormatByKey(PanelText::TotalGameTime, {std::to_string(hours)});
}

}  // namespace brawl
