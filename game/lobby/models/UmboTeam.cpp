/*
 * Keeps the local user's team and the pending offers around it. Offers live in four maps keyed by
 * account id: invitations and join requests, each received or sent. Requests go out through
 * UmboPelLobby, and successful answers and pushes that carry a team meet in SetTeamChange, which
 * updates or clears the own team and then tells the friends module. Profiles that the friends
 * module doesn't have are requested separately, so a member can be in teamAids_ before having a
 * row in ListTeammateData. ActionTeamChangeCallback is fired before the team's fields change, the
 * other listeners after the change.
 */
#include "game/lobby/models/UmboTeam.h"

#include <algorithm>

#include "common/common.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "team/team.pb.h"
#include "user/user.pb.h"

namespace brawl {

using namespace Tovakit;

namespace {

// An unanswered profile request blocks another one for the same user for this long.
constexpr std::chrono::seconds kAnswerTimeout{15};

// Returns an offer even if it has expired, or null if this user has none.
template <class Offer>
std::shared_ptr<Offer> FindOffer(const std::map<std::string, std::shared_ptr<Offer>>& offers,
                                 const std::string& accountId) {
    const auto found = offers.find(accountId);
    return found == offers.end() ? nullptr : found->second;
}

// Treats an expired offer like a missing one, but leaves it in the map until it is removed or
// replaced.
template <class Offer>
std::shared_ptr<Offer> FindValidOffer(const std::map<std::string, std::shared_ptr<Offer>>& offers,
                                      const std::string& accountId) {
    const auto offer = FindOffer(offers, accountId);
    return offer && offer->IsValidTime() ? offer : nullptr;
}

bool Contains(const std::vector<std::string>& accountIds, const std::string& accountId) {
    return std::ranges::find(accountIds, accountId) != accountIds.end();
}

}  // namespace

UmboTeam::UmboTeam(UmboManager* manager) : manager_(manager) {}
// ClearTeamInfo also writes to the local user's profile, so the manager must still provide that
// profile here. The ignored ids are cleared only here: they outlast a change of team.
void UmboTeam::Destroy() {
    ClearTeamInfo();
    profileRequestTimes.clear();
    ignoredOfferIds.clear();
}

bool UmboTeam::HasTeam() const { return !teamId_.empty(); }
std::string UmboTeam::GetTeamId() const { return teamId_; }
// Counts the rows with a profile. While a profile is still requested, this is less than the size
// of teamAids_.
int32_t UmboTeam::GetTeamCount() const { return static_cast<int32_t>(ListTeammateData.size()); }
const std::vector<std::shared_ptr<TeammateData>>& UmboTeam::GetTeammates() const { return ListTeammateData; }

// Leaves out the local user, who has a row in the list too. Reads userProfile without a check, so
// a row must never be added with a null profile.
int32_t UmboTeam::CountOnlineTeammates() const {
    return static_cast<int32_t>(std::ranges::count_if(ListTeammateData, [this](const auto& teammate) {
        return teammate->ID != manager_->GetMyAid() && teammate->userProfile->is_online;
    }));
}

std::shared_ptr<TeammateData> UmboTeam::GetTeammateData(const std::string& id) const {
    const auto found = std::ranges::find_if(ListTeammateData, [&](const auto& teammate) { return teammate->ID == id; });
    return found == ListTeammateData.end() ? nullptr : *found;
}

std::shared_ptr<TeammateData> UmboTeam::GetTeammateDataByIndex(int32_t index) const {
    return index >= 0 && index < GetTeamCount() ? ListTeammateData[index] : nullptr;
}

// Doesn't check the time, so callers can still get an expired invitation. HasValidInviteFrom does
// check it.
std::shared_ptr<TeamInvite> UmboTeam::GetInvite(const std::string& accountId) const {
    return FindOffer(inviteMap, accountId);
}
std::shared_ptr<TeamEnquire> UmboTeam::GetEnquire(const std::string& accountId) const {
    return FindOffer(enquireMap, accountId);
}
bool UmboTeam::HasValidInviteFrom(const std::string& accountId) const {
    return FindValidOffer(inviteMap, accountId) != nullptr;
}
bool UmboTeam::HasValidEnquireFrom(const std::string& accountId) const {
    return FindValidOffer(enquireMap, accountId) != nullptr;
}
bool UmboTeam::HasValidSelfInvite(const std::string& accountId) const {
    return FindValidOffer(selfInviteMap, accountId) != nullptr;
}
bool UmboTeam::HasValidSelfEnquire(const std::string& accountId) const {
    return FindValidOffer(selfEnquireMap, accountId) != nullptr;
}

void UmboTeam::AddInvite(const std::string& senderAccountId, const team::Invite& invite) {
    inviteMap[senderAccountId] = std::make_shared<TeamInvite>(invite);
}

void UmboTeam::AddEnquire(const std::string& senderAccountId, const team::Enquire& enquire) {
    enquireMap[senderAccountId] = std::make_shared<TeamEnquire>(enquire);
}

// Makes a provisional entry as soon as the user invites someone. The overload with a message
// replaces it when the lobby has confirmed the invitation.
void UmboTeam::AddSelfInvite(const std::string& accountId) {
    selfInviteMap[accountId] = std::make_shared<TeamInvite>(accountId);
}

void UmboTeam::AddSelfInvite(const std::string& accountId, const team::Invite& invite) {
    selfInviteMap[accountId] = std::make_shared<TeamInvite>(invite);
}

// Provisional entry like that of AddSelfInvite, replaced by the lobby's data after a successful
// answer.
void UmboTeam::AddSelfEnquire(const std::string& accountId) {
    selfEnquireMap[accountId] = std::make_shared<TeamEnquire>(accountId);
}

void UmboTeam::AddSelfEnquire(const std::string& accountId, const team::Enquire& enquire) {
    selfEnquireMap[accountId] = std::make_shared<TeamEnquire>(enquire);
}

void UmboTeam::RemoveInvite(const std::string& accountId) { inviteMap.erase(accountId); }
void UmboTeam::RemoveEnquire(const std::string& accountId) { enquireMap.erase(accountId); }
void UmboTeam::RemoveSelfInvite(const std::string& accountId) { selfInviteMap.erase(accountId); }
void UmboTeam::RemoveSelfEnquire(const std::string& accountId) { selfEnquireMap.erase(accountId); }
void UmboTeam::ClearInvite() { inviteMap.clear(); }
void UmboTeam::ClearEnquire() { enquireMap.clear(); }

// Changes of the team

void UmboTeam::SetTeamChange(const common::Team& team) {
    const std::vector<std::string> members(team.members().begin(), team.members().end());
    // The old members and the comparison of ids must be taken before the update below, which
    // overwrites both teamAids_ and teamId_.
    const std::vector<std::string> oldMembers = teamAids_;
    const bool isOwn = team.teamid() == teamId_;
    // The member list decides, not the id: a team that contains the local user becomes the own
    // team. If the own team no longer contains the user, it is cleared. Other teams only matter to
    // the friends module.
    if (Contains(members, manager_->GetMyAid()))
        UpdateOwnTeam(team);
    else if (isOwn && HasTeam())
        ClearTeamInfo();
    manager_->get_UmboFriend()->SetTeamChange(team.teamid(), members);
    if (!isOwn) return;
    // Members who are gone lose their team in the friends module. If the own team had A, B and C
    // and the message lists A and B, then C gets an empty team id.
    std::vector<std::string> formerMembers;
    std::ranges::copy_if(oldMembers, std::back_inserter(formerMembers),
                         [&](const auto& accountId) { return !Contains(members, accountId); });
    manager_->get_UmboFriend()->SetTeamChange("", formerMembers);
}

// Adopts the team and brings everything that depends on it into line: the local profile, the
// teammate rows and the offers.
void UmboTeam::UpdateOwnTeam(const common::Team& team) {
    ActionTeamChangeCallback.Fire(team.teamid());
    UmboLogger::LogDebug("******SetTeamChange TeamId=" + team.teamid());
    teamId_ = team.teamid();
    teamAids_.assign(team.members().begin(), team.members().end());
    manager_->GetMyProfile()->SetCurrentTeam(teamId_, teamAids_);
    // Drops the rows of former members only. The rows of those who stay are kept, so they remain
    // visible while a new profile is requested.
    std::erase_if(ListTeammateData, [&](const auto& teammate) { return !Contains(teamAids_, teammate->ID); });
    for (const std::string& accountId : teamAids_) {
        // The friends module knows followed users, fans and the local user. Other members are
        // strangers whose profile must come from the lobby, even if they already have a row.
        if (const auto profile = manager_->get_UmboFriend()->GetUserProfile(accountId))
            SetTeammateProfile(accountId, profile);
        else
            RequestTeammateProfile(accountId);
        // Offers to or from someone who is now in the same team are settled. Invitations from
        // users outside the team stay.
        RemoveInvite(accountId);
        RemoveEnquire(accountId);
        RemoveSelfInvite(accountId);
    }
    // The user is in a team now, so the requests to join other teams no longer apply.
    selfEnquireMap.clear();
}

/// Requests the profile of a team member. Doesn't repeat the request while it is unanswered, because each request
/// delays the player's chat messages, and a member may leave and join again and again.
void UmboTeam::RequestTeammateProfile(const std::string& accountId) {
    const auto now = SocialHost::GetCurrent().Now();
    // A request sent at second 0 blocks another one at second 14. From second 15 on it counts as
    // lost and is sent again.
    if (const auto asked = profileRequestTimes.find(accountId);
        asked != profileRequestTimes.end() && now - asked->second < kAnswerTimeout)
        return;
    profileRequestTimes[accountId] = now;
    UmboPelLobby::PelLobbyGetUser(accountId, [this, accountId](const google::protobuf::Message& reply) {
        // Any answer, even an error, ends the waiting time, so the next team change may ask again
        // at once.
        profileRequestTimes.erase(accountId);
        OnTeammateProfileReceived(CastReply<user::C_GET_USER_RESPONSE>(reply));
    });
}

void UmboTeam::OnTeammateProfileReceived(const user::C_GET_USER_RESPONSE& reply) {
    const std::string& accountId = reply.client_info().aid();
    // The member may have left while the request was under way. Without this check, a former
    // member would get a row again.
    if (reply.errorcode() != 0 || !Contains(teamAids_, accountId)) return;
    const auto profile = std::make_shared<UmboUserProfile>();
    profile->UpdateProfileFromClientInfo(&reply.client_info());
    SetTeammateProfile(accountId, profile);
    // The listeners were told of the team change before this row existed, so they must be told
    // again.
    ReplyActionTeamChange.Fire();
}

// Replaces the profile of an existing row instead of adding a second one, so each member has at
// most one row.
void UmboTeam::SetTeammateProfile(const std::string& accountId, const std::shared_ptr<UmboUserProfile>& profile) {
    if (const auto teammate = GetTeammateData(accountId))
        teammate->userProfile = profile;
    else
        ListTeammateData.push_back(std::make_shared<TeammateData>(accountId, profile));
}

// Forgets the team and all offers in both directions. Doesn't fire ReplyActionTeamChange: callers
// do that when they have finished.
void UmboTeam::ClearTeamInfo() {
    ActionTeamChangeCallback.Fire("");
    UmboLogger::LogDebug("******ClearTeamInfo TeamId=");
    teamId_.clear();
    manager_->GetMyProfile()->SetCurrentTeam("", {});
    teamAids_.clear();
    ListTeammateData.clear();
    ClearInvite();
    ClearEnquire();
    selfInviteMap.clear();
    selfEnquireMap.clear();
}

void UmboTeam::OnPelLobbyTeamChangePush(const team::C_ON_TEAMCHANGE& push) {
    SetTeamChange(push.team());
    ReplyActionTeamChange.Fire();
}

void UmboTeam::RpcTeamGetInfo() {
    // Without a known team, falls back to the team id in the local profile. If that is empty too,
    // nothing is requested.
    const std::string id = HasTeam() ? teamId_ : manager_->GetMyProfile()->get_playingTeamId();
    if (!id.empty()) UmboPelLobby::PelLobbyTeamGetInfo(id, nullptr);
}

void UmboTeam::OnPelLobbyTeamGetInfo(const team::C_GET_TEAM& reply) {
    // A team without members counts as no team, just like one that wasn't found.
    if (reply.found() && reply.team().members_size() > 0)
        SetTeamChange(reply.team());
    else
        ClearTeamInfo();
    ReplyActionTeamChange.Fire();
}

// Invitations

void UmboTeam::RpcTeamInvite(const std::string& accountId) {
    // The check needs a profile. For users whom the friends module doesn't know it is skipped, and
    // the invitation is sent.
    const auto profile = manager_->get_UmboFriend()->GetUserProfile(accountId);
    if (profile && !profile->get_IsReceiveOtherInvite())
        return manager_->get_UmboChat()->ShowTipByKey(UmboText::InvitationsRefused);
    AddSelfInvite(accountId);
    if (HasTeam()) return TeamInviteImpl(teamId_, accountId);
    // An invitation needs a team id, so without a team one is created first and the invitation
    // follows in the callback. SetTeamChange keeps the provisional entry added above, because it
    // removes only those of members.
    UmboPelLobby::PelLobbyTeamCreate([this, accountId](const google::protobuf::Message& message) {
        const auto& reply = CastReply<team::C_CREATE_TEAM>(message);
        SetTeamChange(reply.team());
        TeamInviteImpl(reply.team().teamid(), accountId);
    });
}

void UmboTeam::TeamInviteImpl(const std::string& teamId, const std::string& accountId) {
    UmboPelLobby::PelLobbyTeamInvite(teamId, accountId, [this, accountId](const google::protobuf::Message& reply) {
        OnLobbyAnsweredInvite(accountId, CastReply<team::C_INVITE>(reply));
    });
    // The chat message and the tip don't wait for the answer. If the lobby refuses,
    // OnLobbyAnsweredInvite shows a second tip with the reason.
    manager_->get_UmboChat()->AddTeamInviteMsg(accountId);
    manager_->get_UmboChat()->ShowTipByKey(UmboText::TeamInvitationSent);
}

void UmboTeam::OnLobbyAnsweredInvite(const std::string& accountId, const team::C_INVITE& reply) {
    UmboLogger::LogDebug("邀请别人");
    if (reply.errorcode() == 0) {
        AddSelfInvite(reply.invite().aid(), reply.invite());
    } else {
        const int32_t errorCode = reply.errorcode();
        // The same codes have other texts than in OnLobbyAnsweredEnquire: here the full team is
        // the own one, and the user in another team is the invited one.
        manager_->get_UmboChat()->ShowTipByKey(errorCode == ERR_TEAMID_NOT_FOUND        ? UmboText::TeamNotFound
                                               : errorCode == ERR_TEAM_FULL             ? UmboText::OwnTeamIsFull
                                               : errorCode == ERR_ALREADY_IN_OTHER_TEAM ? UmboText::OtherIsInATeam
                                                                                        : UmboText::InvitationFailed);
        // Removes the provisional entry, so that the user doesn't seem to be invited. Uses the id
        // from the request, not one from the failed reply.
        RemoveSelfInvite(accountId);
    }
    ReplyActionUpdateRelationView.Fire();
}

void UmboTeam::OnPelLobbyTeamInvaitePush(const team::Invite* invite) {
    UmboLogger::LogDebug("别人邀请自己");
    // Ignoring applies to the id of one invitation. A later one with a new id from the same user
    // is accepted, and replaces the earlier entry of that sender.
    if (invite && !ignoredOfferIds.contains(invite->inviteid())) AddInvite(invite->fromaid(), *invite);
}

// Returns false, without a request, if the invitation is missing or expired. True only means that
// the request was sent: the result arrives in OnPelLobbyTeamJoin.
bool UmboTeam::RpcTeamJoin(const std::string& accountId) {
    const auto invite = FindValidOffer(inviteMap, accountId);
    if (!invite) return false;
    UmboPelLobby::PelLobbyTeamJoinTeam(invite->teamId, invite->inviteId);
    // Drops the invitations of all users before the answer is known, so they aren't available
    // again if joining fails.
    ClearInvite();
    return true;
}

void UmboTeam::OnPelLobbyTeamJoin(const team::C_JOIN_TEAM& reply) {
    // Must come before the return for errors, because a failed attempt has to discard the
    // scheduled message too.
    SendScheduledMessageIfJoined(reply.errorcode());
    if (reply.errorcode() != 0) return ShowJoinError(reply.errorcode(), UmboText::OtherTeamIsFull);
    SetTeamChange(reply.team());
    ReplyActionTeamChange.Fire();
}

// Holds one message only: a second call replaces the first.
void UmboTeam::ScheduleMessageAfterJoining(const std::string& accountId, const std::string& text) {
    messageAfterJoining = {accountId, text};
}

void UmboTeam::SendScheduledMessageIfJoined(int32_t joinErrorCode) {
    // Empties the field whatever the result, so a message is sent at most once and can't slip into
    // a later, unrelated join.
    const auto [accountId, text] = std::exchange(messageAfterJoining, {});
    if (joinErrorCode == 0 && !accountId.empty()) manager_->get_UmboChat()->SendMsg(accountId, text);
}

/// Shows why a user couldn't join a team, for example because the team no longer exists.
void UmboTeam::ShowJoinError(int32_t errorCode, int teamFullTextKey) {
    const auto chat = manager_->get_UmboChat();
    // Serves both joining and accepting. The caller passes the text for a full team, since that is
    // the other team in one case and the own team in the other. Codes that aren't listed show
    // nothing.
    switch (errorCode) {
        case ERR_TEAM_FULL: return chat->ShowTipByKey(teamFullTextKey);
        case ERR_ALREADY_IN_TEAM:
        case ERR_ALREADY_IN_OTHER_TEAM: return chat->ShowTipByKey(UmboText::AlreadyInATeam);
        case ERR_TEAMID_NOT_FOUND:
        case ERR_NOT_IN_TEAM: return chat->ShowTipByKey(UmboText::TeamNotFound);
        case ERR_INVITE: return chat->ShowTipByKey(UmboText::InvitationExpired);
        case ERR_ENQUIRE: return chat->ShowTipByKey(UmboText::ApplicationExpired);
    }
}

bool UmboTeam::IgnoreTeamInvite(const std::string& accountId) {
    const auto invite = FindValidOffer(inviteMap, accountId);
    if (invite) {
        // Remembers the id, so that the same invitation is dropped if the lobby pushes it again.
        ignoredOfferIds.insert(invite->inviteId);
        RemoveInvite(accountId);
        UmboLogger::LogDebug("忽略加入队伍邀请，aid=" + accountId);
    }
    manager_->get_UmboChat()->ShowTipByKey(invite ? UmboText::InvitationIgnored : UmboText::InvitationExpired);
    return invite != nullptr;
}

// Requests to join a team

void UmboTeam::RpcTeamAskJoin(const std::string& otherTeamId, const std::string& accountId) {
    TeamAskJoinImpl(otherTeamId, accountId);
    manager_->get_UmboChat()->AddTeamAskJoinMsg(accountId);
    manager_->get_UmboChat()->ShowTipByKey(UmboText::TeamApplicationSent);
}

// Adds the provisional entry before sending, so that the answer can replace or remove it.
void UmboTeam::TeamAskJoinImpl(const std::string& otherTeamId, const std::string& accountId) {
    AddSelfEnquire(accountId);
    UmboPelLobby::PelLobbyTeamAskJoin(otherTeamId, accountId,
                                      [this, accountId](const google::protobuf::Message& reply) {
                                          OnLobbyAnsweredEnquire(accountId, CastReply<team::C_ASK_JOIN>(reply));
                                      });
}

void UmboTeam::OnLobbyAnsweredEnquire(const std::string& accountId, const team::C_ASK_JOIN& reply) {
    UmboLogger::LogDebug("申请进入队伍");
    if (reply.errorcode() == 0) {
        AddSelfEnquire(reply.enquire().toaid(), reply.enquire());
    } else {
        const int32_t errorCode = reply.errorcode();
        // Here ERR_ALREADY_IN_OTHER_TEAM concerns the local user, who is the one asking to join.
        manager_->get_UmboChat()->ShowTipByKey(errorCode == ERR_TEAMID_NOT_FOUND        ? UmboText::TeamNotFound
                                               : errorCode == ERR_TEAM_FULL             ? UmboText::OtherTeamIsFull
                                               : errorCode == ERR_ALREADY_IN_OTHER_TEAM ? UmboText::AlreadyInATeam
                                                                                        : UmboText::ApplicationFailed);
        RemoveSelfEnquire(accountId);
    }
    ReplyActionUpdateRelationView.Fire();
}

void UmboTeam::OnPelLobbyTeamEnquirePush(const team::Enquire* enquire) {
    UmboLogger::LogDebug("别人请求加入队伍");
    // Filters by the id of the request, as for invitations, so a new request from the same user
    // gets through.
    if (enquire && !ignoredOfferIds.contains(enquire->enquireid())) AddEnquire(enquire->aid(), *enquire);
}

// Works like RpcTeamJoin: false means that nothing was sent, and a sent answer drops the requests
// of all other users as well.
bool UmboTeam::RpcTeamAcceptJoin(const std::string& accountId) {
    const auto enquire = FindValidOffer(enquireMap, accountId);
    if (!enquire) return false;
    UmboPelLobby::PelLobbyTeamAcceptJoin(enquire->teamId, enquire->enquireId, accountId);
    ClearEnquire();
    return true;
}

void UmboTeam::OnPelLobbyTeamAcceptJoin(const team::C_ACCEPT_JOIN& reply) {
    // Accepting a request can also have a scheduled message, which is sent or discarded before
    // errors are handled.
    SendScheduledMessageIfJoined(reply.errorcode());
    if (reply.errorcode() != 0) return ShowJoinError(reply.errorcode(), UmboText::OwnTeamIsFull);
    SetTeamChange(reply.team());
    ReplyActionTeamChange.Fire();
}

// Returns false and shows the tip for expired requests if none is valid. An expired entry then
// stays in the map.
bool UmboTeam::IgnoreTeamAskJoin(const std::string& accountId) {
    const auto enquire = FindValidOffer(enquireMap, accountId);
    if (enquire) {
        ignoredOfferIds.insert(enquire->enquireId);
        RemoveEnquire(accountId);
        UmboLogger::LogDebug("忽略加入队伍请求，aid=" + accountId);
    }
    manager_->get_UmboChat()->ShowTipByKey(enquire ? UmboText::ApplicationIgnored : UmboText::ApplicationExpired);
    return enquire != nullptr;
}

// A user without a team can't be joined, so the own request to them is dropped. A user who now has
// a team no longer needs the own invitation.
void UmboTeam::SetUserStateChange(const std::string& accountId, const std::string& teamId) {
    if (teamId.empty())
        RemoveSelfEnquire(accountId);
    else
        RemoveSelfInvite(accountId);
}

// Leaving the team

void UmboTeam::RpcTeamLeave() {
    // Captures a copy of the team id, because teamId_ may have changed when the answer arrives.
    UmboPelLobby::PelLobbyTeamLeaveTeam(
        teamId_, [this, formerTeamId = teamId_](const google::protobuf::Message& reply) {
            OnLobbyAnsweredLeaveRequest(formerTeamId, CastReply<team::C_LEAVE_TEAM>(reply));
        });
}

/// Handles the answer to a request to leave a team. Ignores it if the user has joined another team in the meantime.
void UmboTeam::OnLobbyAnsweredLeaveRequest(const std::string& formerTeamId, const team::C_LEAVE_TEAM& reply) {
    // Also skips a second answer for the same team, since teamId_ is empty after the first one.
    if (formerTeamId != teamId_) return;
    const int32_t errorCode = reply.errorcode();
    // If the team doesn't exist or the user isn't in it, the goal is reached and the team is
    // cleared as after a success. After other errors the membership is uncertain, so the lobby is
    // asked for the current state.
    if (errorCode != 0 && errorCode != ERR_TEAMID_NOT_FOUND && errorCode != ERR_NOT_IN_TEAM) return RpcTeamGetInfo();
    ClearTeamInfo();
    ReplyActionUpdateRelationView.Fire();
    ReplyActionTeamChange.Fire();
}

}  // namespace brawl
