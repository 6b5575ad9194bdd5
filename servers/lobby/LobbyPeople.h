#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "common/common.pb.h"
#include "relation/relation.pb.h"
#include "servers/Tally.h"
#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbySettings.h"
#include "servers/lobby/LobbyState.h"
#include "servers/lobby/LobbyTeams.h"
#include "user/user.pb.h"

namespace brawl {

/// Who is who, who is online, and who follows whom.
class LobbyPeople {
public:
    LobbyPeople(const LobbySettings& settings, LobbyState& state, LobbyChat& chat, LobbyTeams& teams);

    /// Makes room for an account; the name counts until its user chooses another one.
    void Know(const std::string& aid, const std::string& name);

    user::C_LOGIN_RESPONSE Login(const std::string& me);
    user::C_UPDATE_PROFILE_RESPONSE UpdateProfile(const std::string& me, const user::S_UPDATE_PROFILE_REQUEST& request);
    user::C_GET_USER_RESPONSE GetUser(const std::string& me, const user::S_GET_USER_REQUEST& request);
    user::C_QUERY_USER QueryUsers(const std::string& me, const user::S_QUERY_USER& request);
    user::C_RECOMMEND_USER Recommend(const std::string& me, const user::S_RECOMMEND_USER& request);
    user::C_FUZZY_QUERY_USER Search(const std::string& me, const user::S_FUZZY_QUERY_USER& request);

    relation::C_RELATION_RESPONSE Follow(const std::string& me, const relation::S_RELATION_REQUEST& request);
    relation::C_GET_FANS_RESPONSE Fans(const std::string& me, const relation::S_GET_FANS_REQUEST& request);
    relation::C_GET_FOLLOW_RESPONSE Follows(const std::string& me, const relation::S_GET_FOLLOW_REQUEST& request);
    relation::C_GET_ALL_FOLLOW AllFollows(const std::string& me, const relation::S_GET_ALL_FOLLOW& request);

    void Arrive(const std::string& aid);
    void Leave(const std::string& aid);

    /// Tells everybody online who follows the account how it is now.
    void TellFollowers(const std::string& aid);

    /// Tells the account who of those it follows is online and who isn't.
    void TellStates(const std::string& aid);

private:
    void Settle(const LobbyNeighbour& neighbour);
    common::ClientInfo Describe(const std::string& aid, const std::string& viewer);
    common::ClientInfo Describe(const std::string& aid);
    void ShowTo(const std::string& viewer, common::ClientInfo& info);
    int32_t CountFriends(const std::string& aid, int64_t fans, int64_t follows);
    int32_t DescribePage(const LobbyAids& all, int32_t cursor, int32_t limit, const std::string& viewer,
                         google::protobuf::RepeatedPtrField<common::ClientInfo>* users);
    void TellOfComing(const std::string& aid);
    void PushStatus(const std::string& viewer, const common::ClientInfo& info);
    void PushOnlineCount(const std::string& aid);

    std::string gameId, gameName;
    LobbyAids greeters;  // follow whoever is new
    LobbyState& state;
    LobbyChat& chat;
    LobbyTeams& teams;
    std::map<std::string, Tally> changes;  // of whom one follows, by who follows
};

}  // namespace brawl
