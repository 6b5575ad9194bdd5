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

/// Whom the own user follows, who follows the own user, and whom a search found.
class SCRIPT UmboFriends : public IUmboModule {
public:
    static const int32_t QueryLimit;      ///< results of a search by name
    static const int32_t RecommandCount;  ///< recommended users
    static const int32_t GetPageCount;    ///< fans or follows a page
    static const int32_t GetBatchSize;

    explicit UmboFriends(UmboManager* manager);
    void Destroy() override;

    SCRIPT const std::vector<std::shared_ptr<PlayerRelation>>& GetFansList() const;
    SCRIPT const std::vector<std::shared_ptr<PlayerRelation>>& GetFollowsList() const;
    SCRIPT int32_t GetFollowOnlineCount() const;
    SCRIPT int32_t GetFansOnlineCount() const;
    SCRIPT int32_t GetSearchDataCount() const;
    SCRIPT std::shared_ptr<PlayerSearch> GetSearchDataAtIndex(int32_t index) const;
    SCRIPT std::shared_ptr<PlayerSearch> GetSearchPlayerData(const std::string& aid) const;
    SCRIPT std::shared_ptr<PlayerRelation> GetPlayerData(const std::string& aid) const;
    /// Also knows the own user.
    SCRIPT std::shared_ptr<UmboUserProfile> GetUserProfile(const std::string& aid) const;
    SCRIPT bool CheckIsFollow(const std::string& aid) const;
    SCRIPT bool CheckIsFriend(const std::string& aid) const;

    SCRIPT void RpcServerAddFollow(const std::shared_ptr<UmboUserProfile>& profile);
    SCRIPT void RpcServerAddFollowByAid(const std::string& aid);
    SCRIPT void RpcServerUnFollow(const std::string& aid);
    /// The next page, or the first one again.
    SCRIPT void RpcRequestGetPagedFans(bool reset);
    SCRIPT void RpcRequestGetPagedFollows(bool reset);
    SCRIPT void RpcServerFriendSearchByName(const std::string& name);
    SCRIPT void RpcServerFriendRecommend();

    /// After a login: first who follows the own user, then whom that one follows.
    void AskForEverybody();
    /// Asks once more when the answer got lost with its connection.
    void Update();

    /// Lists somebody whom no page has shown yet; false for who is no fan.
    bool TakeFan(const common::ClientInfo& info);

    /// The friends view was created.
    void OnOpenFriendUI();
    /// The team that these users are in now; empty for none.
    void SetTeamChange(const std::string& teamId, const std::vector<std::string>& members);

    void OnPelLobbyUserStatusChange(const common::ClientInfo* info);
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
    void RemoveFollow(const std::string& aid);
    void AddFan(const common::ClientInfo& info);
    void RemoveFan(const std::string& aid);
    void ShowFound(const LobbyUsers& users);
    /// Asks again when the connection is cut before the answer comes.
    void Relate(const std::string& aid, bool remove, const std::function<void()>& done);

    UmboManager* manager_;
    RelationList fans, follows;
    std::vector<std::shared_ptr<PlayerSearch>> ListSearchData;
    int32_t followsNextCursor = 0;
    int32_t fansNextCursor = 0;
    int32_t queryNextCursor = 0;
    int32_t recommendNextCursor = 0;
    std::string currentBatchJobId;
    std::chrono::system_clock::time_point askedAt;  // for everybody
    struct Wish {
        std::chrono::system_clock::time_point sentAt;
        std::function<void()> repeat;
    };
    std::map<std::string, Wish> unanswered;  // the latest for each user whom the own one follows or not any more
    bool areCountsOld = false;               // of the player's fans and friends
    bool areFansOld = false;                 // the connection was cut: some may have gone
    std::chrono::system_clock::time_point countedAt;
};

}  // namespace brawl
