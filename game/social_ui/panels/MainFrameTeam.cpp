/*
 * Fills the team tab: a title with the number of members, a list of teammates, and a button that
 * starts a match together. `Created` finds the children, prepares the list, and subscribes to
 * changes of the team and of relations. Both events lead to `Refresh`, which sets the number of
 * rows; the list gets their content from `LoopScrollTeamData::ProvideData`. The subscriptions are
 * registered under `this`, and `Destroyed` must remove them with the same key.
 */
#include "game/social_ui/panels/MainFrameTeam.h"

#include <fmt/format.h>

#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/framework/lua/CSCallback.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/list/UserScrollItems.h"

namespace brawl {

using engine::Text;

LoopScrollTeamData::LoopScrollTeamData() = default;

void LoopScrollTeamData::ProvideData(const Ref<SceneObject>& cell, int32_t idx) {
    cell->set_name(std::to_string(idx));
    std::shared_ptr<TeammateData> teammate = Lobby()->get_UmboTeam()->GetTeammateDataByIndex(idx);
    // If the index has no teammate, the cell gets its new name but its row isn't filled.
    if (!teammate) return;
    auto row = cell->GetComponent<UmboPlayerTeamScrollItem>();
    row->SetData(teammate->userProfile);
    row->SetClickItemAction([this](const std::string& user) { OnClickItem(user); });
    row->Refresh();
}

void LoopScrollTeamData::OnClickItem(const std::string& user) {
    std::shared_ptr<TeammateData> teammate = Lobby()->get_UmboTeam()->GetTeammateData(user);
    // Ignores clicks on the player's own row, and on users who have left the team since the row
    // was filled.
    if (!teammate || user == Lobby()->GetMyAid()) return;
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    // Followed users get a conversation, which needs just the id. For others the personal panel
    // opens with their profile.
    if (Lobby()->get_UmboFriend()->CheckIsFollow(user)) {
        manager->CloseOtherPanel({"MainPanel", "MessagePanel"});
        manager->OpenPanel("MessagePanel", user);
    } else {
        manager->CloseOtherPanel({"MainPanel"});
        manager->OpenPanel("PersonalPanel", teammate->userProfile);
    }
}

void MainFrameTeam::Created() {
    Ref<SceneObject> root = get_object();
    m_teamTitle = FindChild<Text>(root, "teamtitle/Label (1)");
    m_teamInfoText = FindChild<Text>(root, "teamtitle/Label");
    m_tipsObject = FindChild<SceneObject>(root, "tips");
    m_togetherObject = FindChild<SceneObject>(root, "btn_together");
    m_togetherObject->GetComponent<engine::Button>()->onClick.AddListener(
        {this, "OnClickTogether", [] { CSCallback::CallIfDefined("OnMatchRequested", true); }});
    // Stays hidden until `Refresh` finds a teammate who is online.
    m_togetherObject->SetActive(false);
    m_teamTitle->text = UmboUIManager::GetTextFormatByKey(PanelText::NoTeam);
    m_teamInfoText->text = "";

    m_loopScrollRect = FindChild<UmboLoopScrollRect>(root, "list_Scroll View");
    auto rowTemplate = FindChild<SceneObject>(root, "list_Scroll View/Viewport/Content/tog_chatlist_tab");
    // Must happen before the template goes to the pool, because `ProvideData` expects this
    // component on the cells.
    rowTemplate->AddComponent<UmboPlayerTeamScrollItem>();
    m_loopScrollRect->prefabSource = std::make_shared<UmboLoopScrollObject>();
    m_loopScrollRect->prefabSource->InitPool(rowTemplate, m_loopScrollRect->content->get_object(), 5);
    m_loopScrollRect->dataSource = std::make_shared<LoopScrollTeamData>();
    Lobby()->get_UmboTeam()->ReplyActionTeamChange.Add([this] { Refresh(); }, this);
    // Called when a user comes online or goes offline.
    Lobby()->get_UmboFriend()->ReplyActionRelationUpdate.Add([this] { Refresh(); }, this);
}

void MainFrameTeam::Destroyed() {
    // The lobby may no longer have its models at this point, so both are checked before use.
    if (std::shared_ptr<UmboTeam> team = Lobby()->get_UmboTeam()) team->ReplyActionTeamChange.Remove(this);
    if (std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend())
        friends->ReplyActionRelationUpdate.Remove(this);
}

void MainFrameTeam::Refresh() {
    // Skips the work while the tab is hidden. Nothing is lost, because
    // `MainPanel::ToggleValueChanged` activates the frame and then calls this method.
    if (!get_object()->get_activeSelf()) return;
    int32_t count = Lobby()->get_UmboTeam()->GetTeamCount();
    m_tipsObject->SetActive(count == 0);
    m_togetherObject->SetActive(Lobby()->get_UmboTeam()->CountOnlineTeammates() > 0);
    m_teamTitle->text = UmboUIManager::GetTextFormatByKey(count ? PanelText::Team : PanelText::NoTeam);
    // With three members the text is "(3/4)"; without a team it is empty.
    m_teamInfoText->text = count ? fmt::format("({}/4)", count) : "";
    m_loopScrollRect->ChangeCountWithoutScrolling(count);
}

}  // namespace brawl
