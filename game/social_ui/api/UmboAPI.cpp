/*
 * Gives the game and its scripts one static entry point to the lobby client and the social
 * interface. Calls are forwarded to the UmboManager instance, and those that need an account first
 * check UmboHasAuth. Events take the opposite path: Initialize connects the manager to the static
 * callback functions here, which call whatever callback is stored at that moment. The panel,
 * language and picture functions don't check the login.
 */
#include "game/social_ui/api/UmboAPI.h"

#include <utility>

#include "game/framework/lua/MapTables.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/models/UmboChat.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUser.h"
#include "game/social_ui/core/UmboTool.h"

namespace brawl::Umbo::Interface {

using engine::Callback;

namespace {

// These callbacks belong to the process, not to a session: neither Logout nor Shutdown clears them
// here, so they stay set until a setter replaces them.
Callback<bool> _actionRelogin;
Callback<> _actionAuth;
Callback<> _actionProfileUpdate;
Callback<std::string> _actionTeamChange;

UmboManager& Lobby() { return *UmboManager::get_Instance(); }

}  // namespace

// Session and callbacks

void UmboAPI::Initialize(const std::string& gameId) {
    if (!Lobby().Initialize(gameId)) return;  // it was initialized before, so the callbacks below exist already
    // The lambdas don't capture the stored callbacks. They look them up on each event, so a script
    // can set or replace a callback before or after Initialize without registering again with the
    // manager.
    Lobby().SetReloginCallback([](bool hasLogin) { ReloginCallback(hasLogin); });
    Lobby().SetLoginCallback([] { AuthCallback(); });
    Lobby().SetProfileUpdateCallback([] { ProfileUpdateCallback(); });
    Lobby().SetTeamChangeCallback([](const std::string& teamId) { TeamChangeCallback(teamId); });
}

void UmboAPI::Start(const std::string& url, const std::string& accountId, const std::string& token,
                    const std::string& sessionValue, int32_t role, bool useTLS) {
    Lobby().Start(url, accountId, token, sessionValue, role, useTLS);
}

void UmboAPI::Update() { Lobby().Update(); }
void UmboAPI::Shutdown() { Lobby().Shutdown(); }
void UmboAPI::Logout() { Lobby().Logout(); }
bool UmboAPI::UmboHasAuth() { return Lobby().get_HasLogin(); }

// The callback is taken by value and moved into place, so the previous one is released here.
void UmboAPI::SetReloginCallback(Callback<bool> callback) { _actionRelogin = std::move(callback); }
void UmboAPI::SetAuthCallback(Callback<> callback) { _actionAuth = std::move(callback); }
void UmboAPI::SetProfileUpdateCallback(Callback<> callback) { _actionProfileUpdate = std::move(callback); }
void UmboAPI::SetTeamChangeCallback(Callback<std::string> callback) { _actionTeamChange = std::move(callback); }
void UmboAPI::SetNoticeCallback(Callback<std::string>) {}  // mods with an old copy of console/lobby.lua call it

void UmboAPI::ReloginCallback(bool hasLogin) { _actionRelogin(hasLogin); }
void UmboAPI::AuthCallback() { _actionAuth(); }
void UmboAPI::ProfileUpdateCallback() { _actionProfileUpdate(); }
void UmboAPI::TeamChangeCallback(const std::string& teamId) { _actionTeamChange(teamId); }

// Users, friends, chats and teams, which are available only after the login

std::shared_ptr<UmboManager> UmboAPI::get_Instance() { return UmboManager::get_Instance(); }
// The login is checked on each call, so a caller must expect null from this and the next four
// functions, and should ask again after a logout instead of relying on an earlier result.
std::shared_ptr<UmboUser> UmboAPI::GetUmboUser() { return UmboHasAuth() ? Lobby().get_UmboUser() : nullptr; }
std::shared_ptr<UmboFriends> UmboAPI::GetUmboFriend() { return UmboHasAuth() ? Lobby().get_UmboFriend() : nullptr; }
std::shared_ptr<UmboChat> UmboAPI::GetUmboChat() { return UmboHasAuth() ? Lobby().get_UmboChat() : nullptr; }
std::shared_ptr<UmboTeam> UmboAPI::GetUmboTeam() { return UmboHasAuth() ? Lobby().get_UmboTeam() : nullptr; }
std::shared_ptr<UmboUserProfile> UmboAPI::GetMyProfile() { return UmboHasAuth() ? Lobby().GetMyProfile() : nullptr; }

// Without a login the name is dropped, not kept for later, and the caller isn't told. The other
// functions here that change something on the lobby side behave in the same way.
void UmboAPI::SetUserNickName(const std::string& nickName) {
    if (UmboHasAuth()) Lobby().SetUserNickName(nickName);
}

// An empty text can mean either that there is no login or that the content itself is empty. Call
// UmboHasAuth to tell them apart.
std::string UmboAPI::GetUserExtraContent() { return UmboHasAuth() ? Lobby().GetUserExtraContent() : ""; }

void UmboAPI::SetUserExtraContent(const std::string& extraJson) {
    if (UmboHasAuth()) Lobby().SetUserExtraContent(extraJson);
}

// Returns true without a login, so that scripts don't offer to follow a user while this isn't possible.
bool UmboAPI::IsFollow(const std::string& accountId) {
    // The order of the operands matters: without a login, the friends object is never touched.
    return !UmboHasAuth() || Lobby().get_UmboFriend()->CheckIsFollow(accountId);
}

void UmboAPI::AddFollow(const std::string& accountId) {
    if (UmboHasAuth()) Lobby().get_UmboFriend()->RpcServerAddFollowByAid(accountId);
}

void UmboAPI::UnFollow(const std::string& accountId) {
    if (UmboHasAuth()) Lobby().get_UmboFriend()->RpcServerUnFollow(accountId);
}

// Gives false without a login, while IsFollow gives true in that case.
bool UmboAPI::HasTeam() { return UmboHasAuth() && Lobby().get_UmboTeam()->HasTeam(); }

void UmboAPI::TeamLeave() {
    if (UmboHasAuth()) Lobby().get_UmboTeam()->RpcTeamLeave();
}

// Panels

void UmboAPI::OpenMainPanel() { Lobby().OpenUI(UmboPanelType::UmboPanelTypeMain, ""); }

// The main panel is requested first and the personal panel second, with the account id as its
// argument.
void UmboAPI::ShowUmboUserPanel(const std::string& accountId) {
    OpenMainPanel();
    Lobby().OpenUI(UmboPanelType::PersonalPanel, accountId);
}

// Settings and pictures of the social interface

engine::Ref<UmboUIManager> UmboAPI::get_UIManager() { return UmboUIManager::get_Instance(); }

void UmboAPI::SetLanguage(int32_t languageIndex) {
    // If the interface doesn't exist yet, the language is not stored here, so the call must be
    // repeated once it does.
    if (engine::Ref<UmboUIManager> manager = get_UIManager()) manager->SetLanguage(languageIndex);
}

void UmboAPI::SetLanguageConfig(engine::LuaTable data) {
    // The map starts empty, so it holds just the entries of this table. The call below is static
    // and needs no interface instance, unlike SetLanguage.
    std::map<int32_t, LangItem> texts;
    CopyTableToMap(data, texts);
    UmboUIManager::SetLanguageConfig(texts);
}
void UmboAPI::SetNotchscreen(bool isNotchscreen) { UmboDeviceInfo::SetNotchscreen(isNotchscreen); }

void UmboAPI::SetIcon(engine::Ref<engine::Image> image, const std::string& icon) {
    UmboTool::ShowPortrait(image, icon);
}

void UmboAPI::SetGender(engine::Ref<engine::Image> image, const std::string& gender) {
    UmboTool::ShowGender(image, gender);
}

void UmboAPI::SetNation(engine::Ref<engine::Image> image, const std::string& nation) {
    UmboTool::ShowNation(image, nation);
}

}  // namespace brawl::Umbo::Interface
