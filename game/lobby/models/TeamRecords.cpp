/*
 * Builds team invitations and join requests from lobby messages or from a bare account id, with an
 * expiry check by the local clock.
 */
#include "game/lobby/models/TeamRecords.h"

#include <utility>

#include "game/lobby/SocialHost.h"
#include "team/team.pb.h"

namespace brawl {

// validTime is computed from validDate, which works because validDate is declared first and so
// initialized first.
TeamOffer::TeamOffer()
    : validDate(SocialHost::GetCurrent().Now() + std::chrono::seconds(60)),
      validTime(std::chrono::duration_cast<std::chrono::seconds>(validDate.time_since_epoch()).count()) {}

bool TeamOffer::IsValidTime() const { return SocialHost::GetCurrent().Now() < validDate; }

TeamInvite::TeamInvite(const team::Invite& invite) : inviteId(invite.inviteid()), fromAid(invite.fromaid()) {
    teamId = invite.teamid();
    // Replaces only the number. IsValidTime still checks validDate, 60 seconds after this object
    // was created.
    validTime = invite.validuntil();
    targetAid = invite.aid();
}

TeamInvite::TeamInvite(const std::string& accountId) { targetAid = accountId; }

TeamEnquire::TeamEnquire(const team::Enquire& enquire) : enquireId(enquire.enquireid()), toAid(enquire.toaid()) {
    teamId = enquire.teamid();
    validTime = enquire.validuntil();
    targetAid = enquire.aid();
}

TeamEnquire::TeamEnquire(const std::string& accountId) { targetAid = accountId; }

TeammateData::TeammateData(const std::string& id, std::shared_ptr<UmboUserProfile> profile)
    : ID(id), userProfile(std::move(profile)) {}

}  // namespace brawl
