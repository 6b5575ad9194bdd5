#include "game/lobby/models/UmboUser.h"

#include <algorithm>

#include "common/common.pb.h"
#include "game/lobby/SocialHost.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/models/UmboFriends.h"
#include "user/user.pb.h"

namespace brawl {

static constexpr std::chrono::seconds kAnswerTimeout{15}, kMaxPause{600};

UmboUser::UmboUser(UmboManager* manager) : my_profile_(std::make_shared<UmboUserProfile>()), manager_(manager) {}

void UmboUser::Destroy() { my_profile_ = std::make_shared<UmboUserProfile>(); }

const std::string& UmboUser::get_Aid() const { return my_profile_->get_Aid(); }
std::string UmboUser::GetMyPlayerID() const { return get_Aid(); }
std::shared_ptr<UmboUserProfile> UmboUser::GetMyProfile() const { return my_profile_; }

void UmboUser::SendProfile() {
    unconfirmedProfile = my_profile_;
    ++unconfirmedChangeCount;
    waitingSince = SocialHost::GetCurrent().Now();
    my_profile_->UpdateUserInfo2Server();
}

/// Sends the profile again if the lobby hasn't confirmed a change in time, or if the connection was interrupted. The
/// pauses become longer and longer, because the lobby may refuse the change.
void UmboUser::Update() {
    if (unconfirmedChangeCount == 0) return;
    if (!UmboPelLobby::WasReconnectedAfter(waitingSince) &&
        SocialHost::GetCurrent().Now() - waitingSince < confirmationTimeout)
        return;
    confirmationTimeout = std::min(confirmationTimeout * 2, kMaxPause);
    unconfirmedChangeCount = 0;
    SendProfile();
}

void UmboUser::SetName(const std::string& name) {
    my_profile_->name = name;
    SendProfile();
}

void UmboUser::SetIcon(const std::string& icon) {
    my_profile_->icon = icon;
    SendProfile();
}

void UmboUser::SetNation(const std::string& nation) {
    my_profile_->nation = nation;
    SendProfile();
}

void UmboUser::SetIntro(const std::string& intro) {
    my_profile_->intro = intro;
    SendProfile();
}

void UmboUser::SetGender(const std::string& gender) {
    my_profile_->gender = gender;
    SendProfile();
}

void UmboUser::SetConfig(const std::string& key, bool isRefused) {
    my_profile_->SetConfig(key, isRefused);
    SendProfile();
}

// Requests the profile of the local user. Does nothing while an earlier request is unanswered, because many events call
// this function, and only one request is sent per second.
void UmboUser::UpdateFromServer() {
    const auto now = SocialHost::GetCurrent().Now();
    if (now - profileRequestTime < kAnswerTimeout) return;
    profileRequestTime = now;
    UmboPelLobby::PelLobbyGetUser(get_Aid(), [this](const google::protobuf::Message& reply) {
        OnPelLobbyGetUser(CastReply<user::C_GET_USER_RESPONSE>(reply));
    });
}

void UmboUser::UpdateProfileAction() { ActionProfileUpdate.Fire(); }

// Called after the login. Requests the lists of users before the team, because these lists may already contain the
// profiles of the team's members.
void UmboUser::OnPelLobbyLogin(const common::ClientInfo* userInfo) {
    profileRequestTime = {};
    my_profile_->UpdateProfileFromClientInfo(userInfo);
    unconfirmedChangeCount = 0;  // the lobby no longer answers requests of the previous session
    confirmationTimeout = kAnswerTimeout;
    if (userInfo && unconfirmedProfile && unconfirmedProfile->get_Aid() == get_Aid()) {
        *my_profile_ = *unconfirmedProfile;
        my_profile_->SetReadOnlyData(*userInfo);
        SendProfile();
    }
    manager_->get_UmboFriend()->RequestUserLists();
    if (my_profile_->get_hasPlayingTeam()) UmboPelLobby::PelLobbyTeamGetInfo(my_profile_->get_playingTeamId(), nullptr);
    ActionLogin.Fire();
    ActionSetTeam.Fire(my_profile_->get_playingTeamId());
}

void UmboUser::OnPelLobbyUpdateUser() {
    unconfirmedChangeCount = std::max(unconfirmedChangeCount - 1, 0);
    waitingSince = SocialHost::GetCurrent().Now();
    confirmationTimeout = kAnswerTimeout;
    if (unconfirmedChangeCount == 0) unconfirmedProfile = nullptr;
    UpdateFromServer();
}

// Updates the profile of the local user. If the lobby hasn't confirmed the last change yet, this answer may still
// contain the old name or settings. In that case, only data that the user can't change is updated.
void UmboUser::OnPelLobbyGetUser(const user::C_GET_USER_RESPONSE& reply) {
    if (reply.errorcode() != 0 || !reply.has_client_info() || reply.client_info().aid() != get_Aid()) return;
    profileRequestTime = {};
    if (unconfirmedChangeCount == 0) my_profile_->SetEditableData(reply.client_info());
    my_profile_->SetReadOnlyData(reply.client_info());
    if (my_profile_->get_hasPlayingTeam()) UmboPelLobby::PelLobbyTeamGetInfo(my_profile_->get_playingTeamId(), nullptr);
    ActionProfileUpdate.Fire();
}

}  // namespace brawl
