#include "game/lobby/models/TeamRecords.h"

#include <utility>

#include "game/lobby/SocialHost.h"
#include "team/team.pb.h"

namespace brawl {

TeamOffer::TeamOffer() {}

bool TeamOffer::IsValidTime() const { return SocialHost::GetCurrent().Now() < validDate; }

void TeamOffer::SetExpiryTime(int64_t unixSeconds) {
    validTime = unixSeconds;
    validDate = SocialHost::ToTimePoint(unixSeconds, 1);
}

void TeamOffer::ExpireAfterOneMinute() {
    validDate = SocialHost::GetCurrent().Now() + std::chrono::seconds(60);
    validTime = std::chrono::duration_cast<std::chrono::seconds>(validDate.time_since_epoch()).count();
}

TeamInvite::TeamInvite(const team::Invite& invite) : inviteId(invite.inviteid()), fromAid(invite.fromaid()) {
    teamId = invite.teamid();
    targetAid = invite.aid();
    SetExpiryTime(invite.validuntil());
}

TeamInvite::TeamInvite(const std::string& accountId) {
    targetAid = accountId;
    ExpireAfterOneMinute();
}

TeamEnquire::TeamEnquire(const team::Enquire& enquire) : enquireId(enquire.enquireid()), toAid(enquire.toaid()) {
    teamId = enquire.teamid();
    targetAid = enquire.aid();
    SetExpiryTime(enquire.validuntil());
}

TeamEnquire::TeamEnquire(const std::string& accountId) {
    targetAid = accountId;
    ExpireAfterOneMinute();
}

TeammateData::TeammateData(const std::string& id, std::shared_ptr<UmboUserProfile> profile)
    : ID(id), userProfile(std::move(profile)) {}

}  // namespace brawl
