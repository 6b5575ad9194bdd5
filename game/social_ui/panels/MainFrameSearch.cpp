/*
 * Sends searches by name and requests for recommendations to the lobby, and shows the lobby's
 * search results in a scroll view. A request doesn't change the rows itself: they follow when the
 * lobby reports a result, which calls UpdateScrollView. The results stay in the lobby, so rows
 * look them up there by index and clicks by account id. Searches and recommendations each have
 * their own timer, so one doesn't block the other.
 */
#include "game/social_ui/panels/MainFrameSearch.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/framework/util/LanguageTextComponent.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/PanelText.h"
#include "game/social_ui/core/UmboTool.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/list/UserScrollItems.h"

namespace brawl {

using engine::Button;
using engine::Text;

static const float kMinRequestInterval = 3;  // real seconds between two searches or two requests for recommendations

static void ShowTip(int textKey) { Lobby()->get_UmboChat()->ShowTips(UmboUIManager::GetTextFormatByKey(textKey)); }

LoopScrollSearchData::LoopScrollSearchData() = default;

void LoopScrollSearchData::ProvideData(const Ref<SceneObject>& cell, int32_t idx) {
    cell->set_name(std::to_string(idx));
    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    std::shared_ptr<PlayerSearch> result = friends->GetSearchDataAtIndex(idx);
    // An index without a result leaves the cell as it was, apart from its name.
    if (!result) return;
    auto row = cell->GetComponent<UmboUserBaseScrollItem>();
    row->SetData(result->GetUserProfile());
    row->SetClickItemAction([this](const std::string& user) { OnClickItem(user); });
    row->Refresh();
    std::string aid = row->GetPlayerID();
    bool canFollow = aid != Lobby()->GetMyAid() && !friends->CheckIsFollow(aid);
    // Set on each fill, because a reused cell may still show the button of another user, or none
    // after a click on follow.
    row->SwitchSubButtonMode(canFollow ? SubButtonMode::SubButtonModeFollow : SubButtonMode::SubButtonModeNone);
}

void LoopScrollSearchData::OnClickItem(const std::string& user) {
    // The click reports only the account id, so the result is looked up again. If it is no longer
    // there, the click does nothing.
    std::shared_ptr<PlayerSearch> result = Lobby()->get_UmboFriend()->GetSearchPlayerData(user);
    if (!result) return;
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    manager->CloseOtherPanel({"MainPanel"});
    manager->OpenPanel("PersonalPanel", result->GetUserProfile());
}

void MainFrameSearch::Created() {
    Ref<SceneObject> root = get_object();
    SearchInput = FindChild<engine::InputField>(root, "title/InputField");
    SearchInfo = SearchInput->placeholder->GetComponent<Text>();
    MoreButton = FindChild<Button>(root, "btn_more");
    RefreshButton = FindChild<Button>(root, "btn_refresh");
    MoreButton->get_object()->SetActive(false);
    RefreshButton->get_object()->SetActive(false);

    m_loopScrollRect = FindChild<UmboLoopScrollRect>(root, "list_Scroll View");
    auto rowTemplate = FindChild<SceneObject>(root, "list_Scroll View/Viewport/Content/tog_chatlist_tab");
    // Must be on the template before InitPool, because ProvideData expects this component on each
    // cell.
    rowTemplate->AddComponent<UmboUserBaseScrollItem>()->SwitchSubButtonMode(SubButtonMode::SubButtonModeFollow);
    m_loopScrollRect->prefabSource = std::make_shared<UmboLoopScrollObject>();
    m_loopScrollRect->prefabSource->InitPool(rowTemplate, m_loopScrollRect->content->get_object(), 5);
    m_loopScrollRect->dataSource = std::make_shared<LoopScrollSearchData>();

    SearchInput->onValueChanged.Add({this, "OnChangeValue", [this](const std::string&) { OnChangeValue(); }});
    SearchInput->onSubmit.Add({this, "OnClickSearchBtn", [this] { OnClickSearchBtn(); }});
    AddClickListener(*this, "title/btn_search", "OnClickSearchBtn", [this] { OnClickSearchBtn(); });
    RefreshButton->onClick.AddListener({this, "OnClickRefresh", [this] { OnClickRefresh(); }});
    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    friends->ReplyActionFriendSearch.Add([this] { UpdateScrollView(); }, this);
    // A changed relation affects the follow buttons, not the number of results, so the cells are
    // refreshed without a new count.
    friends->ReplyActionRelationUpdate.Add([this] { m_loopScrollRect->RefreshCells(); }, this);
}

void MainFrameSearch::Destroyed() {
    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    if (!friends) return;
    // The callbacks capture this panel, so they must be removed before it is gone.
    friends->ReplyActionFriendSearch.Remove(this);
    friends->ReplyActionRelationUpdate.Remove(this);
}

void MainFrameSearch::RefreshRecommond() {
    // Also set when this is called without a click on the button, so a click within the next three
    // seconds is refused.
    lastClickRecommondTime = Time::get_unscaledTime();
    // Must come before the new hint: if clearing the field reports a change, OnChangeValue writes
    // its own hint, which the next line then replaces.
    SearchInput->set_text("");
    SearchInfo->text = UmboUIManager::GetTextFormatByKey(PanelText::Recommended);
    MoreButton->get_object()->SetActive(false);
    RefreshButton->get_object()->SetActive(true);
    Lobby()->get_UmboFriend()->RpcServerFriendRecommend();
}

void MainFrameSearch::OnChangeValue() { SearchInfo->text = UmboUIManager::GetTextFormatByKey(PanelText::SearchByName); }

void MainFrameSearch::OnClickSearchBtn() {
    std::string name = UmboTool::RemoveOuterSpaces(SearchInput->get_text());
    if (name.empty()) return;
    // Only accepted searches set the time. After one at 10 s, a click at 13 s is still refused,
    // because the limit itself is included, and one at 13.1 s is sent. An empty name returns
    // earlier, without a tip.
    if (Time::get_unscaledTime() <= lastClickSearchTime + kMinRequestInterval)
        return ShowTip(PanelText::ClickedTooFast);
    lastClickSearchTime = Time::get_unscaledTime();
    Lobby()->get_UmboFriend()->RpcServerFriendSearchByName(name);
    if (name == Lobby()->GetMyProfile()->name)  // the results don't contain the player's own account
        Lobby()->get_UmboChat()->ShowTips(LanguageTextComponent::Translate("That's you!"));
    MoreButton->get_object()->SetActive(false);
    RefreshButton->get_object()->SetActive(false);
}

void MainFrameSearch::OnClickRefresh() {
    if (Time::get_unscaledTime() <= lastClickRecommondTime + kMinRequestInterval)
        return ShowTip(PanelText::ClickedTooFast);
    RefreshRecommond();
}

void MainFrameSearch::UpdateScrollView() {
    if (get_object()->get_activeSelf())
        m_loopScrollRect->SetTotalCount(Lobby()->get_UmboFriend()->GetSearchDataCount(), false);
}

}  // namespace brawl
