#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyState.h"
#include "team/team.pb.h"

namespace brawl {

/// Teams of players. Each user can be in one team. To join a team, a user needs an invitation from one of its members,
/// or asks a member and is accepted. An "offer" is such an invitation or request.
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

    /// Sends an account its team, and all offers that it can still accept.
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
    /// Stores an offer and returns its number. `kind` is "invite" for an invitation, or "enquire" for a request.
    /// `validUntil` is in seconds since 1970.
    int64_t AddOffer(const char* kind, int64_t teamNumber, const std::string& senderId, const std::string& receiverId,
                     int64_t validUntil);
    bool HasTooManyOffers(const char* kind, const std::string& senderId, const std::string& receiverId);
    /// Returns whether the receiver can still accept this offer. Without `senderId`, any user may have sent it.
    bool HasValidOffer(const char* kind, int64_t offerNumber, int64_t teamNumber, const std::string& receiverId,
                       const std::optional<std::string>& senderId = {});
    void SendPendingOffers(const std::string& accountId);
    void SendInvite(const team::Invite& invite);
    void SendEnquire(const team::Enquire& enquire);
    std::string FindLongestOfflineMember(int64_t teamNumber);
    void AddToTeam(int64_t teamNumber, const std::string& accountId);
    void RemoveFromTeam(const std::string& accountId);
    void SendTeamChangeToMembers(int64_t teamNumber, int addedCount, int removedCount);

    LobbyState& state;
    LobbyChat& chat;
    std::set<std::string> usersWithChangedTeam;
};

}  // namespace brawl
