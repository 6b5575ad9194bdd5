#include "servers/lobby/LobbyTeams.h"

#include <algorithm>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int maxTeamSize = 4;
constexpr int64_t offerSeconds = 60;
constexpr int64_t maxPendingOffers = 5;  // from one user to another; each interrupts the receiver's game
constexpr int64_t maxAbsence = 60'000;   // milliseconds; members who are offline for longer can be replaced

team::Invite MakeInvite(int64_t offer, int64_t team, const std::string& from, const std::string& to, int64_t until) {
    team::Invite invite;
    invite.set_inviteid(LobbyState::WriteId('i', offer));
    invite.set_teamid(LobbyState::WriteId('t', team));
    invite.set_aid(to);
    invite.set_fromaid(from);
    invite.set_validuntil(until);
    return invite;
}

team::Enquire MakeEnquire(int64_t offer, int64_t team, const std::string& from, const std::string& to, int64_t until) {
    team::Enquire enquire;
    enquire.set_enquireid(LobbyState::WriteId('e', offer));
    enquire.set_teamid(LobbyState::WriteId('t', team));
    enquire.set_aid(from);
    enquire.set_toaid(to);
    enquire.set_validuntil(until);
    return enquire;
}

}  // namespace

LobbyTeams::LobbyTeams(LobbyState& state, LobbyChat& chat) : state(state), chat(chat) {}

int64_t LobbyTeams::TeamOf(const std::string& aid) {
    const auto found = state.database.Run("SELECT team FROM team_members WHERE aid = ?", {aid});
    return found.empty() ? 0 : found[0].Number(0);
}

std::string LobbyTeams::VisibleTeamId(int64_t team, const std::string& viewer) {
    return LobbyState::WriteId('t', TeamOf(viewer) == team ? team : 0);
}

void LobbyTeams::SendTeamState(const std::string& aid) {
    if (const int64_t team = TeamOf(aid)) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = DescribeTeam(team);
        state.Push(aid, pellobby_team_on_change, change);
    }
    SendPendingOffers(aid);
}

/// Sends a user all invitations and requests that are still valid. This is also necessary after each answer, because
/// the client deletes all invitations when it accepts one, and all requests likewise.
void LobbyTeams::SendPendingOffers(const std::string& aid) {
    for (const auto& row :
         state.database.Run("SELECT offer, kind, team, sender, until FROM offers WHERE receiver = ? AND until > ?",
                            {aid, LobbyState::Now() / 1000})) {
        const int64_t offer = row.Number(0), team = row.Number(2), until = row.Number(4);
        const std::string& sender = row.Text(3);
        const bool invited = row.Text(1) == "invite";
        if (FindJoinError(team, invited ? aid : sender) != 0) continue;
        if (invited)
            PushInvite(MakeInvite(offer, team, sender, aid, until));
        else
            PushEnquire(MakeEnquire(offer, team, sender, aid, until));
    }
}

void LobbyTeams::PushInvite(const team::Invite& invite) {
    team::C_ON_INVITE push;
    *push.mutable_invite() = invite;
    state.Push(invite.aid(), pellobby_team_on_invite, push);
}

void LobbyTeams::PushEnquire(const team::Enquire& enquire) {
    team::C_ON_ENQUIRE push;
    *push.mutable_enquire() = enquire;
    state.Push(enquire.toaid(), pellobby_team_on_enquire, push);
}

/// Returns the members and settings of a team, or an empty message if the team doesn't exist. The leader is the member
/// who joined first.
common::Team LobbyTeams::DescribeTeam(int64_t team) {
    common::Team description;
    const auto found = state.database.Run("SELECT size, game FROM teams WHERE team = ?", {team});
    if (found.empty()) return description;
    description.set_teamid(LobbyState::WriteId('t', team));
    description.set_maxuser(static_cast<int32_t>(found[0].Number(0)));
    description.set_gameid(found[0].Text(1));
    for (const std::string& aid :
         state.QueryAccountIds("SELECT aid FROM team_members WHERE team = ? ORDER BY joined", {team}))
        description.add_members(aid);
    if (description.members_size() > 0) description.set_leaderaid(description.members(0));
    return description;
}

team::C_CREATE_TEAM LobbyTeams::CreateTeam(const std::string& caller, const team::S_CREATE_TEAM& request) {
    int64_t team = TeamOf(caller);  // a user who already has a team gets that one
    if (team == 0) {
        // The number is random, so that strangers can't guess it and join the team's match.
        state.database.Run("INSERT INTO teams (team, size, game) VALUES (random() & 0xffffffffffffff, ?, ?)",
                           {int64_t{std::clamp(request.maxuser(), 1, maxTeamSize)}, request.gameid()});
        team = state.database.LastInsertId();
        AddToTeam(team, caller);
    }
    team::C_CREATE_TEAM reply;
    *reply.mutable_team() = DescribeTeam(team);
    return reply;
}

/// Returns a team. If it no longer exists, returns the user's own team, which may have changed during the request.
team::C_GET_TEAM LobbyTeams::GetTeam(const std::string& caller, const team::S_GET_TEAM& request) {
    team::C_GET_TEAM reply;
    common::Team team = DescribeTeam(LobbyState::ReadId('t', request.teamid()));
    if (team.members_size() == 0) team = DescribeTeam(TeamOf(caller));
    reply.set_found(team.members_size() > 0);
    if (reply.found()) *reply.mutable_team() = team;
    return reply;
}

bool LobbyTeams::HasOnlineTeammate(int64_t team, const std::string& aid) {
    const common::Team description = DescribeTeam(team);
    return std::ranges::any_of(description.members(), [&](const std::string& member) {
        return member != aid && state.online.contains(member);
    });
}

/// Returns the error code if a user can't join a team, or 0 if they can. A user who is in another team can only join if
/// no other member of that team is online. This lets friends join who have invited each other: each of them is alone in
/// a team, because inviting somebody creates one.
int32_t LobbyTeams::FindJoinError(int64_t team, const std::string& aid) {
    const common::Team description = DescribeTeam(team);
    if (description.members_size() == 0) return ERR_TEAMID_NOT_FOUND;
    const int64_t current = TeamOf(aid);
    if (current == team) return ERR_ALREADY_IN_TEAM;
    if (current != 0 && HasOnlineTeammate(current, aid)) return ERR_ALREADY_IN_OTHER_TEAM;
    return description.members_size() >= description.maxuser() && FindReplaceableMember(team).empty() ? ERR_TEAM_FULL
                                                                                                      : 0;
}

/// Returns the member who has been offline longest, for at least a minute, and whose place a new member can take.
/// Returns an empty text if there is none.
std::string LobbyTeams::FindReplaceableMember(int64_t team) {
    for (const std::string& aid : state.QueryAccountIds(
             "SELECT aid FROM team_members JOIN users USING (aid) WHERE team = ? AND seen < ? ORDER BY seen",
             {team, LobbyState::Now() - maxAbsence}))
        if (!state.online.contains(aid)) return aid;
    return "";
}

/// Adds a user to a team and removes them from their old one. If the team is full, an offline member loses the place.
void LobbyTeams::AddToTeam(int64_t team, const std::string& aid) {
    const common::Team before = DescribeTeam(team);
    const std::string replaced = before.members_size() >= before.maxuser() ? FindReplaceableMember(team) : "";
    RemoveFromTeam(aid);
    state.database.Run("INSERT INTO team_members (team, aid) VALUES (?, ?)", {team, aid});
    RemoveFromTeam(replaced);
}

/// Removes a user from their team, and deletes the team if it is empty.
void LobbyTeams::RemoveFromTeam(const std::string& aid) {
    const int64_t team = TeamOf(aid);
    state.database.Run("DELETE FROM team_members WHERE aid = ?", {aid});
    state.database.Run("DELETE FROM teams WHERE team = ?1 AND NOT EXISTS (SELECT 1 FROM team_members WHERE team = ?1)",
                       {team});
}

void LobbyTeams::PushTeamChange(int64_t team, int added, int removed) {
    team::C_ON_TEAMCHANGE change;
    change.set_added(added);
    change.set_removed(removed);
    *change.mutable_team() = DescribeTeam(team);
    for (const std::string& aid : change.team().members()) {
        state.Push(aid, pellobby_team_on_change, change);
        usersWithChangedTeam.insert(aid);
    }
}

std::set<std::string> LobbyTeams::TakeUsersWithChangedTeam() { return std::exchange(usersWithChangedTeam, {}); }

int64_t LobbyTeams::AddOffer(const char* kind, int64_t team, const std::string& sender, const std::string& receiver,
                             int64_t until) {
    state.database.Run("DELETE FROM offers WHERE until <= ?", {LobbyState::Now() / 1000});
    state.database.Run("INSERT INTO offers (kind, team, sender, receiver, until) VALUES (?, ?, ?, ?, ?)",
                       {kind, team, sender, receiver, until});
    return state.database.LastInsertId();
}

bool LobbyTeams::HasTooManyOffers(const char* kind, const std::string& sender, const std::string& receiver) {
    return state.database
               .Run("SELECT count(*) FROM offers WHERE kind = ? AND sender = ? AND receiver = ? AND until > ?",
                    {kind, sender, receiver, LobbyState::Now() / 1000})[0]
               .Number(0) >= maxPendingOffers;
}

team::C_INVITE LobbyTeams::Invite(const std::string& caller, const team::S_INVITE& request) {
    team::C_INVITE reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const int32_t error = !state.UserExists(request.aid())                    ? ERR_AID_NOT_FOUND
                          : team == 0 || TeamOf(caller) != team               ? ERR_NOT_IN_TEAM
                          : HasTooManyOffers("invite", caller, request.aid()) ? ERR_INVITE
                                                                              : FindJoinError(team, request.aid());
    reply.set_errorcode(error);
    if (error != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + offerSeconds;
    *reply.mutable_invite() =
        MakeInvite(AddOffer("invite", team, caller, request.aid(), until), team, caller, request.aid(), until);
    PushInvite(reply.invite());
    chat.PostNotice(caller, request.aid(), request.teamid(), common::MESSAGE_INVITE);
    return reply;
}

team::C_JOIN_TEAM LobbyTeams::JoinTeam(const std::string& caller, const team::S_JOIN_TEAM& request) {
    team::C_JOIN_TEAM reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const bool invited = !state.database
                              .Run(
                                  "SELECT 1 FROM offers WHERE offer = ? AND kind = 'invite' AND team = ?"
                                  " AND receiver = ? AND until > ?",
                                  {LobbyState::ReadId('i', request.inviteid()), team, caller, LobbyState::Now() / 1000})
                              .empty();
    const int32_t error = invited ? FindJoinError(team, caller) : ERR_INVITE;
    reply.set_errorcode(error);
    if (error == 0) {
        AddToTeam(team, caller);
        *reply.mutable_team() = DescribeTeam(team);
        PushTeamChange(team, 1, 0);
    }
    SendPendingOffers(caller);
    return reply;
}

team::C_LEAVE_TEAM LobbyTeams::LeaveTeam(const std::string& caller, const team::S_LEAVE_TEAM& request) {
    team::C_LEAVE_TEAM reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    if (team == 0 || TeamOf(caller) != team) {
        reply.set_errorcode(ERR_NOT_IN_TEAM);
        return reply;
    }
    RemoveFromTeam(caller);
    usersWithChangedTeam.insert(caller);
    PushTeamChange(team, 0, 1);
    return reply;
}

team::C_ASK_JOIN LobbyTeams::AskJoin(const std::string& caller, const team::S_ASK_JOIN& request) {
    team::C_ASK_JOIN reply;
    const int64_t team = TeamOf(request.toaid());  // the client doesn't know the id of that team
    const int32_t error = team == 0                                              ? ERR_TEAMID_NOT_FOUND
                          : HasTooManyOffers("enquire", caller, request.toaid()) ? ERR_ENQUIRE
                                                                                 : FindJoinError(team, caller);
    reply.set_errorcode(error);
    if (error != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + offerSeconds;
    const int64_t offer = AddOffer("enquire", team, caller, request.toaid(), until);
    PushEnquire(MakeEnquire(offer, team, caller, request.toaid(), until));
    *reply.mutable_enquire() = MakeEnquire(offer, 0, caller, request.toaid(), until);
    chat.PostNotice(caller, request.toaid(), reply.enquire().teamid(), common::MESSAGE_ASKJOIN);
    return reply;
}

team::C_ACCEPT_JOIN LobbyTeams::AcceptJoin(const std::string& caller, const team::S_ACCEPT_JOIN& request) {
    team::C_ACCEPT_JOIN reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const bool asked =
        !state.database
             .Run(
                 "SELECT 1 FROM offers WHERE offer = ? AND kind = 'enquire' AND team = ?"
                 " AND sender = ? AND receiver = ? AND until > ?",
                 {LobbyState::ReadId('e', request.enquireid()), team, request.aid(), caller, LobbyState::Now() / 1000})
             .empty();
    const int32_t error = !asked                   ? ERR_ENQUIRE
                          : TeamOf(caller) != team ? ERR_NOT_IN_TEAM
                                                   : FindJoinError(team, request.aid());
    reply.set_errorcode(error);
    if (error == 0) {
        AddToTeam(team, request.aid());
        *reply.mutable_team() = DescribeTeam(team);
        PushTeamChange(team, 1, 0);
    }
    SendPendingOffers(caller);
    return reply;
}

}  // namespace brawl
