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

constexpr std::chrono::seconds longestAnswer{15};

template <class Offer>
std::shared_ptr<Offer> Find(const std::map<std::string, std::shared_ptr<Offer>>& offers, const std::string& aid) {
    const auto found = offers.find(aid);
    return found == offers.end() ? nullptr : found->second;
}

template <class Offer>
std::shared_ptr<Offer> FindValid(const std::map<std::string, std::shared_ptr<Offer>>& offers, const std::string& aid) {
    const auto offer = Find(offers, aid);
    return offer && offer->IsValidTime() ? offer : nullptr;
}

bool Contains(const std::vector<std::string>& aids, const std::string& aid) {
    return std::ranges::find(aids, aid) != aids.end();
}

}  // namespace

UmboTeam::UmboTeam(UmboManager* manager) : manager_(manager) {}
void UmboTeam::Destroy() {
    ClearTeamInfo();
    askedAt.clear();
    ignored.clear();
}

bool UmboTeam::HasTeam() const { return !teamId_.empty(); }
std::string UmboTeam::GetTeamId() const { return teamId_; }
int32_t UmboTeam::GetTeamCount() const { return static_cast<int32_t>(ListTeammateData.size()); }
const std::vector<std::shared_ptr<TeammateData>>& UmboTeam::GetTeammates() const { return ListTeammateData; }

int32_t UmboTeam::CountCompany() const {
    return static_cast<int32_t>(std::ranges::count_if(ListTeammateData, [this](const auto& mate) {
        return mate->ID != manager_->GetMyAid() && mate->userProfile->is_online;
    }));
}

std::shared_ptr<TeammateData> UmboTeam::GetTeammateData(const std::string& id) const {
    const auto found = std::ranges::find_if(ListTeammateData, [&](const auto& mate) { return mate->ID == id; });
    return found == ListTeammateData.end() ? nullptr : *found;
}

std::shared_ptr<TeammateData> UmboTeam::GetTeammateDataByIndex(int32_t index) const {
    return index >= 0 && index < GetTeamCount() ? ListTeammateData[index] : nullptr;
}

std::shared_ptr<TeamInvite> UmboTeam::GetInvite(const std::string& aid) const { return Find(inviteMap, aid); }
std::shared_ptr<TeamEnquire> UmboTeam::GetEnquire(const std::string& aid) const { return Find(enquireMap, aid); }
bool UmboTeam::HasValidInvite(const std::string& aid) const { return FindValid(inviteMap, aid) != nullptr; }
bool UmboTeam::HasValidEnquire(const std::string& aid) const { return FindValid(enquireMap, aid) != nullptr; }
bool UmboTeam::HasValidSelfInvite(const std::string& aid) const { return FindValid(selfInviteMap, aid) != nullptr; }
bool UmboTeam::HasValidSelfEnquire(const std::string& aid) const { return FindValid(selfEnquireMap, aid) != nullptr; }

void UmboTeam::AddInvite(const std::string& poster, const team::Invite& invite) {
    inviteMap[poster] = std::make_shared<TeamInvite>(invite);
}

void UmboTeam::AddEnquire(const std::string& poster, const team::Enquire& enquire) {
    enquireMap[poster] = std::make_shared<TeamEnquire>(enquire);
}

void UmboTeam::AddSelfInvite(const std::string& aid) { selfInviteMap[aid] = std::make_shared<TeamInvite>(aid); }

void UmboTeam::AddSelfInvite(const std::string& targetAid, const team::Invite& invite) {
    selfInviteMap[targetAid] = std::make_shared<TeamInvite>(invite);
}

void UmboTeam::AddSelfEnquire(const std::string& aid) { selfEnquireMap[aid] = std::make_shared<TeamEnquire>(aid); }

void UmboTeam::AddSelfEnquire(const std::string& targetAid, const team::Enquire& enquire) {
    selfEnquireMap[targetAid] = std::make_shared<TeamEnquire>(enquire);
}

void UmboTeam::RemoveInvite(const std::string& aid) { inviteMap.erase(aid); }
void UmboTeam::RemoveEnquire(const std::string& aid) { enquireMap.erase(aid); }
void UmboTeam::RemoveSelfInvite(const std::string& aid) { selfInviteMap.erase(aid); }
void UmboTeam::RemoveSelfEnquire(const std::string& aid) { selfEnquireMap.erase(aid); }
void UmboTeam::ClearInvite() { inviteMap.clear(); }
void UmboTeam::ClearEnquire() { enquireMap.clear(); }

// Changes of the team

void UmboTeam::SetTeamChange(const common::Team& team) {
    const std::vector<std::string> members(team.members().begin(), team.members().end());
    const std::vector<std::string> before = teamAids_;
    const bool isOwn = team.teamid() == teamId_;
    if (Contains(members, manager_->GetMyAid()))
        ApplyOwnTeam(team);
    else if (isOwn && HasTeam())
        ClearTeamInfo();
    manager_->get_UmboFriend()->SetTeamChange(team.teamid(), members);
    if (!isOwn) return;
    std::vector<std::string> gone;
    std::ranges::copy_if(before, std::back_inserter(gone), [&](const auto& aid) { return !Contains(members, aid); });
    manager_->get_UmboFriend()->SetTeamChange("", gone);
}

void UmboTeam::ApplyOwnTeam(const common::Team& team) {
    ActionTeamChangeCallback.Fire(team.teamid());
    UmboLogger::LogDebug("******SetTeamChange TeamId=" + team.teamid());
    teamId_ = team.teamid();
    teamAids_.assign(team.members().begin(), team.members().end());
    manager_->GetMyProfile()->SetCurrentTeam(teamId_, teamAids_);
    std::erase_if(ListTeammateData, [&](const auto& mate) { return !Contains(teamAids_, mate->ID); });
    for (const std::string& aid : teamAids_) {
        if (const auto profile = manager_->get_UmboFriend()->GetUserProfile(aid))
            SetTeammate(aid, profile);
        else
            AskWhoIs(aid);
        RemoveSelfInvite(aid);
    }
    selfEnquireMap.clear();
}

/// Requests the profile of a team member. Doesn't repeat the request while it is unanswered, because each request
/// delays the player's chat messages, and a member may leave and join again and again.
void UmboTeam::AskWhoIs(const std::string& aid) {
    const auto now = SocialHost::Current().Now();
    if (const auto asked = askedAt.find(aid); asked != askedAt.end() && now - asked->second < longestAnswer) return;
    askedAt[aid] = now;
    UmboPelLobby::PelLobbyGetUser(aid, [this, aid](const google::protobuf::Message& reply) {
        askedAt.erase(aid);
        OnTeammateProfile(As<user::C_GET_USER_RESPONSE>(reply));
    });
}

void UmboTeam::OnTeammateProfile(const user::C_GET_USER_RESPONSE& reply) {
    const std::string& aid = reply.client_info().aid();
    if (reply.errorcode() != 0 || !Contains(teamAids_, aid)) return;
    const auto profile = std::make_shared<UmboUserProfile>();
    profile->UpdateProfileFromClientInfo(&reply.client_info());
    SetTeammate(aid, profile);
    ReplyActionTeamChange.Fire();
}

void UmboTeam::SetTeammate(const std::string& aid, const std::shared_ptr<UmboUserProfile>& profile) {
    if (const auto mate = GetTeammateData(aid))
        mate->userProfile = profile;
    else
        ListTeammateData.push_back(std::make_shared<TeammateData>(aid, profile));
}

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
    const std::string id = HasTeam() ? teamId_ : manager_->GetMyProfile()->get_playingTeamId();
    if (!id.empty()) UmboPelLobby::PelLobbyTeamGetInfo(id, nullptr);
}

void UmboTeam::OnPelLobbyTeamGetInfo(const team::C_GET_TEAM& reply) {
    if (reply.found() && reply.team().members_size() > 0)
        SetTeamChange(reply.team());
    else
        ClearTeamInfo();
    ReplyActionTeamChange.Fire();
}

// Invitations

void UmboTeam::RpcTeamInvite(const std::string& targetAid) {
    const auto profile = manager_->get_UmboFriend()->GetUserProfile(targetAid);
    if (profile && !profile->get_IsReceiveOtherInvite())
        return manager_->get_UmboChat()->ShowTip(UmboText::InvitationsRefused);
    AddSelfInvite(targetAid);
    if (HasTeam()) return TeamInviteImpl(teamId_, targetAid);
    UmboPelLobby::PelLobbyTeamCreate([this, targetAid](const google::protobuf::Message& message) {
        const auto& reply = As<team::C_CREATE_TEAM>(message);
        SetTeamChange(reply.team());
        TeamInviteImpl(reply.team().teamid(), targetAid);
    });
}

void UmboTeam::TeamInviteImpl(const std::string& teamId, const std::string& targetAid) {
    UmboPelLobby::PelLobbyTeamInvite(teamId, targetAid, [this, targetAid](const google::protobuf::Message& reply) {
        OnInvited(targetAid, As<team::C_INVITE>(reply));
    });
    manager_->get_UmboChat()->AddTeamInviteMsg(targetAid);
    manager_->get_UmboChat()->ShowTip(UmboText::TeamInvitationSent);
}

void UmboTeam::OnInvited(const std::string& targetAid, const team::C_INVITE& reply) {
    UmboLogger::LogDebug("邀请别人");
    if (reply.errorcode() == 0) {
        AddSelfInvite(reply.invite().aid(), reply.invite());
    } else {
        const int32_t problem = reply.errorcode();
        manager_->get_UmboChat()->ShowTip(problem == ERR_TEAMID_NOT_FOUND        ? UmboText::TeamNotFound
                                          : problem == ERR_TEAM_FULL             ? UmboText::OwnTeamIsFull
                                          : problem == ERR_ALREADY_IN_OTHER_TEAM ? UmboText::OtherIsInATeam
                                                                                 : UmboText::InvitationFailed);
        RemoveSelfInvite(targetAid);
    }
    ReplyActionUpdateRelationView.Fire();
}

void UmboTeam::OnPelLobbyTeamInvaitePush(const team::Invite* invite) {
    UmboLogger::LogDebug("别人邀请自己");
    if (invite && !ignored.contains(invite->inviteid())) AddInvite(invite->fromaid(), *invite);
}

bool UmboTeam::RpcTeamJoin(const std::string& toAid) {
    const auto invite = FindValid(inviteMap, toAid);
    if (!invite) return false;
    UmboPelLobby::PelLobbyTeamJoinTeam(invite->teamId, invite->inviteId);
    ClearInvite();
    return true;
}

void UmboTeam::OnPelLobbyTeamJoin(const team::C_JOIN_TEAM& reply) {
    Answer(reply.errorcode());
    if (reply.errorcode() != 0) return ShowWhyNotIn(reply.errorcode(), UmboText::OtherTeamIsFull);
    SetTeamChange(reply.team());
    ReplyActionTeamChange.Fire();
}

void UmboTeam::AnswerOnceTogether(const std::string& aid, const std::string& text) { answer = {aid, text}; }

void UmboTeam::Answer(int32_t errorCode) {
    const auto [aid, text] = std::exchange(answer, {});
    if (errorCode == 0 && !aid.empty()) manager_->get_UmboChat()->SendMsg(aid, text);
}

/// Shows why a user couldn't join the team. For example, it no longer exists.
void UmboTeam::ShowWhyNotIn(int32_t errorCode, int fullKey) {
    const auto chat = manager_->get_UmboChat();
    switch (errorCode) {
        case ERR_TEAM_FULL: return chat->ShowTip(fullKey);
        case ERR_ALREADY_IN_TEAM:
        case ERR_ALREADY_IN_OTHER_TEAM: return chat->ShowTip(UmboText::AlreadyInATeam);
        case ERR_TEAMID_NOT_FOUND:
        case ERR_NOT_IN_TEAM: return chat->ShowTip(UmboText::TeamNotFound);
        case ERR_INVITE: return chat->ShowTip(UmboText::InvitationExpired);
        case ERR_ENQUIRE: return chat->ShowTip(UmboText::ApplicationExpired);
    }
}

bool UmboTeam::IgnoreTeamInvite(const std::string& aid) {
    const auto invite = FindValid(inviteMap, aid);
    if (invite) {
        ignored.insert(invite->inviteId);
        RemoveInvite(aid);
        UmboLogger::LogDebug("忽略加入队伍邀请，aid=" + aid);
    }
    manager_->get_UmboChat()->ShowTip(invite ? UmboText::InvitationIgnored : UmboText::InvitationExpired);
    return invite != nullptr;
}

// Requests to join a team

void UmboTeam::RpcTeamAskJoin(const std::string& otherTeamId, const std::string& toAid) {
    TeamAskJoinImpl(otherTeamId, toAid);
    manager_->get_UmboChat()->AddTeamAskJoinMsg(toAid);
    manager_->get_UmboChat()->ShowTip(UmboText::TeamApplicationSent);
}

void UmboTeam::TeamAskJoinImpl(const std::string& otherTeamId, const std::string& toAid) {
    AddSelfEnquire(toAid);
    UmboPelLobby::PelLobbyTeamAskJoin(otherTeamId, toAid, [this, toAid](const google::protobuf::Message& reply) {
        OnAsked(toAid, As<team::C_ASK_JOIN>(reply));
    });
}

void UmboTeam::OnAsked(const std::string& toAid, const team::C_ASK_JOIN& reply) {
    UmboLogger::LogDebug("申请进入队伍");
    if (reply.errorcode() == 0) {
        AddSelfEnquire(reply.enquire().toaid(), reply.enquire());
    } else {
        const int32_t problem = reply.errorcode();
        manager_->get_UmboChat()->ShowTip(problem == ERR_TEAMID_NOT_FOUND        ? UmboText::TeamNotFound
                                          : problem == ERR_TEAM_FULL             ? UmboText::OtherTeamIsFull
                                          : problem == ERR_ALREADY_IN_OTHER_TEAM ? UmboText::AlreadyInATeam
                                                                                 : UmboText::ApplicationFailed);
        RemoveSelfEnquire(toAid);
    }
    ReplyActionUpdateRelationView.Fire();
}

void UmboTeam::OnPelLobbyTeamEnquirePush(const team::Enquire* enquire) {
    UmboLogger::LogDebug("别人请求加入队伍");
    if (enquire && !ignored.contains(enquire->enquireid())) AddEnquire(enquire->aid(), *enquire);
}

bool UmboTeam::RpcTeamAcceptJoin(const std::string& toAid) {
    const auto enquire = FindValid(enquireMap, toAid);
    if (!enquire) return false;
    UmboPelLobby::PelLobbyTeamAcceptJoin(enquire->teamId, enquire->enquireId, toAid);
    ClearEnquire();
    return true;
}

void UmboTeam::OnPelLobbyTeamAcceptJoin(const team::C_ACCEPT_JOIN& reply) {
    Answer(reply.errorcode());
    if (reply.errorcode() != 0) return ShowWhyNotIn(reply.errorcode(), UmboText::OwnTeamIsFull);
    SetTeamChange(reply.team());
    ReplyActionTeamChange.Fire();
}

bool UmboTeam::IgnoreTeamAskJoin(const std::string& aid) {
    const auto enquire = FindValid(enquireMap, aid);
    if (enquire) {
        ignored.insert(enquire->enquireId);
        RemoveEnquire(aid);
        UmboLogger::LogDebug("忽略加入队伍请求，aid=" + aid);
    }
    manager_->get_UmboChat()->ShowTip(enquire ? UmboText::ApplicationIgnored : UmboText::ApplicationExpired);
    return enquire != nullptr;
}

void UmboTeam::SetUserStateChange(const std::string& aid, const std::string& teamId) {
    if (teamId.empty())
        RemoveSelfEnquire(aid);
    else
        RemoveSelfInvite(aid);
}

// Leaving the team

void UmboTeam::RpcTeamLeave() {
    UmboPelLobby::PelLobbyTeamLeaveTeam(teamId_, [this, left = teamId_](const google::protobuf::Message& reply) {
        OnLeft(left, As<team::C_LEAVE_TEAM>(reply));
    });
}

/// Handles the answer to a request to leave the team "left". Ignores it if the user has joined another team in the
/// meantime.
void UmboTeam::OnLeft(const std::string& left, const team::C_LEAVE_TEAM& reply) {
    if (left != teamId_) return;
    const int32_t problem = reply.errorcode();
    if (problem != 0 && problem != ERR_TEAMID_NOT_FOUND && problem != ERR_NOT_IN_TEAM) return RpcTeamGetInfo();
    ClearTeamInfo();
    ReplyActionUpdateRelationView.Fire();
    ReplyActionTeamChange.Fire();
}

}  // namespace brawl
