/*
 * Shows followed users or fans in one scroll view and loads them page by page. The data source
 * reads the users from the lobby's lists and itself keeps only the selected page and two flags, so
 * a tab change is SetPageType followed by RefreshView, which returns to the top and may request
 * the first page again. Replies from the lobby arrive as callbacks, which update the rows but keep
 * the scroll position. Created must build the data source before it selects a page, and Destroyed
 * removes the callbacks.
 */
#include "game/social_ui/panels/MainFrameFriends.h"

#include <fmt/format.h>

#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/console/Log.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/social_ui/core/FindChild.h"
#include "game/social_ui/core/Lobby.h"
#include "game/social_ui/core/UmboUIManager.h"
#include "game/social_ui/list/UmboLoopScrollRect.h"

namespace brawl {

using engine::Log;
using engine::Text;
using engine::Toggle;

static const int kRowsBeforeEnd = 3;  // number of rows before the end of the list at which the next page is requested
static const float kMinRefreshInterval = 3;  // real seconds between two requests for the same page
static const int kMaxRowsWithHint = 5;
static const float kTabButtonsHeight = 50, kRowHeight = 73;    // heights, including the gap below
static const float kHintHeight = 190, kHintButtonHeight = 54;  // heights of the hint to find friends, and of its button

// The users in the friends list

LoopScrollFriendData::LoopScrollFriendData() = default;
FriendPageType LoopScrollFriendData::get_pageType() const { return pageType; }

// Clears both flags, so the first position reported for the new page can only set them, not send a
// request.
void LoopScrollFriendData::SetPageType(FriendPageType type) {
    pageType = type;
    isPageEndChange = isPageStartChange = false;
}

static const std::vector<std::shared_ptr<PlayerRelation>>& GetUserList(FriendPageType type) {
    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    return type == FriendPageType::Fans ? friends->GetFansList() : friends->GetFollowsList();
}

int32_t LoopScrollFriendData::GetPageFriendCount() const { return static_cast<int32_t>(GetUserList(pageType).size()); }

// An index outside the list gives null, and ProvideData then leaves the cell as it was, apart from
// its name.
std::shared_ptr<PlayerRelation> LoopScrollFriendData::GetData(int32_t idx) const {
    return idx >= 0 && idx < GetPageFriendCount() ? GetUserList(pageType)[idx] : nullptr;
}

void LoopScrollFriendData::ProvideData(const Ref<SceneObject>& cell, int32_t idx) {
    cell->set_name(std::to_string(idx));
    std::shared_ptr<PlayerRelation> entry = GetData(idx);
    if (!entry) return;
    auto row = cell->GetComponent<UmboPlayerRelationScrollItem>();
    row->SetData(entry->GetUserProfile());
    row->SetClickItemAction([this](const std::string& player_id) { OnClickItem(player_id); });
    // The order matters: these calls read the user set by SetData, and Refresh hides the red dot
    // and the play state, which the next two calls can show again.
    row->Refresh();
    row->RefreshRedDot();
    row->SetState(pageType);
}

void LoopScrollFriendData::RequestUserPage(bool fromStart) const {
    if (pageType == FriendPageType::Fans)
        Lobby()->get_UmboFriend()->RpcRequestGetPagedFans(fromStart);
    else
        Lobby()->get_UmboFriend()->RpcRequestGetPagedFollows(fromStart);
}

void LoopScrollFriendData::UpdateItemChange(int32_t itemTypeStart, int32_t itemTypeEnd) {
    // The flag prevents repeated requests while the player stays near the end. With 20 users,
    // triggerRow is 17: an end of 18 sends the request if the flag is set and clears it, 17
    // changes nothing, and 16 sets it again. If the list grows to 40 users, triggerRow becomes 37,
    // so an end of 18 then sets the flag too.
    int32_t triggerRow = GetPageFriendCount() - kRowsBeforeEnd;
    if (isPageEndChange && itemTypeEnd > triggerRow) {
        isPageEndChange = false;
        engine::Log::Warning("UpdateItemChange page end change false");
        RequestUserPage(false);
    } else if (!isPageEndChange && itemTypeEnd < triggerRow) {
        isPageEndChange = true;
        engine::Log::Warning("UpdateItemChange page end change true");
    }
    // The same at the top: a start at row 0 to 2 requests the first page again, but only after the
    // start has been at row 4 or later.
    if (isPageStartChange && itemTypeStart < kRowsBeforeEnd) {
        isPageStartChange = false;
        engine::Log::Warning("UpdateItemChange page start change false");
        RequestUserPage(true);
    } else if (!isPageStartChange && itemTypeStart > kRowsBeforeEnd) {
        isPageStartChange = true;
        engine::Log::Warning("UpdateItemChange page start change true");
    }
}

void LoopScrollFriendData::OnClickItem(const std::string& player_id) {
    Ref<UmboUIManager> manager = UmboUIManager::get_Instance();
    manager->CloseOtherPanel({"MainPanel", "MessagePanel"});
    manager->OpenPanel("MessagePanel", player_id);
}

// The lists of followed users and fans

void MainFrameFriends::Created() {
    Ref<SceneObject> root = get_object();
    FollowingText1 = FindChild<Text>(root, "togglegroup/toggle_following/Background/Label");
    FollowingText2 = FindChild<Text>(root, "togglegroup/toggle_following/Background/Checkmark/Label");
    FansText1 = FindChild<Text>(root, "togglegroup/toggle_fans/Background/Label");
    FansText2 = FindChild<Text>(root, "togglegroup/toggle_fans/Background/Checkmark/Label");
    m_frameEmptyObject = FindChild<SceneObject>(root, "Empty");
    m_frameEmptyObject->SetActive(false);

    std::shared_ptr<UmboFriends> friends = Lobby()->get_UmboFriend();
    friends->ReplyActionRelationUpdate.Add([this] { UpdateScrollView(); }, this);
    Lobby()->get_UmboTeam()->ReplyActionUpdateRelationView.Add([this] { RefreshShow(); }, this);
    UmboUIManager::get_Instance()->RefreshRedDot.Add([this] { UpdateScrollView(); }, this);
    AddClickListener(*this, "Empty/btn_setting", "Friends", [this] { setGetFriendFrame(); });
    auto listen = [this, root](const char* path, FriendPageType type) {
        FindChild<Toggle>(root, path)->AddListener({this, "Switch", [this, type](bool isOn) {
                                                        // The toggle that goes off may report its change
                                                        // too; only the one that goes on selects a page.
                                                        if (!isOn) return;
                                                        // The page must be set first, because RefreshView
                                                        // uses it to choose the request, its timer and the
                                                        // row count.
                                                        SwitchDataSource(type);
                                                        RefreshView();
                                                    }});
    };
    listen("togglegroup/toggle_following", FriendPageType::Follow);
    listen("togglegroup/toggle_fans", FriendPageType::Fans);

    m_loopScrollRect = FindChild<UmboLoopScrollRect>(root, "list_Scroll View");
    auto rowTemplate = FindChild<SceneObject>(root, "list_Scroll View/Viewport/Content/tog_chatlist_tab");
    // Added before InitPool, because ProvideData expects this component on each cell made from the
    // template.
    rowTemplate->AddComponent<UmboPlayerRelationScrollItem>();
    m_loopScrollRect->prefabSource = std::make_shared<UmboLoopScrollObject>();
    m_loopScrollRect->prefabSource->InitPool(rowTemplate, m_loopScrollRect->content->get_object(), 5);
    m_loopScrollRect->dataSource = m_loopScrolData = std::make_shared<LoopScrollFriendData>();
    SwitchDataSource(FriendPageType::Follow);

    friends->OnOpenFriendUI();
    friends->RpcRequestGetPagedFans(true);
    // Starts the interval for both lists, so a click on a tab within the next three seconds
    // doesn't send another request.
    lastFollowRefreshTime = lastFanRefreshTime = Time::get_unscaledTime();
    UpdateScrollView();
}

void MainFrameFriends::Destroyed() {
    // The callbacks capture this panel, so they must not outlive it. Each owner is checked first,
    // in case it is already gone.
    if (Ref<UmboUIManager> manager = UmboUIManager::get_Instance()) manager->RefreshRedDot.Remove(this);
    if (auto friends = Lobby()->get_UmboFriend()) friends->ReplyActionRelationUpdate.Remove(this);
    if (auto team = Lobby()->get_UmboTeam()) team->ReplyActionUpdateRelationView.Remove(this);
}

void MainFrameFriends::SwitchDataSource(FriendPageType ds_type) { m_loopScrolData->SetPageType(ds_type); }

/// Shows the hint to find friends if there are only a few rows. It is centered in the free space below them. On a touch
/// screen, the rows are larger, so there may only be space for the button, or not even for that.
void MainFrameFriends::UpdateEmptyListHint() {
    int32_t count = m_loopScrolData->GetPageFriendCount();
    Ref<engine::Rectangle> place = m_frameEmptyObject->GetComponent<engine::Rectangle>();
    // With 2 rows, this gives -50 - 2 * 73 = -196. If the height read below is then 150, the faces
    // are hidden because they need 190, but the button still fits because it needs only 54. The
    // size must be read after this change.
    place->sizeDelta.y = -kTabButtonsHeight - kRowHeight * static_cast<float>(count);
    float freeHeight = place->get_size().y;
    FindChild<SceneObject>(m_frameEmptyObject, "faces")->SetActive(freeHeight >= kHintHeight);
    m_frameEmptyObject->SetActive(count < kMaxRowsWithHint && freeHeight >= kHintButtonHeight &&
                                  m_loopScrolData->get_pageType() == FriendPageType::Follow);
}

void MainFrameFriends::RefreshView() {
    UmboLogger::LogDebug("MainFrameFriends.RefreshView");
    UpdateEmptyListHint();
    // A reference, so that the new time is stored for the selected page and the other page keeps
    // its own interval.
    double& last = m_loopScrolData->get_pageType() == FriendPageType::Fans ? lastFanRefreshTime : lastFollowRefreshTime;
    if (Time::get_unscaledTime() > last + kMinRefreshInterval) {
        last = Time::get_unscaledTime();
        m_loopScrolData->RequestUserPage(true);
    }
    m_loopScrollRect->SetTotalCount(m_loopScrolData->GetPageFriendCount(), false);
}

void MainFrameFriends::UpdateScrollView() {
    if (!get_object()->get_activeSelf()) return;
    UpdateEmptyListHint();
    m_loopScrollRect->ChangeCountWithoutScrolling(m_loopScrolData->GetPageFriendCount());
    UpdateMyProfile();
}

void MainFrameFriends::RefreshShow() {
    if (!get_object()->get_activeSelf()) return;
    UpdateScrollView();
    UmboLogger::LogDebug("更新完成");
}

void MainFrameFriends::UpdateMyProfile() {
    std::shared_ptr<UmboUserProfile> profile = Lobby()->GetMyProfile();
    if (!profile) return;
    int32_t online = Lobby()->get_UmboFriend()->GetFollowOnlineCount();
    UmboLogger::LogDebug("follow:" + std::to_string(online));
    // Each tab has two labels, one of them inside the checkmark, so both get the same text, for
    // example (3/12) for 3 users online and 12 followed.
    FollowingText1->text = FollowingText2->text = fmt::format("({}/{})", online, profile->followsCount);
    FansText1->text = FansText2->text = fmt::format("({})", profile->fansCount);
}

}  // namespace brawl
