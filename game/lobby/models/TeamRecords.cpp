#include "game/lobby/models/TeamRecords.h"

#include <utility>

#include "game/lobby/SocialHost.h"
#include "team/team.pb.h"

namespace brawl {

TeamOffer::TeamOffer() {}

bool TeamOffer::IsValidTime() const { return SocialHost::Current().Now() < validDate; }

void TeamOffer::SetValidUntil(int64_t unixSeconds) {
    validTime = unixSeconds;
    validDate = SocialHost::TimeOf(unixSeconds, 1);
}

void TeamOffer::SetValidForAMinute() {
    validDate = SocialHost::Current().Now() + std::chrono::seconds(60);
    validTime = std::chrono::duration_cast<std::chrono::seconds>(validDate.time_since_epoch()).count();
}

TeamInvite::TeamInvite(const team::Invite& invite) : inviteId(invite.inviteid()), fromAid(invite.fromaid()) {
    teamId = invite.teamid();
    targetAid = invite.aid();
    SetValidUntil(invite.validuntil());
}

TeamInvite::TeamInvite(const std::string& accountId) {
    targetAid = accountId;
    SetValidForAMinute();
}

TeamEnquire::TeamEnquire(const team::Enquire& enquire) : enquireId(enquire.enquireid()), toAid(enquire.toaid()) {
    teamId = enquire.teamid();
    targetAid = enquire.aid();
    SetValidUntil(enquire.validuntil());
}

TeamEnquire::TeamEnquire(const std::string& accountId) {
    targetAid = accountId;
    SetValidForAMinute();
}

TeammateData::TeammateData(const std::string& id, std::shared_ptr<UmboUserProfile> profile)
    : ID(id), userProfile(std::move(profile)) {}

}  // namespace brawl
