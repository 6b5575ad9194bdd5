/*
 * Steers the lobby session and joins the four modules to the network layer. Initialize must run
 * first, because it creates the modules that Start, Logout and the Rpc methods use. After Start,
 * Update drives the session: UmboPelLobby receives messages, the callbacks from AddLobbyCallbacks
 * pass them to the modules, and after a login the modules then do their own work. Whether the
 * player is logged in isn't stored here but asked of UmboPelLobby, so the answer can change in the
 * middle of Update.
 */
#include "game/lobby/core/UmboManager.h"

#include <utility>

#include "game/lobby/SocialHost.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"
#include "game/lobby/core/LobbyReply.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "user/user.pb.h"

namespace brawl {

using Callback = UmboPelLobbyCallback;

UmboManager::UmboManager() {}

std::shared_ptr<UmboManager> UmboManager::get_Instance() {
    static const auto instance = std::make_shared<UmboManager>();
    return instance;
}

bool UmboManager::get_IsInitialized() const { return is_initialized_; }

bool UmboManager::Initialize(const std::string& gameId) {
    // The flag is set before the modules exist. While Initialize is still running,
    // get_IsInitialized already returns true, so it doesn't prove that user_ or team_ can be used.
    if (std::exchange(is_initialized_, true)) {
        UmboLogger::LogError("Duplicate initialize");
        return false;
    }
    SocialHost::GetCurrent().CreateSocialUI();
    UmboPelLobby::Init(gameId);
    user_ = std::make_shared<UmboUser>(this);
    friends_ = std::make_shared<UmboFriends>(this);
    chat_ = std::make_shared<UmboChat>(this);
    team_ = std::make_shared<UmboTeam>(this);
    // Comes after the modules are created, because the lambdas use user_, friends_, chat_ and
    // team_ without a null check.
    AddLobbyCallbacks();
    UmboLogger::LogDebug("Umbo has inited...");
    return true;
}

// Passes the replies and notifications of the lobby to the modules. The callbacks are lambdas, because patches can
// replace the methods: a stored address of a method would still refer to the old version.
void UmboManager::AddLobbyCallbacks() {
    Callback::AddReloginAction([this](bool hasLogin) { OnPelLobbyRelogin(hasLogin); });
    Callback::AddLoginAction([this](auto* info) { user_->OnPelLobbyLogin(info); });
    Callback::AddUpdateUserAction([this] { user_->OnPelLobbyUpdateUser(); });
    Callback::AddGetUserAction([this](auto& reply) { user_->OnPelLobbyGetUser(reply); });
    Callback::AddUserOnlineStatusChangeAction([this](auto* info) { friends_->OnPelLobbyUserStatusChange(info); });
    Callback::AddGetPagedFansAction(
        [this](int32_t next, int32_t count, auto& users) { friends_->OnPelLobbyGetFans(next, count, users); });
    Callback::AddGetPagedFollowsAction(
        [this](int32_t next, int32_t count, auto& users) { friends_->OnPelLobbyGetFollows(next, count, users); });
    Callback::AddQueryUserAction([this](auto& users) { friends_->OnPelLobbyQueryUser(users); });
    Callback::AddRecommendUserAction(
        [this](int32_t next, auto& users) { friends_->OnPelLobbyRecommendUser(next, users); });
    Callback::AddFuzzyQueryUserAction(
        [this](int32_t next, auto& users) { friends_->OnPelLobbyFuzzyQueryUser(next, users); });
    Callback::AddPushUpdateRelationAction([this](auto& push) { friends_->OnPelLobbyUpdateRelationPush(push); });
    Callback::AddGetAllFollowsAction([this](auto& jobId) { friends_->OnPelLobbyGetAllFollows(jobId); });
    Callback::AddPushAllFollowBatchAction([this](auto& push) { friends_->OnPelLobbyGetAllFollowBatchPush(push); });
    Callback::AddChatSendMessageAction([this](auto* message) { chat_->OnPelLobbyChatSendMessage(message); });
    Callback::AddTeamGetInfoAction([this](auto& reply) { team_->OnPelLobbyTeamGetInfo(reply); });
    Callback::AddTeamJoinAction([this](auto& reply) { team_->OnPelLobbyTeamJoin(reply); });
    Callback::AddTeamAcceptJoinAction([this](auto& reply) { team_->OnPelLobbyTeamAcceptJoin(reply); });
    Callback::AddTeamChangePushAction([this](auto& push) { team_->OnPelLobbyTeamChangePush(push); });
    Callback::AddTeamInvitePushAction([this](auto* invite) { team_->OnPelLobbyTeamInvaitePush(invite); });
    Callback::AddTeamEnquirePushAction([this](auto* enquire) { team_->OnPelLobbyTeamEnquirePush(enquire); });
}

// Session

void UmboManager::Start(const std::string& serverAddress, const std::string& accountId, const std::string& token,
                        const std::string& sessionValue, int32_t role, bool useTLS) {
    // Stops a second call only once the login reply has come. While a login is in progress,
    // another call drops that attempt and begins again with the new account data.
    if (get_HasLogin()) return;
    DeleteSessionData();  // answers to requests of the previous account may have arrived after its logout
    UmboPelLobby::Start(serverAddress, accountId, token, sessionValue, role, useTLS);
    UmboPelLobby::StartPelLobbyLogin();
}

void UmboManager::Update() {
    // Messages come first, even without a login, because the login reply itself arrives this way.
    // The check follows, so that a session that ends during this call no longer updates the
    // modules.
    UmboPelLobby::Update();
    if (!get_HasLogin()) return;
    user_->Update();
    friends_->Update();
    chat_->Update();
}

void UmboManager::Logout() {
    // A logged-in player leaves by a request, and the connection stays open for the answer.
    // get_HasLogin is false as soon as the request is sent, so a second Logout closes the
    // connection without waiting.
    if (get_HasLogin())
        UmboPelLobby::PelLobbyLogout();
    else if (UmboPelLobby::get_HasInit())
        Shutdown();  // the login may still be in progress
    DeleteSessionData();
}

// Closes the connection without a logout request and leaves the data in the modules; Logout
// deletes it.
void UmboManager::Shutdown() { UmboPelLobby::UnInit(); }

bool UmboManager::get_HasLogin() const { return UmboPelLobby::get_HasLogin(); }

void UmboManager::DeleteSessionData() {
    user_->Destroy();
    friends_->Destroy();
    chat_->Destroy();
    team_->Destroy();
}

void UmboManager::OnPelLobbyRelogin(bool hasLogin) {
    // With false, a login attempt has failed: no session data is deleted and no tip is shown, but
    // the listeners are still told.
    if (hasLogin) {
        SocialHost::GetCurrent().CloseOtherPanel({});  // first, because this may save the name that is being typed
        DeleteSessionData();
        chat_->ShowTipByKey(UmboText::Disconnected);
    }
    ActionRelogin.Fire(hasLogin);
}

// Panels

void UmboManager::OpenUI(UmboPanelType panelType, const std::string& accountId) {
    SocialHost& host = SocialHost::GetCurrent();
    if (!get_HasLogin()) return;
    if (panelType == UmboPanelType::UmboPanelTypeMain) {
        host.OpenPanel("BlankPanel", nullptr);
        host.OpenPanel("MainPanel", nullptr);
    } else if (panelType == UmboPanelType::PersonalPanel) {
        // A profile that friends_ knows opens at once. For another user the panel opens when the
        // reply arrives, perhaps many frames later, and not at all if the lobby returns an error.
        if (const auto knownProfile = friends_->GetUserProfile(accountId))
            return host.OpenPanel("PersonalPanel", knownProfile);
        UmboPelLobby::PelLobbyGetUser(accountId, [](const google::protobuf::Message& message) {
            const auto& reply = CastReply<user::C_GET_USER_RESPONSE>(message);
            if (reply.errorcode() != 0) return;
            const auto profile = std::make_shared<UmboUserProfile>();
            profile->UpdateProfileFromClientInfo(&reply.client_info());
            SocialHost::GetCurrent().OpenPanel("PersonalPanel", profile);
        });
    }
}

// Profile of the local user

void UmboManager::RpcChangeName(const std::string& newName) {
    // The log lines for name, intro and settings leave out the new value; those for icon, nation
    // and gender contain it.
    UmboLogger::LogDebug("RpcChangeName");
    user_->SetName(newName);
}

void UmboManager::RpcChangeIcon(const std::string& newIcon) {
    UmboLogger::LogDebug("RpcChangeIcon " + newIcon);
    user_->SetIcon(newIcon);
}

void UmboManager::RpcChangeIntro(const std::string& newIntro) {
    UmboLogger::LogDebug("RpcChangeIntro");
    user_->SetIntro(newIntro);
}

void UmboManager::RpcChangeNation(const std::string& newNation) {
    UmboLogger::LogDebug("RpcChangeNation " + newNation);
    user_->SetNation(newNation);
}

void UmboManager::RpcChangeGender(const std::string& newGender) {
    UmboLogger::LogDebug("RpcChangeGender " + newGender);
    user_->SetGender(newGender);
}

void UmboManager::RpcChangeSetting(const std::string& settingKey, bool isRefused) {
    UmboLogger::LogDebug("RpcChangeSetting");
    user_->SetConfig(settingKey, isRefused);
}

std::string UmboManager::GetUserExtraContent() const { return GetMyProfile()->extra.GetContent(); }

void UmboManager::SetUserExtraContent(const std::string& extraJson) {
    // Only sends the text. The local profile isn't changed here, so GetUserExtraContent may still
    // return the old content afterwards.
    UmboPelLobby::PelLobbyUpdateUserExtra(extraJson);
}

void UmboManager::SetUserNickName(const std::string& nickName) {
    const auto profile = GetMyProfile();
    // An unchanged name causes no request. Otherwise the profile must get the new name first,
    // because UpdateUserExtra receives no argument.
    if (profile->extra.nickName == nickName) return;
    profile->extra.nickName = nickName;
    profile->UpdateUserExtra();
}

// Callbacks and modules

void UmboManager::SetReloginCallback(std::function<void(bool)> callback) { ActionRelogin.Add(std::move(callback)); }
void UmboManager::SetLoginCallback(std::function<void()> callback) { user_->ActionLogin.Add(std::move(callback)); }

void UmboManager::SetProfileUpdateCallback(std::function<void()> callback) {
    user_->ActionProfileUpdate.Add(std::move(callback));
}

void UmboManager::SetTeamChangeCallback(std::function<void(const std::string&)> callback) {
    // Registered with both modules, so either can report a change. The first Add must not move the
    // callback, because the second still needs it.
    user_->ActionSetTeam.Add(callback);
    team_->ActionTeamChangeCallback.Add(std::move(callback));
}

const std::string& UmboManager::GetMyAid() const { return user_->get_Aid(); }
std::shared_ptr<UmboUserProfile> UmboManager::GetMyProfile() const { return user_->GetMyProfile(); }
// This and the next three return null before Initialize. The modules outlive a session, so a kept
// pointer still refers to the module in use after a logout.
std::shared_ptr<UmboUser> UmboManager::get_UmboUser() const { return user_; }
std::shared_ptr<UmboFriends> UmboManager::get_UmboFriend() const { return friends_; }
std::shared_ptr<UmboChat> UmboManager::get_UmboChat() const { return chat_; }
std::shared_ptr<UmboTeam> UmboManager::get_UmboTeam() const { return team_; }

}  // namespace brawl
