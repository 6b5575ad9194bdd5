#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "servers/lobby/LobbyChat.h"
#include "servers/lobby/LobbyState.h"
#include "team/team.pb.h"

namespace brawl {

/// Who plays together. A user is in one team at most, and comes in by a member's invitation or consent.
class LobbyTeams {
public:
    LobbyTeams(LobbyState& state, LobbyChat& chat);

    team::C_CREATE_TEAM CreateTeam(const std::string& me, const team::S_CREATE_TEAM& request);
    team::C_INVITE Invite(const std::string& me, const team::S_INVITE& request);
    team::C_GET_TEAM GetTeam(const std::string& me, const team::S_GET_TEAM& request);
    team::C_JOIN_TEAM JoinTeam(const std::string& me, const team::S_JOIN_TEAM& request);
    team::C_LEAVE_TEAM LeaveTeam(const std::string& me, const team::S_LEAVE_TEAM& request);
    team::C_ASK_JOIN AskJoin(const std::string& me, const team::S_ASK_JOIN& request);
    team::C_ACCEPT_JOIN AcceptJoin(const std::string& me, const team::S_ACCEPT_JOIN& request);

    /// Tells the account how its team is now, and which invitations and requests still wait for its answer.
    void TellState(const std::string& aid);

    /// Whose team has changed since the last question.
    std::set<std::string> TakeRegrouped();

    /// The number of the user's team; 0 without one.
    int64_t TeamOf(const std::string& aid);
    /// The team's id, by which its members find each other in a match. Others hear only that there is a team.
    std::string TellId(int64_t team, const std::string& viewer);
    common::Team DescribeTeam(int64_t team);
    /// Whether somebody else of the team is online.
    bool HasCompany(int64_t team, const std::string& aid);

private:
    int32_t WhyNotJoin(int64_t team, const std::string& aid);
    /// Somebody may join a team within a minute, when the receiver or, for "invite", the sender wishes it. Returns the
    /// offer's number.
    int64_t Offer(const char* kind, int64_t team, const std::string& sender, const std::string& receiver,
                  int64_t until);
    bool HasOfferedEnough(const char* kind, const std::string& sender, const std::string& receiver);
    void TellOffers(const std::string& aid);
    void PushInvite(const team::Invite& invite);
    void PushEnquire(const team::Enquire& enquire);
    std::string FindAbsent(int64_t team);
    void AddToTeam(int64_t team, const std::string& aid);
    void TakeOut(const std::string& aid);
    void PushTeamChange(int64_t team, int added, int removed);

    LobbyState& state;
    LobbyChat& chat;
    std::set<std::string> regrouped;
};

}  // namespace brawl
