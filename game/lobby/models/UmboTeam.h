#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/types/Script.h"
#include "game/lobby/Listeners.h"
#include "game/lobby/models/IUmboModule.h"
#include "game/lobby/models/TeamRecords.h"

namespace common {
class Team;
}
namespace team {
class C_ACCEPT_JOIN;
class C_ASK_JOIN;
class C_GET_TEAM;
class C_INVITE;
class C_JOIN_TEAM;
class C_LEAVE_TEAM;
class C_ON_TEAMCHANGE;
}  // namespace team
namespace user {
class C_GET_USER_RESPONSE;
}

namespace brawl {

class UmboManager;

/// The team module. It contains the members of the local user's team, invitations, and requests to join.
///
/// Invitations and requests are stored by the account id of the other user, no matter who sent them.
class SCRIPT UmboTeam : public IUmboModule {
public:
    explicit UmboTeam(UmboManager* manager);
    void Destroy() override;

    SCRIPT bool HasTeam() const;
    SCRIPT std::string GetTeamId() const;
    SCRIPT int32_t GetTeamCount() const;
    SCRIPT std::shared_ptr<TeammateData> GetTeammateData(const std::string& id) const;
    SCRIPT std::shared_ptr<TeammateData> GetTeammateDataByIndex(int32_t index) const;
    SCRIPT const std::vector<std::shared_ptr<TeammateData>>& GetTeammates() const;
    /// Returns how many other team members are online. A team still exists when its members are offline.
    int32_t CountOnlineTeammates() const;
    std::shared_ptr<TeamInvite> GetInvite(const std::string& accountId) const;
    std::shared_ptr<TeamEnquire> GetEnquire(const std::string& accountId) const;
    /// These two functions return whether an invitation or request of this user can still be accepted.
    bool HasValidInviteFrom(const std::string& accountId) const;
    bool HasValidEnquireFrom(const std::string& accountId) const;
    /// These two functions return whether this user can still accept an invitation or request of the local user.
    SCRIPT bool HasValidSelfInvite(const std::string& accountId) const;
    SCRIPT bool HasValidSelfEnquire(const std::string& accountId) const;

    SCRIPT void RpcTeamInvite(const std::string& accountId);
    SCRIPT void RpcTeamAskJoin(const std::string& otherTeamId, const std::string& accountId);
    /// Accepts the invitation of this user. Returns false if there is none, or if it has expired.
    SCRIPT bool RpcTeamJoin(const std::string& accountId);
    SCRIPT bool RpcTeamAcceptJoin(const std::string& accountId);
    /// Sends a chat message to this user after the lobby has confirmed that both are in the same team. Call this right
    /// after accepting an invitation or request.
    void ScheduleMessageAfterJoining(const std::string& accountId, const std::string& text);
    SCRIPT bool IgnoreTeamInvite(const std::string& accountId);
    SCRIPT bool IgnoreTeamAskJoin(const std::string& accountId);
    SCRIPT void RpcTeamLeave();
    SCRIPT void RpcTeamGetInfo();

    /// Called when the profile or the online state of a followed user has changed. "teamId" is empty if the user has no
    /// team, and "t0" if the user is in another team than the local user.
    void SetUserStateChange(const std::string& accountId, const std::string& teamId);

    void OnPelLobbyTeamGetInfo(const team::C_GET_TEAM& reply);
    void OnPelLobbyTeamJoin(const team::C_JOIN_TEAM& reply);
    void OnPelLobbyTeamAcceptJoin(const team::C_ACCEPT_JOIN& reply);
    void OnPelLobbyTeamInvaitePush(const team::Invite* invite);
    void OnPelLobbyTeamEnquirePush(const team::Enquire* enquire);
    void OnPelLobbyTeamChangePush(const team::C_ON_TEAMCHANGE& push);

    Listeners<> ReplyActionTeamChange;
    Listeners<> ReplyActionUpdateRelationView;
    /// These callbacks are called before the team changes. They get the id of the new team, or an empty text.
    Listeners<const std::string&> ActionTeamChangeCallback;

private:
    // Invitations and requests to join. A new one of the same user replaces the old one.
    void AddInvite(const std::string& senderAccountId, const team::Invite& invite);
    void AddEnquire(const std::string& senderAccountId, const team::Enquire& enquire);
    void AddSelfInvite(const std::string& accountId);
    void AddSelfInvite(const std::string& accountId, const team::Invite& invite);
    void AddSelfEnquire(const std::string& accountId);
    void AddSelfEnquire(const std::string& accountId, const team::Enquire& enquire);
    void RemoveInvite(const std::string& accountId);
    void RemoveEnquire(const std::string& accountId);
    void RemoveSelfInvite(const std::string& accountId);
    void RemoveSelfEnquire(const std::string& accountId);
    void ClearInvite();
    void ClearEnquire();

    void SetTeamChange(const common::Team& team);
    void UpdateOwnTeam(const common::Team& team);
    void ClearTeamInfo();
    void TeamInviteImpl(const std::string& teamId, const std::string& accountId);
    void OnLobbyAnsweredInvite(const std::string& accountId, const team::C_INVITE& reply);
    void TeamAskJoinImpl(const std::string& otherTeamId, const std::string& accountId);
    void OnLobbyAnsweredEnquire(const std::string& accountId, const team::C_ASK_JOIN& reply);
    void OnLobbyAnsweredLeaveRequest(const std::string& formerTeamId, const team::C_LEAVE_TEAM& reply);
    void RequestTeammateProfile(const std::string& accountId);
    void OnTeammateProfileReceived(const user::C_GET_USER_RESPONSE& reply);
    void SetTeammateProfile(const std::string& accountId, const std::shared_ptr<UmboUserProfile>& profile);
    void SendScheduledMessageIfJoined(int32_t joinErrorCode);
    void ShowJoinError(int32_t errorCode, int teamFullTextKey);

    UmboManager* manager_;
    std::string teamId_;
    std::vector<std::string> teamAids_;
    std::vector<std::shared_ptr<TeammateData>> ListTeammateData;
    // Times of the requests for members' profiles, by account id.
    std::map<std::string, std::chrono::system_clock::time_point> profileRequestTimes;
    std::map<std::string, std::shared_ptr<TeamInvite>> inviteMap, selfInviteMap;
    std::map<std::string, std::shared_ptr<TeamEnquire>> enquireMap, selfEnquireMap;
    std::pair<std::string, std::string> messageAfterJoining;  // account id and text of the chat message after joining
    std::set<std::string> ignoredOfferIds;  // ignored invitations and requests, which the lobby may repeat
};

}  // namespace brawl
