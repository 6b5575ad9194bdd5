#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyState.h"
#include "team/team.pb.h"

namespace brawl {

/// Teams of players. A user can be in one team at a time. To join one, a user needs an invitation from a member, or
/// asks a member, who then accepts.
class LobbyTeams {
public:
    LobbyTeams(LobbyState& state, LobbyChat& chat);

    team::C_CREATE_TEAM CreateTeam(const std::string& caller, const team::S_CREATE_TEAM& request);
    team::C_INVITE Invite(const std::string& caller, const team::S_INVITE& request);
    team::C_GET_TEAM GetTeam(const std::string& caller, const team::S_GET_TEAM& request);
    team::C_JOIN_TEAM JoinTeam(const std::string& caller, const team::S_JOIN_TEAM& request);
    team::C_LEAVE_TEAM LeaveTeam(const std::string& caller, const team::S_LEAVE_TEAM& request);
    team::C_ASK_JOIN AskJoin(const std::string& caller, const team::S_ASK_JOIN& request);
    team::C_ACCEPT_JOIN AcceptJoin(const std::string& caller, const team::S_ACCEPT_JOIN& request);

    /// Sends an account its team, and the invitations and requests that it hasn't answered yet.
    void SendTeamState(const std::string& aid);

    /// Returns the users whose team has changed since the last call.
    std::set<std::string> TakeUsersWithChangedTeam();

    /// Returns the number of the user's team, or 0 if there is none.
    int64_t TeamOf(const std::string& aid);
    /// Returns the team's id if the viewer is a member. Otherwise returns "t0", because the id is also the name of the
    /// team's online match, which others mustn't join.
    std::string VisibleTeamId(int64_t team, const std::string& viewer);
    common::Team DescribeTeam(int64_t team);
    /// Returns whether another member of the team is online.
    bool HasOnlineTeammate(int64_t team, const std::string& aid);

private:
    int32_t FindJoinError(int64_t team, const std::string& aid);
    /// Stores an invitation ("invite") or a request to join a team ("enquire") and returns its number. `until` is the
    /// time at which it expires, in seconds since 1970.
    int64_t AddOffer(const char* kind, int64_t team, const std::string& sender, const std::string& receiver,
                     int64_t until);
    bool HasTooManyOffers(const char* kind, const std::string& sender, const std::string& receiver);
    void SendPendingOffers(const std::string& aid);
    void PushInvite(const team::Invite& invite);
    void PushEnquire(const team::Enquire& enquire);
    std::string FindReplaceableMember(int64_t team);
    void AddToTeam(int64_t team, const std::string& aid);
    void RemoveFromTeam(const std::string& aid);
    void PushTeamChange(int64_t team, int added, int removed);

    LobbyState& state;
    LobbyChat& chat;
    std::set<std::string> usersWithChangedTeam;
};

}  // namespace brawl
