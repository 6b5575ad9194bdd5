#include "servers/lobby/LobbyTeams.h"

#include <algorithm>

namespace brawl {

using namespace Tovakit;

namespace {

constexpr int teamSize = 4;
constexpr int64_t offerSeconds = 60;
constexpr int64_t mostOffers = 5;       // from one to another in that time: each rises over whatever the other plays
constexpr int64_t longestCut = 60'000;  // milliseconds; who is away for longer logs in anew, and hears of no team then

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
    const auto found = state.database.Ask("SELECT team FROM team_members WHERE aid = ?", {aid});
    return found.empty() ? 0 : found[0].Number(0);
}

std::string LobbyTeams::TellId(int64_t team, const std::string& viewer) {
    return LobbyState::WriteId('t', TeamOf(viewer) == team ? team : 0);
}

void LobbyTeams::TellState(const std::string& aid) {
    if (const int64_t team = TeamOf(aid)) {
        team::C_ON_TEAMCHANGE change;
        *change.mutable_team() = DescribeTeam(team);
        state.Push(aid, pellobby_team_on_change, change);
    }
    TellOffers(aid);
}

/// The invitations and requests that still wait for this user. A client forgets all of a kind when it accepts one.
void LobbyTeams::TellOffers(const std::string& aid) {
    for (const auto& row :
         state.database.Ask("SELECT offer, kind, team, sender, until FROM offers WHERE receiver = ? AND until > ?",
                            {aid, LobbyState::Now() / 1000})) {
        const int64_t offer = row.Number(0), team = row.Number(2), until = row.Number(4);
        const std::string& sender = row.Text(3);
        const bool invited = row.Text(1) == "invite";
        if (WhyNotJoin(team, invited ? aid : sender) != 0) continue;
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

/// Whoever has been in the team longest leads it.
common::Team LobbyTeams::DescribeTeam(int64_t team) {
    common::Team description;
    const auto found = state.database.Ask("SELECT size, game FROM teams WHERE team = ?", {team});
    if (found.empty()) return description;
    description.set_teamid(LobbyState::WriteId('t', team));
    description.set_maxuser(static_cast<int32_t>(found[0].Number(0)));
    description.set_gameid(found[0].Text(1));
    for (const std::string& aid : state.AskAids("SELECT aid FROM team_members WHERE team = ? ORDER BY joined", {team}))
        description.add_members(aid);
    if (description.members_size() > 0) description.set_leaderaid(description.members(0));
    return description;
}

team::C_CREATE_TEAM LobbyTeams::CreateTeam(const std::string& me, const team::S_CREATE_TEAM& request) {
    int64_t team = TeamOf(me);  // a client that doesn't know of its team yet learns of it now
    if (team == 0) {
        // Nobody guesses the number, or strangers would take the places in the team's match.
        state.database.Ask("INSERT INTO teams (team, size, game) VALUES (random() & 0xffffffffffffff, ?, ?)",
                           {int64_t{std::clamp(request.maxuser(), 1, teamSize)}, request.gameid()});
        team = state.database.LastNumber();
        AddToTeam(team, me);
    }
    team::C_CREATE_TEAM reply;
    *reply.mutable_team() = DescribeTeam(team);
    return reply;
}

/// Whoever asks for a team that is gone hears of the own one: the question may have been on its way while they changed.
team::C_GET_TEAM LobbyTeams::GetTeam(const std::string& me, const team::S_GET_TEAM& request) {
    team::C_GET_TEAM reply;
    common::Team team = DescribeTeam(LobbyState::ReadId('t', request.teamid()));
    if (team.members_size() == 0) team = DescribeTeam(TeamOf(me));
    reply.set_found(team.members_size() > 0);
    if (reply.found()) *reply.mutable_team() = team;
    return reply;
}

bool LobbyTeams::HasCompany(int64_t team, const std::string& aid) {
    const common::Team description = DescribeTeam(team);
    return std::ranges::any_of(description.members(), [&](const std::string& member) {
        return member != aid && state.online.contains(member);
    });
}

/// The error code that keeps a user out of a team; 0 when the user may join. Nobody is kept by a team in which they are
/// alone: an invitation makes one, and two friends may have invited each other; or the others aren't here this evening.
int32_t LobbyTeams::WhyNotJoin(int64_t team, const std::string& aid) {
    const common::Team description = DescribeTeam(team);
    if (description.members_size() == 0) return ERR_TEAMID_NOT_FOUND;
    const int64_t current = TeamOf(aid);
    if (current == team) return ERR_ALREADY_IN_TEAM;
    if (current != 0 && HasCompany(current, aid)) return ERR_ALREADY_IN_OTHER_TEAM;
    return description.members_size() >= description.maxuser() && FindAbsent(team).empty() ? ERR_TEAM_FULL : 0;
}

/// Who went first of those who aren't here any more, and gives up the place that a newcomer needs.
std::string LobbyTeams::FindAbsent(int64_t team) {
    for (const std::string& aid :
         state.AskAids("SELECT aid FROM team_members JOIN users USING (aid) WHERE team = ? AND seen < ? ORDER BY seen",
                       {team, LobbyState::Now() - longestCut}))
        if (!state.online.contains(aid)) return aid;
    return "";
}

void LobbyTeams::AddToTeam(int64_t team, const std::string& aid) {
    const common::Team before = DescribeTeam(team);
    const std::string absent = before.members_size() >= before.maxuser() ? FindAbsent(team) : "";
    TakeOut(aid);
    state.database.Ask("INSERT INTO team_members (team, aid) VALUES (?, ?)", {team, aid});
    TakeOut(absent);
}

/// Of whichever team the user is in. It goes with its last member.
void LobbyTeams::TakeOut(const std::string& aid) {
    const int64_t team = TeamOf(aid);
    state.database.Ask("DELETE FROM team_members WHERE aid = ?", {aid});
    state.database.Ask("DELETE FROM teams WHERE team = ?1 AND NOT EXISTS (SELECT 1 FROM team_members WHERE team = ?1)",
                       {team});
}

void LobbyTeams::PushTeamChange(int64_t team, int added, int removed) {
    team::C_ON_TEAMCHANGE change;
    change.set_added(added);
    change.set_removed(removed);
    *change.mutable_team() = DescribeTeam(team);
    for (const std::string& aid : change.team().members()) {
        state.Push(aid, pellobby_team_on_change, change);
        regrouped.insert(aid);
    }
}

std::set<std::string> LobbyTeams::TakeRegrouped() { return std::exchange(regrouped, {}); }

int64_t LobbyTeams::Offer(const char* kind, int64_t team, const std::string& sender, const std::string& receiver,
                          int64_t until) {
    state.database.Ask("DELETE FROM offers WHERE until <= ?", {LobbyState::Now() / 1000});
    state.database.Ask("INSERT INTO offers (kind, team, sender, receiver, until) VALUES (?, ?, ?, ?, ?)",
                       {kind, team, sender, receiver, until});
    return state.database.LastNumber();
}

bool LobbyTeams::HasOfferedEnough(const char* kind, const std::string& sender, const std::string& receiver) {
    return state.database
               .Ask("SELECT count(*) FROM offers WHERE kind = ? AND sender = ? AND receiver = ? AND until > ?",
                    {kind, sender, receiver, LobbyState::Now() / 1000})[0]
               .Number(0) >= mostOffers;
}

team::C_INVITE LobbyTeams::Invite(const std::string& me, const team::S_INVITE& request) {
    team::C_INVITE reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const int32_t problem = !state.Exists(request.aid())                    ? ERR_AID_NOT_FOUND
                            : team == 0 || TeamOf(me) != team               ? ERR_NOT_IN_TEAM
                            : HasOfferedEnough("invite", me, request.aid()) ? ERR_INVITE
                                                                            : WhyNotJoin(team, request.aid());
    reply.set_errorcode(problem);
    if (problem != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + offerSeconds;
    *reply.mutable_invite() =
        MakeInvite(Offer("invite", team, me, request.aid(), until), team, me, request.aid(), until);
    PushInvite(reply.invite());
    chat.Notify(me, request.aid(), request.teamid(), common::MESSAGE_INVITE);
    return reply;
}

team::C_JOIN_TEAM LobbyTeams::JoinTeam(const std::string& me, const team::S_JOIN_TEAM& request) {
    team::C_JOIN_TEAM reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const bool invited = !state.database
                              .Ask(
                                  "SELECT 1 FROM offers WHERE offer = ? AND kind = 'invite' AND team = ?"
                                  " AND receiver = ? AND until > ?",
                                  {LobbyState::ReadId('i', request.inviteid()), team, me, LobbyState::Now() / 1000})
                              .empty();
    const int32_t problem = invited ? WhyNotJoin(team, me) : ERR_INVITE;
    reply.set_errorcode(problem);
    if (problem == 0) {
        AddToTeam(team, me);
        *reply.mutable_team() = DescribeTeam(team);
        PushTeamChange(team, 1, 0);
    }
    TellOffers(me);
    return reply;
}

team::C_LEAVE_TEAM LobbyTeams::LeaveTeam(const std::string& me, const team::S_LEAVE_TEAM& request) {
    team::C_LEAVE_TEAM reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    if (team == 0 || TeamOf(me) != team) {
        reply.set_errorcode(ERR_NOT_IN_TEAM);
        return reply;
    }
    TakeOut(me);
    regrouped.insert(me);
    PushTeamChange(team, 0, 1);
    return reply;
}

team::C_ASK_JOIN LobbyTeams::AskJoin(const std::string& me, const team::S_ASK_JOIN& request) {
    team::C_ASK_JOIN reply;
    const int64_t team = TeamOf(request.toaid());  // whose id isn't known to who asks
    const int32_t problem = team == 0                                          ? ERR_TEAMID_NOT_FOUND
                            : HasOfferedEnough("enquire", me, request.toaid()) ? ERR_ENQUIRE
                                                                               : WhyNotJoin(team, me);
    reply.set_errorcode(problem);
    if (problem != 0) return reply;

    const int64_t until = LobbyState::Now() / 1000 + offerSeconds;
    const int64_t offer = Offer("enquire", team, me, request.toaid(), until);
    PushEnquire(MakeEnquire(offer, team, me, request.toaid(), until));
    *reply.mutable_enquire() = MakeEnquire(offer, 0, me, request.toaid(), until);
    chat.Notify(me, request.toaid(), reply.enquire().teamid(), common::MESSAGE_ASKJOIN);
    return reply;
}

team::C_ACCEPT_JOIN LobbyTeams::AcceptJoin(const std::string& me, const team::S_ACCEPT_JOIN& request) {
    team::C_ACCEPT_JOIN reply;
    const int64_t team = LobbyState::ReadId('t', request.teamid());
    const bool asked =
        !state.database
             .Ask(
                 "SELECT 1 FROM offers WHERE offer = ? AND kind = 'enquire' AND team = ?"
                 " AND sender = ? AND receiver = ? AND until > ?",
                 {LobbyState::ReadId('e', request.enquireid()), team, request.aid(), me, LobbyState::Now() / 1000})
             .empty();
    const int32_t problem = !asked               ? ERR_ENQUIRE
                            : TeamOf(me) != team ? ERR_NOT_IN_TEAM
                                                 : WhyNotJoin(team, request.aid());
    reply.set_errorcode(problem);
    if (problem == 0) {
        AddToTeam(team, request.aid());
        *reply.mutable_team() = DescribeTeam(team);
        PushTeamChange(team, 1, 0);
    }
    TellOffers(me);
    return reply;
}

}  // namespace brawl
