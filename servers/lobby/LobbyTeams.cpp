#include "servers/lobby/LobbyTeams.h"

#include <algorithm>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int kMaxTeamSize = 4;

constexpr int64_t kOfferSeconds = 60;     // how long an offer is valid
constexpr int64_t kMaxPendingOffers = 5;  // from one user to another; each interrupts the receiver's game
constexpr int64_t kMaxAbsence = 60'000;   // milliseconds; members who are offline for longer can be replaced

team::Invite MakeInvite(int64_t offer, int64_t team, const std::string& from, const std::string& to, int64_t until) {
    team::Invite invite;
    invite.set_inviteid(LobbyState::FormatId('i', offer));
    invite.set_teamid(LobbyState::FormatId('t', team));
    invite.set_aid(to);
    invite.set_fromaid(from);
    invite.set_validuntil(until);
    return invite;
}

team::Enquire MakeEnquire(int64_t offer, int64_t team, const std::string& from, const std::string& to, int64_t until) {
    team::Enquire enquire;
    enquire.set_enquireid(LobbyState::FormatId('e', offer));
    enquire.set_teamid(LobbyState::FormatId('t', team));
    enquire.set_aid(from);
    enquire.set_toaid(to);
    enquire.set_validuntil(until);
    return enquire;
}

}  // namespace

LobbyTeams::LobbyTeams(LobbyState& state, LobbyChat& chat) : state(state), chat(chat) {}

int64_t LobbyTeams::GetTeamNumber(const std::string& accountId) {
    const auto found = state.database.Run("SELECT team FROM team_members WHERE aid = ?", {accountId});
    return found.empty() ? 0 : found[0].Number(0);
}

std::string LobbyTeams::GetTeamIdIfMember(int64_t teamNumber, const std::string& viewerId) {
    return LobbyState::FormatId('t', GetTeamNumber(viewerId) == teamNumber ? teamNumber : 0);
}

void LobbyTeams::SendTeamState(const std::string& accountId) {
    if (const int64_t team = GetTeamNumber(accountId)) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = LoadTeam(team);
        state.AddPush(accountId, pellobby_team_on_change, change);
    }
    SendPendingOffers(accountId);
}

/// Sends a user all offers that are still valid. Must also be called when the user has accepted one of them, because
/// the client then deletes all others of the same kind.
void LobbyTeams::SendPendingOffers(const std::string& accountId) {
    for (const auto& row :
         state.database.Run("SELECT offer, kind, team, sender, until FROM offers WHERE receiver = ? AND until > ?",
                            {accountId, LobbyState::Now() / 1000})) {
        const int64_t offer = row.Number(0), team = row.Number(2), until = row.Number(4);
        const std::string& sender = row.Text(3);
        const bool invited = row.Text(1) == "invite";
        if (GetJoinErrorCode(team, invited ? accountId : sender) != 0) continue;
        if (invited)
            SendInvite(MakeInvite(offer, team, sender, accountId, until));
        else
            SendEnquire(MakeEnquire(offer, team, sender, accountId, until));
    }
}

void LobbyTeams::SendInvite(const team::Invite& invite) {
    team::C_ON_INVITE push;
    *push.mutable_invite() = invite;
    state.AddPush(invite.aid(), pellobby_team_on_invite, push);
}

void LobbyTeams::SendEnquire(const team::Enquire& enquire) {
    team::C_ON_ENQUIRE push;
    *push.mutable_enquire() = enquire;
    state.AddPush(enquire.toaid(), pellobby_team_on_enquire, push);
}

/// Returns the members and settings of a team, or an empty message if the team doesn't exist. The leader is the member
/// who joined first.
common::Team LobbyTeams::LoadTeam(int64_t teamNumber) {
    common::Team description;
    const auto found = state.database.Run("SELECT size, game FROM teams WHERE team = ?", {teamNumber});
    if (found.empty()) return description;
    description.set_teamid(LobbyState::FormatId('t', teamNumber));
    description.set_maxuser(static_cast<int32_t>(found[0].Number(0)));
    description.set_gameid(found[0].Text(1));
    for (const std::string& aid :
         state.QueryAccountIds("SELECT aid FROM team_members WHERE team = ? ORDER BY joined", {teamNumber}))
        description.add_members(aid);
    if (description.members_size() > 0) description.set_leaderaid(description.members(0));
    return description;
}

team::C_CREATE_TEAM LobbyTeams::CreateTeam(const std::string& callerId, const team::S_CREATE_TEAM& request) {
    int64_t team = GetTeamNumber(callerId);  // if the user is already in a team, returns that team
    if (team == 0) {
        // The number is random, so that strangers can't guess it and join the team's match.
        state.database.Run("INSERT INTO teams (team, size, game) VALUES (random() & 0xffffffffffffff, ?, ?)",
                           {int64_t{std::clamp(request.maxuser(), 1, kMaxTeamSize)}, request.gameid()});
        team = state.database.LastInsertId();
        AddToTeam(team, callerId);
    }
    team::C_CREATE_TEAM reply;
    *reply.mutable_team() = LoadTeam(team);
    return reply;
}

/// Returns the requested team. If it no longer exists, returns the caller's current team, because the caller may have
/// changed teams in the meantime.
team::C_GET_TEAM LobbyTeams::GetTeam(const std::string& callerId, const team::S_GET_TEAM& request) {
    team::C_GET_TEAM reply;
    common::Team team = LoadTeam(LobbyState::ParseId('t', request.teamid()));
    if (team.members_size() == 0) team = LoadTeam(GetTeamNumber(callerId));
    reply.set_found(team.members_size() > 0);
    if (reply.found()) *reply.mutable_team() = team;
    return reply;
}

bool LobbyTeams::HasOnlineTeammate(int64_t teamNumber, const std::string& accountId) {
    const common::Team description = LoadTeam(teamNumber);
    return std::ranges::any_of(description.members(), [&](const std::string& member) {
        return member != accountId && state.online.contains(member);
    });
}

/// Returns the error code if a user can't join a team, or 0 if they can. A user who is in another team can only join if
/// none of their current teammates is online.
///
/// This rule lets friends join each other after both have sent an invitation. The first invitation of a user creates a
/// team, so each of the friends is alone in a team.
int32_t LobbyTeams::GetJoinErrorCode(int64_t teamNumber, const std::string& accountId) {
    const common::Team description = LoadTeam(teamNumber);
    if (description.members_size() == 0) return ERR_TEAMID_NOT_FOUND;
    const int64_t current = GetTeamNumber(accountId);
    if (current == teamNumber) return ERR_ALREADY_IN_TEAM;
    if (current != 0 && HasOnlineTeammate(current, accountId)) return ERR_ALREADY_IN_OTHER_TEAM;
    return description.members_size() >= description.maxuser() && FindLongestOfflineMember(teamNumber).empty()
               ? ERR_TEAM_FULL
               : 0;
}

/// Returns the member who has been offline longest, so that a new member can replace them. Returns an empty text if
/// nobody has been offline for at least a minute.
std::string LobbyTeams::FindLongestOfflineMember(int64_t teamNumber) {
    for (const std::string& aid : state.QueryAccountIds(
             "SELECT aid FROM team_members JOIN users USING (aid) WHERE team = ? AND seen < ? ORDER BY seen",
             {teamNumber, LobbyState::Now() - kMaxAbsence}))
        if (!state.online.contains(aid)) return aid;
    return "";
}

/// Adds a user to a team and removes them from their old team. If the new team is full, the user replaces an offline
/// member.
void LobbyTeams::AddToTeam(int64_t teamNumber, const std::string& accountId) {
    const common::Team before = LoadTeam(teamNumber);
    const std::string replaced = before.members_size() >= before.maxuser() ? FindLongestOfflineMember(teamNumber) : "";
    RemoveFromTeam(accountId);
    state.database.Run("INSERT INTO team_members (team, aid) VALUES (?, ?)", {teamNumber, accountId});
    RemoveFromTeam(replaced);
}

/// Removes a user from their team, and deletes the team if it is empty.
void LobbyTeams::RemoveFromTeam(const std::string& accountId) {
    const int64_t team = GetTeamNumber(accountId);
    const common::Team before = LoadTeam(team);
    usersWithChangedTeam.insert(before.members().begin(), before.members().end());
    state.database.Run("DELETE FROM team_members WHERE aid = ?", {accountId});
    state.database.Run("DELETE FROM teams WHERE team = ?1 AND NOT EXISTS (SELECT 1 FROM team_members WHERE team = ?1)",
                       {team});
}

void LobbyTeams::SendTeamChangeToMembers(int64_t teamNumber, int addedCount, int removedCount) {
    team::C_ON_TEAMCHANGE change;
    change.set_added(addedCount);
    change.set_removed(removedCount);
    *change.mutable_team() = LoadTeam(teamNumber);
    for (const std::string& aid : change.team().members()) {
        state.AddPush(aid, pellobby_team_on_change, change);
        usersWithChangedTeam.insert(aid);
    }
}

std::set<std::string> LobbyTeams::TakeUsersWithChangedTeam() { return std::exchange(usersWithChangedTeam, {}); }

int64_t LobbyTeams::AddOffer(const char* kind, int64_t teamNumber, const std::string& senderId,
                             const std::string& receiverId, int64_t validUntil) {
    state.database.Run("DELETE FROM offers WHERE until <= ?", {LobbyState::Now() / 1000});
    state.database.Run("INSERT INTO offers (kind, team, sender, receiver, until) VALUES (?, ?, ?, ?, ?)",
                       {kind, teamNumber, senderId, receiverId, validUntil});
    return state.database.LastInsertId();
}

bool LobbyTeams::HasTooManyOffers(const char* kind, const std::string& senderId, const std::string& receiverId) {
    return state.database
               .Run("SELECT count(*) FROM offers WHERE kind = ? AND sender = ? AND receiver = ? AND until > ?",
                    {kind, senderId, receiverId, LobbyState::Now() / 1000})[0]
               .Number(0) >= kMaxPendingOffers;
}

bool LobbyTeams::HasValidOffer(const char* kind, int64_t offerNumber, int64_t teamNumber, const std::string& receiverId,
                               const std::optional<std::string>& senderId) {
    const auto found = state.database.Run(
        "SELECT sender FROM offers WHERE offer = ? AND kind = ? AND team = ? AND receiver = ? AND until > ?",
        {offerNumber, kind, teamNumber, receiverId, LobbyState::Now() / 1000});
    return !found.empty() && (!senderId || found[0].Text(0) == *senderId);
}

team::C_INVITE LobbyTeams::Invite(const std::string& callerId, const team::S_INVITE& request) {
    team::C_INVITE reply;
    const int64_t team = LobbyState::ParseId('t', request.teamid());
    const int32_t error = !state.UserExists(request.aid())                      ? ERR_AID_NOT_FOUND
                          : team == 0 || GetTeamNumber(callerId) != team        ? ERR_NOT_IN_TEAM
                          : HasTooManyOffers("invite", callerId, request.aid()) ? ERR_INVITE
                                                                                : GetJoinErrorCode(team, request.aid());
    reply.set_errorcode(error);
    if (error != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + kOfferSeconds;
    *reply.mutable_invite() =
        MakeInvite(AddOffer("invite", team, callerId, request.aid(), until), team, callerId, request.aid(), until);
    SendInvite(reply.invite());
    chat.PostAutomaticMessage(callerId, request.aid(), request.teamid(), common::MESSAGE_INVITE);
    return reply;
}

team::C_JOIN_TEAM LobbyTeams::JoinTeam(const std::string& callerId, const team::S_JOIN_TEAM& request) {
    team::C_JOIN_TEAM reply;
    const int64_t team = LobbyState::ParseId('t', request.teamid());
    const bool invited = HasValidOffer("invite", LobbyState::ParseId('i', request.inviteid()), team, callerId);
    const int32_t error = invited ? GetJoinErrorCode(team, callerId) : ERR_INVITE;
    reply.set_errorcode(error);
    if (error == 0) {
        AddToTeam(team, callerId);
        *reply.mutable_team() = LoadTeam(team);
        SendTeamChangeToMembers(team, 1, 0);
    }
    SendPendingOffers(callerId);
    return reply;
}

team::C_LEAVE_TEAM LobbyTeams::LeaveTeam(const std::string& callerId, const team::S_LEAVE_TEAM& request) {
    team::C_LEAVE_TEAM reply;
    const int64_t team = LobbyState::ParseId('t', request.teamid());
    if (team == 0 || GetTeamNumber(callerId) != team) {
        reply.set_errorcode(ERR_NOT_IN_TEAM);
        return reply;
    }
    RemoveFromTeam(callerId);
    SendTeamChangeToMembers(team, 0, 1);
    return reply;
}

team::C_ASK_JOIN LobbyTeams::AskJoin(const std::string& callerId, const team::S_ASK_JOIN& request) {
    team::C_ASK_JOIN reply;
    const int64_t team = GetTeamNumber(request.toaid());  // not in the request, because the client doesn't know it
    const int32_t error = team == 0                                                ? ERR_TEAMID_NOT_FOUND
                          : HasTooManyOffers("enquire", callerId, request.toaid()) ? ERR_ENQUIRE
                                                                                   : GetJoinErrorCode(team, callerId);
    reply.set_errorcode(error);
    if (error != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + kOfferSeconds;
    const int64_t offer = AddOffer("enquire", team, callerId, request.toaid(), until);
    SendEnquire(MakeEnquire(offer, team, callerId, request.toaid(), until));
    // The answer contains "t0" instead of the team's id, because only members may know this id.
    *reply.mutable_enquire() = MakeEnquire(offer, 0, callerId, request.toaid(), until);
    chat.PostAutomaticMessage(callerId, request.toaid(), reply.enquire().teamid(), common::MESSAGE_ASKJOIN);
    return reply;
}

team::C_ACCEPT_JOIN LobbyTeams::AcceptJoin(const std::string& callerId, const team::S_ACCEPT_JOIN& request) {
    team::C_ACCEPT_JOIN reply;
    const int64_t team = LobbyState::ParseId('t', request.teamid());
    const bool asked =
        HasValidOffer("enquire", LobbyState::ParseId('e', request.enquireid()), team, callerId, request.aid());
    const int32_t error = !asked                            ? ERR_ENQUIRE
                          : GetTeamNumber(callerId) != team ? ERR_NOT_IN_TEAM
                                                            : GetJoinErrorCode(team, request.aid());
    reply.set_errorcode(error);
    if (error == 0) {
        AddToTeam(team, request.aid());
        *reply.mutable_team() = LoadTeam(team);
        SendTeamChangeToMembers(team, 1, 0);
    }
    SendPendingOffers(callerId);
    return reply;
}

}  // namespace brawl
