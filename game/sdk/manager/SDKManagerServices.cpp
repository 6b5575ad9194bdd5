/*
 * Passes calls from scripts on to the SDK and the lobby, and passes their answers back to scripts.
 * Requests leave through static functions of SdkV3d and UmboAPI, either directly or, for the help
 * pages, as a JSON text that names the SDK function. Answers come in through the On... methods and
 * the lobby callbacks. Except for OnWebViewNativeCall, these hand them to the script table
 * "CSCallback" through CallScript. None of these methods stores anything in SDKManager: profiles,
 * friends and teams are fetched from UmboAPI on each call. UmboLoginStart must run before the
 * lobby callbacks can arrive, because it registers them.
 */
#include <nlohmann/json.hpp>

#include "engine/console/Log.h"
#include "engine/store/Json.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/lua/ISceneManager.h"
#include "game/lobby/models/UmboFriends.h"
#include "game/lobby/models/UmboTeam.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "game/sdk/DeviceInfo.h"
#include "game/sdk/SdkV3d.h"
#include "game/sdk/StrictJson.h"
#include "game/sdk/manager/SDKManager.h"
#include "game/sdk/records/SocialRecords.h"
#include "game/social_ui/api/UmboAPI.h"

// Implements the functions of SDKManager for text filters, help pages, views, sharing, accounts and the lobby.

namespace brawl {

using engine::Log;
using Tovakit::Ventrel3d::SdkV3d;
using Umbo::Interface::UmboAPI;

namespace {

// In the JSON text, "methodId" names the SDK function and the other members are its arguments.
// ordered_json keeps the members in the order written, so "methodId" comes first, as in
// {"methodId":"qoSetRoleId","roleId":"7"}. dump throws an exception if a text is not valid UTF-8.
void CallSdkFunction(const nlohmann::ordered_json& function) { SdkV3d::qoExtendFunc(function.dump()); }

/// Calls a function in the script table "CSCallback".
template <class... Arguments>
void CallScript(const char* function, const Arguments&... arguments) {
    // The script function is found by this text, so the text must stay the same even if the C++
    // method that passes it is renamed.
    CSCallback::Get().CallWithoutSelf(function, arguments...);
}

}  // namespace

// Filter for offensive texts

void SDKManager::qoEnvInitSdk(const std::string& gameId, const std::string& secretKey, const std::string& host) {
    // Only gameId is written to the log; keep secretKey out of it.
    Log::Info("------------------------- qoEnvInitSdk {}", gameId);
    SdkV3d::qoEnvInitSdk(gameId, secretKey, host);
}

void SDKManager::qoEnvShowLog(bool isEnabled) {
    Log::Info("---------------------- qoEnvShowLog =  {}", isEnabled ? "True" : "False");
    SdkV3d::qoEnvShowLog(isEnabled);
}

std::string SDKManager::qoReviewNickname(const std::string& name) {
    Log::Info("-------------------------- qoReviewNickname = {}", name);
    Log::Info("---------------------------- return str = {}", SdkV3d::qoReviewNickname(name));
    return SdkV3d::qoReviewNickname(name);
}

// Returns the SDK's reply as it is. ReviewWords gets the same kind of reply, but reads "code" and
// "message" from it and turns them into a text to show.
std::string SDKManager::qoReviewWords(const std::string& level, const std::string& channel,
                                      const std::string& content) {
    Log::Info("--------------------------  qoReviewWords = {}   channel = {}  content = {}", level, channel, content);
    return SdkV3d::qoReviewWords(level, channel, content);
}

// Asks the SDK with the fixed level "100" and channel "1", then reduces the JSON reply to one
// text. Both members are read before the code is judged, so "message" is fetched even when the
// content is returned unchanged.
std::string SDKManager::ReviewWords(const std::string& content) {
    const nlohmann::json reply = engine::ReadJson(SdkV3d::qoReviewWords("100", "1", content));
    const std::string message = StrictJson::GetText(StrictJson::GetMember(reply, "message"));
    const int code = StrictJson::GetInteger(StrictJson::GetMember(reply, "code"));
    Log::Info("ReviewWords message ={}, code={}", message, code);
    // Codes 100 and 200 keep the content as given, 206 takes the SDK's own text, and any other
    // code hides the whole content. For the content "abc", code 200 gives "abc", code 206 with the
    // message "a*c" gives "a*c", and code 201 gives "***".
    if (code == 100 || code == 200) return content;
    return code == 206 ? message : "***";
}

// The player's account in the game

void SDKManager::UploadUserInfo(const std::string& id, const std::string& name, const std::string& area,
                                const std::string& serverName, int level, int serverId, const std::string& accountId) {
    Log::Info("--------------------- UploadUserInfo  id = {} name = {}  area = {} aid = {}", id, name, area, accountId);
    // qoUpLoadUserInfo takes no arguments, so the data travels in these properties, and all seven
    // must be set before it is called.
    SdkV3d::setPropStr("USERINFO_UID", id);
    SdkV3d::setPropStr("USERINFO_NAME", name);
    SdkV3d::setPropStr("USERINFO_REGION_NAME", area);
    SdkV3d::setPropStr("USERINFO_HOSTNAME", serverName);
    SdkV3d::setPropInt("USERINFO_GRADE", level);
    SdkV3d::setPropInt("USERINFO_HOSTID", serverId);
    SdkV3d::setPropStr("USERINFO_AID", accountId);
    SdkV3d::qoUpLoadUserInfo();
}

// Help pages

void SDKManager::qoSetRoleId(const std::string& roleId) {
    Log::Info("oxbowkit qoSetRoleId");
    CallSdkFunction({{"methodId", "qoSetRoleId"}, {"roleId", roleId}});
}

void SDKManager::qoOpenGMPage() {
    Log::Info("oxbowkit qoOpenGMPage");
    CallSdkFunction({{"methodId", "qoOpenGMPage"}, {"refer", ""}});
}

void SDKManager::qoSetGMProp() {
    Log::Info("oxbowkit qoSetGMProp");
    CallSdkFunction({{"methodId", "qoSetGMProp"}, {"debugMode", 1}});
}

void SDKManager::qoSetGMLanguageProp(const std::string& language) {
    Log::Info("oxbowkit qoSetGMLanguageProp");
    // Uses the same SDK function "qoSetGMProp" as the method above; only the member sent along
    // differs, here "language" instead of "debugMode".
    CallSdkFunction({{"methodId", "qoSetGMProp"}, {"language", language}});
}

void SDKManager::qoDestroy() {
    Log::Info("oxbowkit qoDestroy");
    // The doubled braces make an object with one member, {"methodId":"qoDestroy"}, because
    // nlohmann::json reads a list of pairs that each start with a text as an object.
    CallSdkFunction({{"methodId", "qoDestroy"}});
}

void SDKManager::qoSetFloatBtnVisible() {
    Log::Info("qoSetFloatBtnVisible");
    // The value is fixed to false, so this can't show the button again. SDKShowFloatBtn and
    // SDKHideFloatBtn call a function of SdkV3d directly instead of sending JSON.
    CallSdkFunction({{"methodId", "qoSetFloatBtnVisible"}, {"visible", false}});
}

void SDKManager::qoSetGenTokenResponse(const std::string& token) {
    Log::Info("qoSetGenTokenResponse");
    SdkV3d::qoSetGenTokenResponse(token);
}

void SDKManager::SDKOpenGMView() {}

// Views of the SDK

void SDKManager::ShowCompactView(int state, const std::string& uid, const std::string& url) {
    Log::Info("------------------------ CS ShowCompactView ------------------------- ");
    SdkV3d::qoShowCompactView(state, uid, url);
}

void SDKManager::OpenWebView(const std::string& url) { SdkV3d::qoOpenWebView(url); }
// This answer goes to the scene manager, not to the script table "CSCallback" like the other On...
// methods here.
void SDKManager::OnWebViewNativeCall(bool state) { Corvale::ISceneManager::Get().QuestionCallBack(state); }
void SDKManager::SDKOpenPauseView() { SdkV3d::qoOpenPauseView(); }
void SDKManager::SDKOpenManager() { SdkV3d::qoOpenManager(); }
bool SDKManager::HasUserManager() { return SdkV3d::hasFeature("FEATURE_HAS_MANAGER"); }
bool SDKManager::HasNotification() { return SdkV3d::qoHasNotification(); }
bool SDKManager::SDKHasNotification() { return SdkV3d::qoHasNotification(); }
void SDKManager::SDKShowFloatBtn() { SdkV3d::qoSetFloatBtnVisible(true); }
void SDKManager::SDKHideFloatBtn() { SdkV3d::qoSetFloatBtnVisible(false); }

// Sharing and accounts

void SDKManager::SDKShare(const std::shared_ptr<ShareInfo>& shareInfo) {
    // Dereferencing a null shared_ptr is undefined behaviour, so a null from a script has to be
    // stopped before the next line.
    if (!shareInfo) engine::NullReference::Throw(typeid(ShareInfo));
    SdkV3d::qoShare(*shareInfo);
}

/// Shares an example, to test whether sharing works.
void SDKManager::SDKShare() {
    ShareInfo record;
    record.shareType = "TYPE_LINK";
    record.shareChannel = 102;
    record.link = "https://www.example.org/";
    record.title = "hello";
    record.desc = "hello world.";
    record.text = "hi, chiken....";
    SdkV3d::qoShare(record);
}

void SDKManager::SDKQueryMyAccount() { SdkV3d::qoQueryMyAccount(); }
void SDKManager::SDKQueryFriendList() { SdkV3d::qoQueryFriendList(); }
void SDKManager::SDKQueryFriendListInGame() { SdkV3d::qoQueryFriendListInGame(); }
void SDKManager::SDKQueryAvailablesInvitees() { SdkV3d::qoQueryAvailablesInvitees(); }

void SDKManager::OnShareResultCall(int code, bool result) { CallScript("OnShareResultCall", code, result); }
void SDKManager::OnProtocolFinishCall(int code, int state) { CallScript("OnProtocolFinishCall", code, state); }

void SDKManager::OnQueryMyAccountCall(int code, const std::shared_ptr<AccountInfo>& account) {
    CallScript("OnQueryMyAccountCall", code, account);
}

void SDKManager::OnQueryFriendListCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts) {
    CallScript("OnQueryFriendListCall", code, accounts);
}

void SDKManager::OnQueryFriendListInGameCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts) {
    CallScript("OnQueryFriendListInGameCall", code, accounts);
}

void SDKManager::OnQueryAvailablesInviteesCall(int code, const std::vector<std::shared_ptr<AccountInfo>>& accounts) {
    CallScript("OnQueryAvailablesInviteesCall", code, accounts);
}

// The lobby

void SDKManager::UmboLoginStart(const std::string& url, const std::string& accountId, const std::string& token,
                                const std::string& sessionValue, int role, bool useTLS) {
    // The callbacks are set before Start, so that an answer arriving during Start already finds
    // them. Each lambda holds a plain pointer to this SDKManager and doesn't keep it alive, so the
    // callbacks must not run after it is destroyed.
    UmboAPI::SetAuthCallback({this, "UmboUserLoginCallLua", [this] { UmboUserLoginCallLua(); }});
    UmboAPI::SetProfileUpdateCallback(
        {this, "UmboUserProfileUpdateCallLua", [this] { UmboUserProfileUpdateCallLua(); }});
    UmboAPI::SetTeamChangeCallback(
        {this, "UmboTeamChangeCallLua", [this](const std::string& teamId) { UmboTeamChangeCallLua(teamId); }});
    UmboAPI::SetNotchscreen(DeviceInfo::get_isNotchscreen());
    UmboAPI::Start(url, accountId, token, sessionValue, role, useTLS);
}

void SDKManager::SetUmboLanguage(int languageIndex) { UmboAPI::SetLanguage(languageIndex); }

void SDKManager::SetUmboLanguageConfig(engine::LuaTable data) { UmboAPI::SetLanguageConfig(std::move(data)); }

void SDKManager::UmboUserLoginCallLua() { CallScript("UmboUserLoginCallback"); }
void SDKManager::UmboUserProfileUpdateCallLua() { CallScript("UmboUserProfileUpdateCallback"); }
void SDKManager::UmboTeamChangeCallLua(const std::string& teamId) { CallScript("UmboTeamChangeCallback", teamId); }

void SDKManager::UmboLogout() { UmboAPI::Logout(); }
bool SDKManager::UmboHasAuth() { return UmboAPI::UmboHasAuth(); }

/// Returns a text from the local user's profile, or an empty text if there is no profile.
static std::string GetMyProfileText(std::string UmboUserProfile::*text) {
    // The profile is fetched once and kept in a local variable, so the null test and the access
    // use the same object. The call of get() is needed because the standard smart pointers have no
    // "->*" operator.
    const auto profile = UmboAPI::GetMyProfile();
    return profile ? profile.get()->*text : "";
}

// get_Aid is a function, so GetMyProfileText, which takes a pointer to a data member, can't be
// used here. A missing profile gives an empty text in the same way.
std::string SDKManager::UmboUserID() {
    const auto profile = UmboAPI::GetMyProfile();
    return profile ? profile->get_Aid() : "";
}

std::string SDKManager::UmboUserName() { return GetMyProfileText(&UmboUserProfile::name); }
std::string SDKManager::UmboUserIcon() { return GetMyProfileText(&UmboUserProfile::icon); }
std::string SDKManager::UmboUserNation() { return GetMyProfileText(&UmboUserProfile::nation); }
std::string SDKManager::UmboUserGender() { return GetMyProfileText(&UmboUserProfile::gender); }

std::string SDKManager::UmboUserTeamId() {
    const auto profile = UmboAPI::GetMyProfile();
    return profile ? profile->get_playingTeamId() : "";
}

std::shared_ptr<UmboUserProfile> SDKManager::UmboGetUserProfile(const std::string& accountId) {
    const auto friends = UmboAPI::GetUmboFriend();
    return friends ? friends->GetUserProfile(accountId) : nullptr;
}

// Without a team the result is null, even for a friend whose profile is known. With a team, the
// profile from the friends object comes first, and the teammate's data is used only for accounts
// that it has no profile for.
std::shared_ptr<UmboUserProfile> SDKManager::UmboGetTeamUserProfile(const std::string& accountId) {
    const auto team = UmboAPI::GetUmboTeam();
    if (!team) return nullptr;
    if (const auto known = UmboGetUserProfile(accountId)) return known;
    const auto mate = team->GetTeammateData(accountId);
    return mate ? mate->userProfile : nullptr;
}

bool SDKManager::UmboIsFollow(const std::string& accountId) { return UmboAPI::IsFollow(accountId); }
void SDKManager::UmboAddFollow(const std::string& accountId) { UmboAPI::AddFollow(accountId); }
void SDKManager::UmboUnFollow(const std::string& accountId) { UmboAPI::UnFollow(accountId); }
void SDKManager::UmboBatchAddFollows(const std::vector<std::string>& accountIds) {}

void SDKManager::UmboUpdateUserNickName(const std::string& name) {
    // An empty name is ignored, so the nickname can't be cleared through this method.
    if (!name.empty()) UmboAPI::SetUserNickName(name);
}

std::string SDKManager::UmboGetUserExtraContent() { return UmboAPI::GetUserExtraContent(); }
void SDKManager::UmboUpdateUserExtra(const std::string& extraJson) { UmboAPI::SetUserExtraContent(extraJson); }
bool SDKManager::HasUmboTeam() { return UmboAPI::HasTeam(); }
void SDKManager::UmboTeamLeave() { UmboAPI::TeamLeave(); }
void SDKManager::OpenUmboMainPanel() { UmboAPI::OpenMainPanel(); }
void SDKManager::ShowUmboUserPanel(const std::string& accountId) { UmboAPI::ShowUmboUserPanel(accountId); }

}  // namespace brawl
