#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "common/common.pb.h"
#include "relation/relation.pb.h"
#include "servers/RateLimiter.h"
#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbySettings.h"
#include "servers/lobby/LobbyState.h"
#include "servers/lobby/LobbyTeams.h"
#include "user/user.pb.h"

namespace brawl {

/// The users of the lobby: their profiles, who is online, and who follows whom.
class LobbyUsers {
public:
    LobbyUsers(const LobbySettings& settings, LobbyState& state, LobbyChat& chat, LobbyTeams& teams);

    /// Adds an account to the lobby if it is new. Its user can change the name later.
    void AddUser(const std::string& accountId, const std::string& name);

    user::C_LOGIN_RESPONSE Login(const std::string& callerId);
    user::C_UPDATE_PROFILE_RESPONSE UpdateProfile(const std::string& callerId,
                                                  const user::S_UPDATE_PROFILE_REQUEST& request);
    user::C_GET_USER_RESPONSE GetUser(const std::string& callerId, const user::S_GET_USER_REQUEST& request);
    user::C_QUERY_USER QueryUsers(const std::string& callerId, const user::S_QUERY_USER& request);
    user::C_RECOMMEND_USER RecommendUsers(const std::string& callerId, const user::S_RECOMMEND_USER& request);
    user::C_FUZZY_QUERY_USER SearchUsers(const std::string& callerId, const user::S_FUZZY_QUERY_USER& request);

    relation::C_RELATION_RESPONSE UpdateRelation(const std::string& callerId,
                                                 const relation::S_RELATION_REQUEST& request);
    relation::C_GET_FANS_RESPONSE GetFans(const std::string& callerId, const relation::S_GET_FANS_REQUEST& request);
    relation::C_GET_FOLLOW_RESPONSE GetFollows(const std::string& callerId,
                                               const relation::S_GET_FOLLOW_REQUEST& request);
    relation::C_GET_ALL_FOLLOW GetAllFollows(const std::string& callerId, const relation::S_GET_ALL_FOLLOW& request);

    void SetOnline(const std::string& accountId);
    void SetOffline(const std::string& accountId);

    /// Sends the current profile of an account to all users who follow it and are online.
    void SendProfileToFollowers(const std::string& accountId);

    /// Sends an account the current profiles of all users whom it follows.
    void SendFollowedProfiles(const std::string& followerId);

private:
    void RemoveInventedUsers(const std::vector<LobbyAccount>& testAccounts);
    common::ClientInfo LoadProfile(const std::string& accountId, const std::string& viewerId);
    common::ClientInfo LoadProfile(const std::string& accountId);
    void PersonalizeProfile(const std::string& viewerId, common::ClientInfo& profile);
    int32_t CountFriends(const std::string& accountId, int64_t followerCount, int64_t followedCount);
    int32_t AddProfiles(const AccountIds& all, int32_t cursor, int32_t limit, const std::string& viewerId,
                        google::protobuf::RepeatedPtrField<common::ClientInfo>* users);
    int64_t GetTimeSinceLogin(const std::string& accountId) const;
    void TrySaveTimeOnline(const std::string& accountId, int64_t addedPlayTime);
    void AnnounceOnlineStatus(const std::string& accountId);
    void SendProfile(const std::string& viewerId, const common::ClientInfo& profile);
    void SendOnlineFriendCount(const std::string& accountId);

    std::string gameId, gameName;
    LobbyState& state;
    LobbyChat& chat;
    LobbyTeams& teams;
    std::map<std::string, RateLimiter> followLimits;  // by account
};

}  // namespace brawl
