/*
 * Presents a user profile as an entry in a list. The getters read the profile at each call and
 * keep no copies, so a change made through PlayerRelation or by another holder of the same profile
 * shows up at once. The profile must not be null, because nothing here checks it.
 */
#include "game/lobby/models/PlayerRelation.h"

#include <utility>

#include "common/common.pb.h"

namespace brawl {

// Creates a separate profile for this entry, so later changes to other profiles of the same user
// don't reach it.
PlayerSearch::PlayerSearch(const common::ClientInfo& userInfo) : userProfile(std::make_shared<UmboUserProfile>()) {
    userProfile->UpdateProfileFromClientInfo(&userInfo);
}
PlayerSearch::PlayerSearch(std::shared_ptr<UmboUserProfile> profile) : userProfile(std::move(profile)) {}

std::string PlayerSearch::get_ID() const { return userProfile->get_Aid(); }
std::string PlayerSearch::get_Name() const { return userProfile->name; }
std::string PlayerSearch::get_Icon() const { return userProfile->icon; }
std::string PlayerSearch::get_Flag() const { return userProfile->nation; }
std::string PlayerSearch::get_Gender() const { return userProfile->gender; }
bool PlayerSearch::get_IsOnline() const { return userProfile->is_online; }
bool PlayerSearch::get_isFollow() const { return userProfile->is_follow; }
bool PlayerSearch::get_isFriend() const { return userProfile->is_friend; }
std::shared_ptr<UmboUserProfile> PlayerSearch::GetUserProfile() const { return userProfile; }

PlayerRelation::PlayerRelation(const common::ClientInfo& userInfo) : PlayerSearch(userInfo) {}
PlayerRelation::PlayerRelation(std::shared_ptr<UmboUserProfile> profile) : PlayerSearch(std::move(profile)) {}

// Writes to the shared profile, so other holders see the change too.
void PlayerRelation::SetOnline(bool isOnline) { userProfile->is_online = isOnline; }

void PlayerRelation::SetTeamId(const std::string& teamId, const std::vector<std::string>& members) {
    userProfile->SetCurrentTeam(teamId, members);
}

}  // namespace brawl
