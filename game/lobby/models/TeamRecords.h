#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

#include "engine/types/Script.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "team/team.pb.h"

namespace brawl {

/// Something that is answered in time or forgotten.
class TeamOffer {
public:
    TeamOffer();
    bool IsValidTime() const;

    std::string teamId;
    std::string targetAid;
    int64_t validTime = 0;  ///< as the lobby told it
    std::chrono::system_clock::time_point validDate;

protected:
    void SetValidUntil(int64_t seconds);
    void SetValidForAMinute();
};

/// An invitation into a team, for `targetAid`.
class TeamInvite : public TeamOffer {
public:
    explicit TeamInvite(const team::Invite& invite);
    /// One that was only just sent: valid for a minute, until the lobby says how long.
    explicit TeamInvite(const std::string& aid);

    std::string inviteId;
    std::string fromAid;
};

/// The request of `targetAid` to be let into a team.
class TeamEnquire : public TeamOffer {
public:
    explicit TeamEnquire(const team::Enquire& enquire);
    explicit TeamEnquire(const std::string& aid);

    std::string enquireId;
    std::string toAid;
};

/// A member of the own team.
class SCRIPT TeammateData {
public:
    TeammateData(const std::string& id, std::shared_ptr<UmboUserProfile> profile);

    SCRIPT std::string ID;
    SCRIPT std::shared_ptr<UmboUserProfile> userProfile;
};

}  // namespace brawl
