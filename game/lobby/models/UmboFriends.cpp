/*
 * Keeps the lists of followed users and fans in step with the lobby, and holds the results of user
 * searches. Requests go out through UmboPelLobby, and the OnPelLobby methods put the answers and
 * notifications into the lists. A user can be in both lists with separate profile objects, so a
 * change of the relation has to be written to both, and the affected list sorted again. Update
 * must be called regularly, because it repeats requests that may be lost.
 * ReplyActionRelationUpdate and ReplyActionFriendSearch tell listeners that there is something new
 * to show.
 */
#include "game/lobby/models/UmboFriends.h"

#include <algorithm>
#include <utility>

#include "common/common.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "relation/relation.pb.h"
#include "user/user.pb.h"

namespace brawl {

const int32_t UmboFriends::QueryLimit = 20;
const int32_t UmboFriends::RecommandCount = 10;
const int32_t UmboFriends::GetPageCount = 10;
const int32_t UmboFriends::GetBatchSize = 10;

namespace {

// Also used as the shortest pause between two updates of the fan and friend numbers.
constexpr std::chrono::seconds kAnswerTimeout{10};

std::vector<std::shared_ptr<PlayerRelation>> MakeEntries(const LobbyUsers& users) {
    std::vector<std::shared_ptr<PlayerRelation>> entries;
    for (const common::ClientInfo& userInfo : users) entries.push_back(std::make_shared<PlayerRelation>(userInfo));
    return entries;
}

}  // namespace

UmboFriends::UmboFriends(UmboManager* manager) : manager_(manager) {}

void UmboFriends::Destroy() {
    fans.Clear();
    follows.Clear();
    // The fans are already cleared here, so this looks up no conversations and only resets the
    // search results and cursors.
    OnOpenFriendUI();
    // Without a job id, Update requests the user lists again as soon as the timeout since the last
    // request has passed.
    currentBatchJobId.clear();
    pendingRequests.clear();
}

void UmboFriends::OnOpenFriendUI() {
    ClearFansWithoutUnreadMessages();
    ListSearchData.clear();
    followsNextCursor = fansNextCursor = queryNextCursor = recommendNextCursor = 0;
}

// Lists of users

const std::vector<std::shared_ptr<PlayerRelation>>& UmboFriends::GetFansList() const { return fans.GetSortedUsers(); }
const std::vector<std::shared_ptr<PlayerRelation>>& UmboFriends::GetFollowsList() const {
    return follows.GetSortedUsers();
}
int32_t UmboFriends::GetFollowOnlineCount() const { return follows.CountOnlineUsers(); }
int32_t UmboFriends::GetFansOnlineCount() const { return fans.CountOnlineUsers(); }
int32_t UmboFriends::GetSearchDataCount() const { return static_cast<int32_t>(ListSearchData.size()); }

std::shared_ptr<PlayerSearch> UmboFriends::GetSearchDataAtIndex(int32_t index) const {
    return index >= 0 && index < GetSearchDataCount() ? ListSearchData[index] : nullptr;
}

std::shared_ptr<PlayerSearch> UmboFriends::GetSearchPlayerData(const std::string& accountId) const {
    const auto found =
        std::ranges::find_if(ListSearchData, [&](const auto& user) { return user->get_ID() == accountId; });
    return found == ListSearchData.end() ? nullptr : *found;
}

// For a user in both lists, the followed entry wins. It is the one that OnPelLobbyUserStatusChange
// keeps up to date.
std::shared_ptr<PlayerRelation> UmboFriends::GetPlayerData(const std::string& accountId) const {
    const auto followed = follows.Find(accountId);
    return followed ? followed : fans.Find(accountId);
}

std::shared_ptr<UmboUserProfile> UmboFriends::GetUserProfile(const std::string& accountId) const {
    if (accountId == manager_->GetMyAid()) return manager_->GetMyProfile();
    const auto known = GetPlayerData(accountId);
    return known ? known->GetUserProfile() : nullptr;
}

// Reads the flag in the profile, not the membership in the list. A user who is only in the list of
// fans therefore counts as followed if the flag is set there.
bool UmboFriends::CheckIsFollow(const std::string& accountId) const {
    const auto profile = GetUserProfile(accountId);
    return profile && profile->is_follow;
}

bool UmboFriends::CheckIsFriend(const std::string& accountId) const {
    const auto profile = GetUserProfile(accountId);
    return profile && profile->is_friend;
}

// Friends are users who follow each other, so a change of one list also changes the profile in the other one. A fan may
// be missing in the list of fans, because it is loaded page by page. In that case, the relation in the user's profile
// shows whether the user is a fan.

void UmboFriends::AddFollow(const std::shared_ptr<UmboUserProfile>& profile) {
    if (!profile) return;
    const auto fan = fans.Find(profile->get_Aid());
    profile->SetRelationFlags(true, fan || profile->is_fan);
    // If the user is already in the list, the contents of this profile are copied into the
    // existing one.
    follows.AddOrUpdateUsers({std::make_shared<PlayerRelation>(profile)});
    if (!fan) return;
    // The entry in the list of fans may have its own profile, so it needs the flags as well. They
    // affect the order, hence the sorting.
    fan->GetUserProfile()->SetRelationFlags(true, true);
    fans.Sort();
}

void UmboFriends::RemoveFollowedUser(const std::string& accountId) {
    // For a user who isn't in the list, the flags of the fan entry stay as they are.
    if (!follows.Find(accountId)) return;
    follows.Remove(accountId);
    if (const auto fan = fans.Find(accountId)) {
        fan->GetUserProfile()->SetRelationFlags(false, true);
        fans.Sort();
    }
}

void UmboFriends::AddFan(const common::ClientInfo& userInfo) {
    fans.AddOrUpdateUsers({std::make_shared<PlayerRelation>(userInfo)});
    // A followed user who becomes a fan is now a friend, and moves ahead of other users with the
    // same online state.
    if (const auto followed = follows.Find(userInfo.aid())) {
        followed->GetUserProfile()->SetRelationFlags(true, true);
        follows.Sort();
    }
}

// The result decides what UmboChat does with messages it has held back from this user: after true
// they reach the conversation, after false they are dropped.
bool UmboFriends::AddUserIfFan(const common::ClientInfo& userInfo) {
    const common::RelationType relation = userInfo.relation().relation();
    if (relation != common::RELATION_FAN && relation != common::RELATION_BIFOLLOW) return false;
    AddFan(userInfo);
    ReplyActionRelationUpdate.Fire();
    return true;
}

void UmboFriends::ClearFansWithoutUnreadMessages() {
    // Loops over a copy, because Remove changes the list itself. Fans with unread messages stay,
    // so that the player can still find them before their page is loaded again.
    for (const auto& fan : std::vector(fans.GetSortedUsers()))
        if (manager_->get_UmboChat()->GetConversation(fan->get_ID())->GetUnreadMessageNum() == 0)
            fans.Remove(fan->get_ID());
}

void UmboFriends::RemoveFan(const std::string& accountId) {
    fans.Remove(accountId);
    // Search results have their own entries. Only the fan flag is cleared there, and the follow
    // flag keeps its value.
    if (const auto found = GetSearchPlayerData(accountId))
        found->GetUserProfile()->SetRelationFlags(found->get_isFollow(), false);
    if (const auto followed = follows.Find(accountId)) {
        followed->GetUserProfile()->SetRelationFlags(true, false);
        follows.Sort();
    }
    // Must come after the removal, because UmboChat looks the user up in both lists and keeps the
    // messages if it finds an entry.
    manager_->get_UmboChat()->ClearUnreadMessagesUnlessFollowedOrFan(accountId);
}

// Following and unfollowing users

void UmboFriends::SendFollowChange(const std::string& accountId, bool unfollow,
                                   const std::function<void()>& onConfirmed) {
    manager_->get_UmboChat()->ShowTipByKey(UmboText::ApplicationSent);
    // There is one entry for each account, so a later change replaces an earlier one that is still
    // waiting. Repeating it runs this method again, which stores a new time. The request is then
    // not repeated until the connection is lost once more.
    pendingRequests[accountId] = {SocialHost::GetCurrent().Now(), [this, accountId, unfollow, onConfirmed] {
                                      SendFollowChange(accountId, unfollow, onConfirmed);
                                  }};
    UmboPelLobby::PelLobbyUpdateRelation(
        accountId, unfollow, [this, accountId, unfollow, onConfirmed](const google::protobuf::Message& reply) {
            // Also done if the lobby refuses the change, so that a refused request isn't repeated
            // after a reconnection.
            pendingRequests.erase(accountId);
            if (CastReply<relation::C_RELATION_RESPONSE>(reply).errorcode() != 0)
                return manager_->get_UmboChat()->ShowTipByKey(unfollow ? UmboText::UnfollowFailed
                                                                       : UmboText::FollowFailed);
            manager_->get_UmboUser()->UpdateFromServer();
            // The local lists change only here, after the lobby has agreed. A refused request
            // leaves them untouched.
            onConfirmed();
            UmboLogger::LogDebug(unfollow ? "取消关注成功" : "关注成功");
            manager_->get_UmboChat()->ShowTipByKey(unfollow ? UmboText::Unfollowed : UmboText::Followed);
        });
}

void UmboFriends::RpcServerAddFollow(const std::shared_ptr<UmboUserProfile>& profile) {
    if (!profile) return;
    // The callback shares ownership of the profile, so it still exists when the answer arrives.
    SendFollowChange(profile->get_Aid(), false, [this, profile] {
        AddFollow(profile);
        ReplyActionRelationUpdate.Fire();
    });
}

// Only the account id is known here, so the profile is requested once the lobby has confirmed the
// change. The list changes after that second answer.
void UmboFriends::RpcServerAddFollowByAid(const std::string& accountId) {
    SendFollowChange(accountId, false, [this, accountId] {
        UmboPelLobby::PelLobbyGetUser(accountId, [this](const google::protobuf::Message& message) {
            const auto& reply = CastReply<user::C_GET_USER_RESPONSE>(message);
            if (reply.errorcode() != 0 || !reply.has_client_info()) return;
            const auto profile = PlayerSearch(reply.client_info()).GetUserProfile();
            // The profile shows that the user was unfollowed in the meantime.
            if (reply.client_info().relation().is_confirmed() && !profile->is_follow) return;
            // If the relation wasn't confirmed, the follow flag in the reply isn't checked, and
            // AddFollow sets it.
            AddFollow(profile);
            ReplyActionRelationUpdate.Fire();
        });
    });
}

void UmboFriends::RpcServerUnFollow(const std::string& accountId) {
    SendFollowChange(accountId, true, [this, accountId] {
        // The order matters: the unread messages are kept if the user is still found in a list. A
        // user who remains a fan keeps them.
        RemoveFollowedUser(accountId);
        manager_->get_UmboChat()->ClearUnreadMessagesUnlessFollowedOrFan(accountId);
        ReplyActionRelationUpdate.Fire();
    });
}

// Loading lists, and searching for users

void UmboFriends::RequestUserLists() {
    // Set before the requests, so that Update waits for the full timeout before it tries again.
    listRequestTime = SocialHost::GetCurrent().Now();
    RpcRequestGetPagedFans(true);
    UmboPelLobby::PelLobbyGetAllFollows(GetBatchSize, nullptr);
}

void UmboFriends::Update() {
    const auto now = SocialHost::GetCurrent().Now();
    // The job id stays empty until the lobby announces the batches of followed users. After a
    // request at 0 s without such an answer, the first call later than 10 s requests both lists
    // again.
    if (currentBatchJobId.empty() && now - listRequestTime > kAnswerTimeout) RequestUserLists();
    // Loops over a copy, because repeat() overwrites its own entry in pendingRequests, which would
    // destroy the function while it is running.
    for (const auto& [accountId, request] : std::map(pendingRequests))
        if (UmboPelLobby::WasReconnectedAfter(request.sentAt)) request.repeat();
    // Load the fans again after a lost connection, because the notifications about new and former fans may be lost.
    if (UmboPelLobby::WasReconnectedAfter(listRequestTime) && now - listRequestTime > kAnswerTimeout) {
        listRequestTime = now;
        // Asks for all known fans and one more page at once. With 25 known fans, the limit is 35.
        // If the answer is the complete list, OnPelLobbyGetFans can also remove former fans.
        const auto fanCount = static_cast<int32_t>(fans.GetSortedUsers().size());
        UmboPelLobby::PelLobbyGetPagedFans(0, fanCount + GetPageCount);
    }
    // Update the numbers of fans and friends at most every 10 seconds, because each request delays the player's chat
    // messages.
    if (!areCountsOutdated || now - countRequestTime < kAnswerTimeout) return;
    // Cleared before the request, so a notification that arrives later sets it again and causes
    // another update. Several notifications within the pause share one request.
    areCountsOutdated = false;
    countRequestTime = now;
    manager_->get_UmboUser()->UpdateFromServer();
}

void UmboFriends::RpcRequestGetPagedFans(bool reset) {
    // A negative cursor starts again at the beginning: -1 becomes 0, while 20 stays 20. The stored
    // cursor changes only when the answer arrives.
    UmboPelLobby::PelLobbyGetPagedFans(reset ? 0 : std::max(fansNextCursor, 0), GetPageCount);
}

void UmboFriends::RpcRequestGetPagedFollows(bool reset) {
    if (reset || followsNextCursor < 0) followsNextCursor = 0;
    UmboPelLobby::PelLobbyGetPagedFollows(followsNextCursor, GetPageCount);
}

void UmboFriends::RpcServerFriendSearchByName(const std::string& name) {
    queryNextCursor = std::max(queryNextCursor, 0);
    UmboPelLobby::PelLobbyFuzzyQueryUser(name, 0, QueryLimit);
}

void UmboFriends::RpcServerFriendRecommend() {
    recommendNextCursor = std::max(recommendNextCursor, 0);
    UmboPelLobby::PelLobbyRecommendUser(0, RecommandCount);
}

// Adds a page of fans. If 12 users arrive and the count is 12, a known fan who isn't among them is
// removed. If the stored cursor is 20 and the first page returns 10 again, it stays 20, but a
// negative value is accepted.
void UmboFriends::OnPelLobbyGetFans(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    fans.AddOrUpdateUsers(MakeEntries(users));
    // If this page contains all fans, remove former ones. The notifications about them may be lost.
    if (static_cast<int32_t>(users.size()) == count)
        for (const auto& fan : std::vector(fans.GetSortedUsers()))
            if (std::ranges::find(users, fan->get_ID(), &common::ClientInfo::aid) == users.end())
                RemoveFan(fan->get_ID());
    // The first page may be loaded again after later ones. The next request must still continue after the last page.
    if (nextCursor < 0 || nextCursor > fansNextCursor) fansNextCursor = nextCursor;
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::OnPelLobbyGetFollows(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    follows.AddOrUpdateUsers(MakeEntries(users));
    followsNextCursor = nextCursor;
    ReplyActionRelationUpdate.Fire();
}

// Searches and recommendations share one list, so the latest answer replaces the results of both.
// The local user is left out.
void UmboFriends::ShowSearchResults(const LobbyUsers& users) {
    ListSearchData.clear();
    for (const common::ClientInfo& userInfo : users)
        if (userInfo.aid() != manager_->GetMyAid()) ListSearchData.push_back(std::make_shared<PlayerSearch>(userInfo));
    ReplyActionFriendSearch.Fire();
}

void UmboFriends::OnPelLobbyQueryUser(const LobbyUsers& users) { OnPelLobbyFuzzyQueryUser(0, users); }

void UmboFriends::OnPelLobbyFuzzyQueryUser(int32_t nextCursor, const LobbyUsers& users) {
    queryNextCursor = nextCursor;
    if (users.empty()) manager_->get_UmboChat()->ShowTipByKey(UmboText::UserDoesNotExist);
    ShowSearchResults(users);
}

void UmboFriends::OnPelLobbyRecommendUser(int32_t nextCursor, const LobbyUsers& users) {
    recommendNextCursor = nextCursor;
    ShowSearchResults(users);
}

// After the login, the lobby sends all followed users in several batches. They have the same job id.

void UmboFriends::OnPelLobbyGetAllFollows(const std::string& batchJobId) {
    // Another announcement of the same job must not clear the list, because some of its batches
    // may already be in it.
    if (batchJobId == currentBatchJobId) return;
    currentBatchJobId = batchJobId;
    // A new job starts with an empty list, so users who are no longer followed disappear.
    follows.Clear();
}

void UmboFriends::OnPelLobbyGetAllFollowBatchPush(const relation::C_GET_ALL_FOLLOW_BATCH& push) {
    // Batches of an earlier job are ignored, because they could bring back users who have been
    // unfollowed since.
    if (push.batchjobid() != currentBatchJobId) return;
    follows.AddOrUpdateUsers(MakeEntries(push.users()));
}

// Notifications about other users

void UmboFriends::OnPelLobbyUpdateRelationPush(const relation::C_ON_RELATION_UPDATE& push) {
    if (push.has_user() && push.changeinfo() == relation::FOLLOW) AddFan(push.user());
    if (push.has_user() && push.changeinfo() == relation::UNFOLLOW) RemoveFan(push.user().aid());
    // Only marks the numbers as outdated. Update requests them later, which limits the requests if
    // many notifications arrive together.
    areCountsOutdated = true;
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::OnPelLobbyUserStatusChange(const common::ClientInfo* userInfo) {
    if (userInfo && !follows.Find(userInfo->aid()) && userInfo->relation().is_confirmed()) {
        const auto profile = PlayerSearch(*userInfo).GetUserProfile();
        // The list of followed users may be incomplete after a lost connection.
        if (profile->is_follow) AddFollow(profile);
    }
    // Searches again, because AddFollow may just have added the user. Without user data, this
    // whole part is skipped and only the listeners are called.
    if (const auto followed = userInfo ? follows.Find(userInfo->aid()) : nullptr) {
        UmboUserProfile& profile = *followed->GetUserProfile();
        if (!userInfo->name().empty())
            profile.SetEditableData(*userInfo);  // without a name, only the online state has changed
        // Must run before the online state is overwritten below, because the notice depends on the
        // change from offline to online.
        if (!profile.is_online && userInfo->is_online() && manager_->GetMyProfile()->get_IsReceiveOnlineNotify())
            manager_->get_UmboChat()->ShowMessageNotice(userInfo->aid(), profile.name, profile.icon,
                                                        SocialHost::GetCurrent().GetText(UmboText::GoesOnline, {}));
        profile.is_online = userInfo->is_online();
        // An unconfirmed relation is ignored, so the known flags remain.
        if (userInfo->relation().is_confirmed()) profile.SetRelation(userInfo->relation());
        profile.SetGames(GetGames(*userInfo));
        manager_->get_UmboTeam()->SetUserStateChange(userInfo->aid(), profile.get_playingTeamId());
        // The online state and the friend flag decide the order, and both may have changed above.
        follows.Sort();
    }
    if (const auto teammate = userInfo ? manager_->get_UmboTeam()->GetTeammateData(userInfo->aid()) : nullptr)
        teammate->userProfile->is_online = userInfo->is_online();  // teammates needn't be followed
    ReplyActionRelationUpdate.Fire();
}

// Stores the team in the entries of followed members and skips the local user. The listeners are
// called once after the loop, however many members were found, and not at all if nobody is
// followed.
void UmboFriends::SetTeamChange(const std::string& teamId, const std::vector<std::string>& members) {
    bool isAnyoneFollowed = false;
    for (const std::string& accountId : members) {
        const auto followed = accountId == manager_->GetMyAid() ? nullptr : follows.Find(accountId);
        if (!followed) continue;
        followed->SetTeamId(teamId, members);
        isAnyoneFollowed = true;
    }
    if (isAnyoneFollowed) ReplyActionRelationUpdate.Fire();
}

}  // namespace brawl
