#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "team/team.pb.h"

namespace brawl {

/// An invitation to a team, or a request to join one. It expires after a minute. The client doesn't use the expiry time
/// that the lobby sends, because the clocks of the two computers may differ. The lobby refuses expired offers itself.
class TeamOffer {
public:
    TeamOffer();
    bool IsValidTime() const;

    std::string teamId;
    std::string targetAid;
    std::chrono::system_clock::time_point validDate;  ///< expiry time, by the clock of this computer
    int64_t validTime;  ///< expiry time in seconds since 1970. Not used, because it may be by the clock of the lobby
};

/// An invitation to join a team, sent to the user `targetAid`.
class TeamInvite : public TeamOffer {
public:
    explicit TeamInvite(const team::Invite& invite);
    /// Creates an invitation that the local user has just sent to this account.
    explicit TeamInvite(const std::string& accountId);

    std::string inviteId;
    std::string fromAid;
};

/// A request of the user `targetAid` to join a team.
class TeamEnquire : public TeamOffer {
public:
    explicit TeamEnquire(const team::Enquire& enquire);
    /// Creates a request that the local user has just sent to this account. Here, `targetAid` is the receiver.
    explicit TeamEnquire(const std::string& accountId);

    std::string enquireId;
    std::string toAid;
};

/// A member of the local user's team.
class SCRIPT TeammateData {
public:
    TeammateData(const std::string& id, std::shared_ptr<UmboUserProfile> profile);

    SCRIPT std::string ID;
    SCRIPT std::shared_ptr<UmboUserProfile> userProfile;
};

}  // namespace brawl
