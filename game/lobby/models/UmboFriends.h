#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/models/IUmboModule.h"
#include "game/lobby/models/PlayerRelation.h"
#include "game/lobby/models/RelationList.h"

namespace brawl {

class UmboManager;

/// The friends module. It contains the users whom the local user follows, the fans of the local user, and search
/// results.
class SCRIPT UmboFriends : public IUmboModule {
public:
    static const int32_t QueryLimit;      ///< maximum number of search results
    static const int32_t RecommandCount;  ///< number of recommended users
    static const int32_t GetPageCount;    ///< number of users on a page of the lists
    static const int32_t GetBatchSize;    ///< number of followed users in each message after the login

    explicit UmboFriends(UmboManager* manager);
    void Destroy() override;

    SCRIPT const std::vector<std::shared_ptr<PlayerRelation>>& GetFansList() const;
    SCRIPT const std::vector<std::shared_ptr<PlayerRelation>>& GetFollowsList() const;
    SCRIPT int32_t GetFollowOnlineCount() const;
    SCRIPT int32_t GetFansOnlineCount() const;
    SCRIPT int32_t GetSearchDataCount() const;
    SCRIPT std::shared_ptr<PlayerSearch> GetSearchDataAtIndex(int32_t index) const;
    SCRIPT std::shared_ptr<PlayerSearch> GetSearchPlayerData(const std::string& accountId) const;
    SCRIPT std::shared_ptr<PlayerRelation> GetPlayerData(const std::string& accountId) const;
    /// Returns the profile of a followed user, a fan or the local user, or null for all others.
    SCRIPT std::shared_ptr<UmboUserProfile> GetUserProfile(const std::string& accountId) const;
    SCRIPT bool CheckIsFollow(const std::string& accountId) const;
    SCRIPT bool CheckIsFriend(const std::string& accountId) const;

    SCRIPT void RpcServerAddFollow(const std::shared_ptr<UmboUserProfile>& profile);
    SCRIPT void RpcServerAddFollowByAid(const std::string& accountId);
    SCRIPT void RpcServerUnFollow(const std::string& accountId);
    /// Requests the next page of the list, or the first page if "reset" is true.
    SCRIPT void RpcRequestGetPagedFans(bool reset);
    SCRIPT void RpcRequestGetPagedFollows(bool reset);
    SCRIPT void RpcServerFriendSearchByName(const std::string& name);
    SCRIPT void RpcServerFriendRecommend();

    /// Requests the first page of fans and all followed users. Called after the login.
    void RequestUserLists();
    /// Repeats requests whose answer may be lost, and updates the numbers of fans and friends if necessary.
    void Update();

    /// Adds a user to the list of fans. Returns false if the user isn't a fan.
    bool AddUserIfFan(const common::ClientInfo& userInfo);

    /// Clears the search results, and the fans without unread messages. Called when the friends panel is created.
    void OnOpenFriendUI();
    /// Sets the team of these users, and ignores users that the local user doesn't follow. "teamId" is empty if they
    /// have left their team.
    void SetTeamChange(const std::string& teamId, const std::vector<std::string>& members);

    void OnPelLobbyUserStatusChange(const common::ClientInfo* userInfo);
    /// Adds a page of fans to the list. "count" is the number of all fans.
    void OnPelLobbyGetFans(int32_t nextCursor, int32_t count, const LobbyUsers& users);
    void OnPelLobbyGetFollows(int32_t nextCursor, int32_t count, const LobbyUsers& users);
    void OnPelLobbyQueryUser(const LobbyUsers& users);
    void OnPelLobbyRecommendUser(int32_t nextCursor, const LobbyUsers& users);
    void OnPelLobbyFuzzyQueryUser(int32_t nextCursor, const LobbyUsers& users);
    void OnPelLobbyUpdateRelationPush(const relation::C_ON_RELATION_UPDATE& push);
    void OnPelLobbyGetAllFollows(const std::string& batchJobId);
    void OnPelLobbyGetAllFollowBatchPush(const relation::C_GET_ALL_FOLLOW_BATCH& push);

    Listeners<> ReplyActionFriendSearch;
    Listeners<> ReplyActionRelationUpdate;

private:
    void AddFollow(const std::shared_ptr<UmboUserProfile>& profile);
    void RemoveFollowedUser(const std::string& accountId);
    void AddFan(const common::ClientInfo& userInfo);
    /// Clears the list of fans before it is loaded again. Keeps those who have sent unread messages: they may not be on
    /// the first page, and the player needs their rows to read the messages.
    void ClearFansWithoutUnreadMessages();
    void RemoveFan(const std::string& accountId);
    void ShowSearchResults(const LobbyUsers& users);
    /// Follows a user, or stops following if "unfollow" is true. Calls "onConfirmed" after the lobby has confirmed it.
    /// Repeats the request if the connection is lost before that.
    void SendFollowChange(const std::string& accountId, bool unfollow, const std::function<void()>& onConfirmed);

    UmboManager* manager_;
    RelationList fans, follows;
    std::vector<std::shared_ptr<PlayerSearch>> ListSearchData;
    int32_t followsNextCursor = 0;
    int32_t fansNextCursor = 0;
    int32_t queryNextCursor = 0;
    int32_t recommendNextCursor = 0;
    std::string currentBatchJobId;
    std::chrono::system_clock::time_point listRequestTime;  // time of the last request for the lists
    struct PendingRequest {
        std::chrono::system_clock::time_point sentAt;
        std::function<void()> repeat;
    };
    std::map<std::string, PendingRequest> pendingRequests;  // latest follow or unfollow request for each account id
    bool areCountsOutdated = false;                         // the numbers of fans and friends must be updated
    std::chrono::system_clock::time_point countRequestTime;
};

}  // namespace brawl
