#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyState.h"
#include "team/team.pb.h"

namespace brawl {

/// Teams of players. Each user can be in one team. To join a team, a user needs an invitation from one of its members,
/// or asks a member and is accepted.
class LobbyTeams {
public:
    LobbyTeams(LobbyState& state, LobbyChat& chat);

    team::C_CREATE_TEAM CreateTeam(const std::string& callerId, const team::S_CREATE_TEAM& request);
    team::C_INVITE Invite(const std::string& callerId, const team::S_INVITE& request);
    team::C_GET_TEAM GetTeam(const std::string& callerId, const team::S_GET_TEAM& request);
    team::C_JOIN_TEAM JoinTeam(const std::string& callerId, const team::S_JOIN_TEAM& request);
    team::C_LEAVE_TEAM LeaveTeam(const std::string& callerId, const team::S_LEAVE_TEAM& request);
    team::C_ASK_JOIN AskJoin(const std::string& callerId, const team::S_ASK_JOIN& request);
    team::C_ACCEPT_JOIN AcceptJoin(const std::string& callerId, const team::S_ACCEPT_JOIN& request);

    /// Sends an account its team, and the invitations and join requests that are still valid.
    void SendTeamState(const std::string& accountId);

    /// Returns the users whose team has changed since the last call.
    std::set<std::string> TakeUsersWithChangedTeam();

    /// Returns the number of the user's team, or 0 if the user is in no team.
    int64_t GetTeamNumber(const std::string& accountId);
    /// Returns the team's id if the viewer is a member, and "t0" for all others. The name of the team's online match
    /// contains this id, so anybody who knows the id could join that match.
    std::string GetTeamIdIfMember(int64_t teamNumber, const std::string& viewerId);
    common::Team LoadTeam(int64_t teamNumber);
    /// Returns whether another member of the team is online.
    bool HasOnlineTeammate(int64_t teamNumber, const std::string& accountId);

private:
    int32_t GetJoinErrorCode(int64_t teamNumber, const std::string& accountId);
    /// Stores an invitation (kind "invite") or a join request (kind "enquire") and returns its number. `validUntil` is
    /// in seconds since 1970.
    int64_t AddInviteOrJoinRequest(const char* kind, int64_t teamNumber, const std::string& senderId,
                                   const std::string& receiverId, int64_t validUntil);
    bool HasTooManyInvitesOrJoinRequests(const char* kind, const std::string& senderId, const std::string& receiverId);
    void SendPendingInvitesAndJoinRequests(const std::string& accountId);
    void SendInvite(const team::Invite& invite);
    void SendJoinRequest(const team::Enquire& joinRequest);
    std::string FindLongestOfflineMember(int64_t teamNumber);
    void AddToTeam(int64_t teamNumber, const std::string& accountId);
    void RemoveFromTeam(const std::string& accountId);
    void SendTeamChangeToMembers(int64_t teamNumber, int addedCount, int removedCount);

    LobbyState& state;
    LobbyChat& chat;
    std::set<std::string> usersWithChangedTeam;
};

}  // namespace brawl
