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

constexpr std::chrono::seconds longestAnswer{10};

std::vector<std::shared_ptr<PlayerRelation>> Entries(const LobbyUsers& users) {
    std::vector<std::shared_ptr<PlayerRelation>> entries;
    for (const common::ClientInfo* info : users) entries.push_back(std::make_shared<PlayerRelation>(*info));
    return entries;
}

}  // namespace

UmboFriends::UmboFriends(UmboManager* manager) : manager_(manager) {}

void UmboFriends::Destroy() {
    OnOpenFriendUI();
    follows.Clear();
    currentBatchJobId.clear();
    unanswered.clear();
}

void UmboFriends::OnOpenFriendUI() {
    fans.Clear();
    ListSearchData.clear();
    followsNextCursor = fansNextCursor = queryNextCursor = recommendNextCursor = 0;
}

// Lists of users

const std::vector<std::shared_ptr<PlayerRelation>>& UmboFriends::GetFansList() const { return fans.GetSorted(); }
const std::vector<std::shared_ptr<PlayerRelation>>& UmboFriends::GetFollowsList() const { return follows.GetSorted(); }
int32_t UmboFriends::GetFollowOnlineCount() const { return follows.CountOnline(); }
int32_t UmboFriends::GetFansOnlineCount() const { return fans.CountOnline(); }
int32_t UmboFriends::GetSearchDataCount() const { return static_cast<int32_t>(ListSearchData.size()); }

std::shared_ptr<PlayerSearch> UmboFriends::GetSearchDataAtIndex(int32_t index) const {
    return index >= 0 && index < GetSearchDataCount() ? ListSearchData[index] : nullptr;
}

std::shared_ptr<PlayerSearch> UmboFriends::GetSearchPlayerData(const std::string& aid) const {
    const auto found = std::ranges::find_if(ListSearchData, [&](const auto& user) { return user->get_ID() == aid; });
    return found == ListSearchData.end() ? nullptr : *found;
}

std::shared_ptr<PlayerRelation> UmboFriends::GetPlayerData(const std::string& aid) const {
    const auto followed = follows.Find(aid);
    return followed ? followed : fans.Find(aid);
}

std::shared_ptr<UmboUserProfile> UmboFriends::GetUserProfile(const std::string& aid) const {
    if (aid == manager_->GetMyAid()) return manager_->GetMyProfile();
    const auto known = GetPlayerData(aid);
    return known ? known->GetUserProfile() : nullptr;
}

bool UmboFriends::CheckIsFollow(const std::string& aid) const {
    const auto profile = GetUserProfile(aid);
    return profile && profile->is_follow;
}

bool UmboFriends::CheckIsFriend(const std::string& aid) const {
    const auto profile = GetUserProfile(aid);
    return profile && profile->is_friend;
}

// Friends are users who follow each other, so a change of one list also changes the profile in the other one. A fan may
// be missing in the list of fans, because it is loaded page by page. In that case, the relation in the user's profile
// shows whether the user is a fan.

void UmboFriends::AddFollow(const std::shared_ptr<UmboUserProfile>& profile) {
    if (!profile) return;
    const auto fan = fans.Find(profile->get_Aid());
    profile->SetFollowing(true, fan || profile->is_fan);
    follows.Put({std::make_shared<PlayerRelation>(profile)});
    if (!fan) return;
    fan->GetUserProfile()->SetFollowing(true, true);
    fans.Sort();
}

void UmboFriends::RemoveFollow(const std::string& aid) {
    if (!follows.Find(aid)) return;
    follows.Remove(aid);
    if (const auto fan = fans.Find(aid)) {
        fan->GetUserProfile()->SetFollowing(false, true);
        fans.Sort();
    }
}

void UmboFriends::AddFan(const common::ClientInfo& info) {
    fans.Put({std::make_shared<PlayerRelation>(info)});
    if (const auto followed = follows.Find(info.aid())) {
        followed->GetUserProfile()->SetFollowing(true, true);
        follows.Sort();
    }
}

bool UmboFriends::TakeFan(const common::ClientInfo& info) {
    const common::RelationType relation = info.relation().relation();
    if (relation != common::RELATION_FAN && relation != common::RELATION_BIFOLLOW) return false;
    AddFan(info);
    ReplyActionRelationUpdate.Fire();
    return true;
}

void UmboFriends::RemoveFan(const std::string& aid) {
    fans.Remove(aid);
    if (const auto found = GetSearchPlayerData(aid))
        found->GetUserProfile()->SetFollowing(found->get_isFollow(), false);
    if (const auto followed = follows.Find(aid)) {
        followed->GetUserProfile()->SetFollowing(true, false);
        follows.Sort();
    }
}

// Following and unfollowing users

void UmboFriends::Relate(const std::string& aid, bool remove, const std::function<void()>& done) {
    manager_->get_UmboChat()->ShowTip(UmboText::ApplicationSent);
    unanswered[aid] = {SocialHost::Current().Now(), [this, aid, remove, done] { Relate(aid, remove, done); }};
    UmboPelLobby::PelLobbyUpdateRelation(
        aid, remove, [this, aid, remove, done](const google::protobuf::Message& reply) {
            unanswered.erase(aid);
            if (As<relation::C_RELATION_RESPONSE>(reply).errorcode() != 0)
                return manager_->get_UmboChat()->ShowTip(remove ? UmboText::UnfollowFailed : UmboText::FollowFailed);
            manager_->get_UmboUser()->UpdateFromServer();
            done();
            UmboLogger::LogDebug(remove ? "取消关注成功" : "关注成功");
            manager_->get_UmboChat()->ShowTip(remove ? UmboText::Unfollowed : UmboText::Followed);
        });
}

void UmboFriends::RpcServerAddFollow(const std::shared_ptr<UmboUserProfile>& profile) {
    if (!profile) return;
    Relate(profile->get_Aid(), false, [this, profile] {
        AddFollow(profile);
        ReplyActionRelationUpdate.Fire();
    });
}

void UmboFriends::RpcServerAddFollowByAid(const std::string& aid) {
    Relate(aid, false, [this, aid] {
        UmboPelLobby::PelLobbyGetUser(aid, [this](const google::protobuf::Message& message) {
            const auto& reply = As<user::C_GET_USER_RESPONSE>(message);
            if (reply.errorcode() != 0 || !reply.has_client_info()) return;
            const auto profile = PlayerSearch(reply.client_info()).GetUserProfile();
            // The profile shows that the user was unfollowed in the meantime.
            if (reply.client_info().relation().is_confirmed() && !profile->is_follow) return;
            AddFollow(profile);
            ReplyActionRelationUpdate.Fire();
        });
    });
}

void UmboFriends::RpcServerUnFollow(const std::string& aid) {
    Relate(aid, true, [this, aid] {
        RemoveFollow(aid);
        manager_->get_UmboChat()->ForgetStranger(aid);
        ReplyActionRelationUpdate.Fire();
    });
}

// Loading lists, and searching for users

void UmboFriends::AskForEverybody() {
    askedAt = SocialHost::Current().Now();
    RpcRequestGetPagedFans(true);
    UmboPelLobby::PelLobbyGetAllFollows(GetBatchSize, nullptr);
}

void UmboFriends::Update() {
    if (!manager_->get_HasLogin()) return;
    const auto now = SocialHost::Current().Now();
    if (currentBatchJobId.empty() && now - askedAt > longestAnswer) AskForEverybody();
    for (const auto& [aid, wish] : std::map(unanswered))
        if (UmboPelLobby::CameBackSince(wish.sentAt)) wish.repeat();
    // Load the fans again after a lost connection, because the notifications about new and former fans may be lost.
    if (UmboPelLobby::CameBackSince(askedAt) && now - askedAt > longestAnswer) {
        askedAt = now;
        areFansOld = true;
        const auto known = static_cast<int32_t>(fans.GetSorted().size());
        UmboPelLobby::PelLobbyGetPagedFans(0, std::max(known, GetPageCount));
    }
    // Update the numbers of fans and friends at most every 10 seconds, because each request delays the player's chat
    // messages.
    if (!areCountsOld || now - countedAt < longestAnswer) return;
    areCountsOld = false;
    countedAt = now;
    manager_->get_UmboUser()->UpdateFromServer();
}

void UmboFriends::RpcRequestGetPagedFans(bool reset) {
    if (reset || fansNextCursor < 0) fansNextCursor = 0;
    UmboPelLobby::PelLobbyGetPagedFans(fansNextCursor, GetPageCount);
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

void UmboFriends::OnPelLobbyGetFans(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    if (std::exchange(areFansOld, false)) fans.Clear();
    fans.Put(Entries(users));
    fansNextCursor = nextCursor;
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::OnPelLobbyGetFollows(int32_t nextCursor, int32_t count, const LobbyUsers& users) {
    follows.Put(Entries(users));
    followsNextCursor = nextCursor;
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::ShowFound(const LobbyUsers& users) {
    ListSearchData.clear();
    for (const common::ClientInfo* info : users)
        if (info->aid() != manager_->GetMyAid()) ListSearchData.push_back(std::make_shared<PlayerSearch>(*info));
    ReplyActionFriendSearch.Fire();
}

void UmboFriends::OnPelLobbyQueryUser(const LobbyUsers& users) { OnPelLobbyFuzzyQueryUser(0, users); }

void UmboFriends::OnPelLobbyFuzzyQueryUser(int32_t nextCursor, const LobbyUsers& users) {
    queryNextCursor = nextCursor;
    if (users.empty()) manager_->get_UmboChat()->ShowTip(UmboText::UserDoesNotExist);
    ShowFound(users);
}

void UmboFriends::OnPelLobbyRecommendUser(int32_t nextCursor, const LobbyUsers& users) {
    recommendNextCursor = nextCursor;
    ShowFound(users);
}

// After the login, the lobby sends all followed users in several batches. They have the same job id.

void UmboFriends::OnPelLobbyGetAllFollows(const std::string& batchJobId) {
    if (batchJobId == currentBatchJobId) return;
    currentBatchJobId = batchJobId;
    follows.Clear();
}

void UmboFriends::OnPelLobbyGetAllFollowBatchPush(const relation::C_GET_ALL_FOLLOW_BATCH& push) {
    if (push.batchjobid() != currentBatchJobId) return;
    follows.Put(Entries({push.users().pointer_begin(), push.users().pointer_end()}));
}

// Notifications about other users

void UmboFriends::OnPelLobbyUpdateRelationPush(const relation::C_ON_RELATION_UPDATE& push) {
    if (push.has_user() && push.changeinfo() == relation::FOLLOW) AddFan(push.user());
    if (push.has_user() && push.changeinfo() == relation::UNFOLLOW) {
        RemoveFan(push.user().aid());
        manager_->get_UmboChat()->ForgetStranger(push.user().aid());
    }
    areCountsOld = true;
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::OnPelLobbyUserStatusChange(const common::ClientInfo* info) {
    if (info && !follows.Find(info->aid()) && info->relation().is_confirmed()) {
        const auto profile = PlayerSearch(*info).GetUserProfile();
        // The profile of this followed user was lost with an earlier connection.
        if (profile->is_follow) AddFollow(profile);
    }
    if (const auto followed = info ? follows.Find(info->aid()) : nullptr) {
        UmboUserProfile& profile = *followed->GetUserProfile();
        if (!info->name().empty()) profile.SetChoices(*info);  // without a name, only the online state has changed
        if (!profile.is_online && info->is_online() && manager_->GetMyProfile()->get_IsReceiveOnlineNotify())
            manager_->get_UmboChat()->ShowMessageNotice(info->aid(), profile.name, profile.icon,
                                                        SocialHost::Current().Text(UmboText::GoesOnline, {}));
        profile.is_online = info->is_online();
        if (info->relation().is_confirmed()) profile.SetRelation(info->relation());
        profile.SetGames(GamesOf(*info));
        manager_->get_UmboTeam()->SetUserStateChange(info->aid(), profile.get_playingTeamId());
        follows.Sort();
    }
    if (const auto mate = info ? manager_->get_UmboTeam()->GetTeammateData(info->aid()) : nullptr)
        mate->userProfile->is_online = info->is_online();  // teammates needn't be followed
    ReplyActionRelationUpdate.Fire();
}

void UmboFriends::SetTeamChange(const std::string& teamId, const std::vector<std::string>& members) {
    bool isAnybodyHere = false;
    for (const std::string& aid : members) {
        const auto followed = aid == manager_->GetMyAid() ? nullptr : follows.Find(aid);
        if (!followed) continue;
        followed->SetTeamId(teamId, members);
        isAnybodyHere = true;
    }
    if (isAnybodyHere) ReplyActionRelationUpdate.Fire();
}

}  // namespace brawl
