/*
 * Gives scripts the fixed texts and numbers of the SDK by name. The constants are static, so no
 * object is needed to read them. Some are keys of properties and others are values, and the two
 * can share a prefix: LOGIN_TYPE is a text, while LOGIN_TYPE_NORMAL is a number. In C++ the texts
 * are string_views, which must be converted explicitly to std::string for functions such as
 * SDKManager::SdkV3dSetPropStr. SDKManager's text filter, help page and account methods write such
 * texts as literals, so a changed text must be changed there too.
 */
#pragma once
#include <string_view>

#include "engine/types/Script.h"

namespace brawl::Tovakit::Ventrel3d {

/// The names and numbers that the SDK uses, as constants for scripts.
class SCRIPT ConstProp {
public:
    // Has nothing to set up, because the class has no data members that belong to an object.
    ConstProp();

    // Properties whose key equals the name of the constant
    SCRIPT static constexpr std::string_view LANGUAGE_CODE = "LANGUAGE_CODE";
    // In this group, a text repeats its constant's name letter for letter, unusual spellings
    // included. Changing the text means using another property, while changing the name breaks
    // scripts that read it.
    SCRIPT static constexpr std::string_view SDK_NAME = "SDK_NAME";
    SCRIPT static constexpr std::string_view CPID = "CPID";
    SCRIPT static constexpr std::string_view MERUHANT_ID = "MERUHANT_ID";
    SCRIPT static constexpr std::string_view APP_URL_SCHEME = "APP_URL_SCHEME";
    SCRIPT static constexpr std::string_view APP_NAME = "APP_NAME";
    SCRIPT static constexpr std::string_view APPID = "APPID";
    SCRIPT static constexpr std::string_view APP_KEY = "APP_KEY";
    // This is the key of a property, not a secret itself.
    SCRIPT static constexpr std::string_view APP_SECRET = "APP_SECRET";
    SCRIPT static constexpr std::string_view SERVER_ID = "SERVER_ID";
    SCRIPT static constexpr std::string_view SCR_ORIENTATION = "SCR_ORIENTATION";
    // As with the other names that contain "URL", the text is a key and not an address.
    SCRIPT static constexpr std::string_view PAY_CB_URL = "PAY_CB_URL";
    SCRIPT static constexpr std::string_view PAY_CB_URL_DEBUG = "PAY_CB_URL_DEBUG";
    SCRIPT static constexpr std::string_view SDK_UPDATE_CHECK_STRICT = "SDK_UPDATE_CHECK_STRICT";
    SCRIPT static constexpr std::string_view APP_CHANNEL = "APP_CHANNEL";
    // The numbers for kinds of login are declared near the end of the class as LOGIN_TYPE_NORMAL
    // and its neighbours.
    SCRIPT static constexpr std::string_view LOGIN_TYPE = "LOGIN_TYPE";
    SCRIPT static constexpr std::string_view AUTH_CHANNEL = "AUTH_CHANNEL";
    SCRIPT static constexpr std::string_view LOGIN_STAT = "LOGIN_STAT";
    SCRIPT static constexpr std::string_view DEVICE_ID = "DEVICE_ID";
    SCRIPT static constexpr std::string_view USR_NAME = "USR_NAME";
    SCRIPT static constexpr std::string_view SESSION = "SESSION";
    SCRIPT static constexpr std::string_view GAME_UID = "GAME_UID";
    SCRIPT static constexpr std::string_view GAME_NAME = "GAME_NAME";
    // Here the text keeps the prefix "MODE_". The MODE_ constants in the group of features below
    // have texts that start with "FEATURE_" instead.
    SCRIPT static constexpr std::string_view MODE_HAS_GUEST = "MODE_HAS_GUEST";
    SCRIPT static constexpr std::string_view MODE_USE_IAP = "MODE_USE_IAP";
    SCRIPT static constexpr std::string_view GAME_ENGINE = "GAME_ENGINE";
    SCRIPT static constexpr std::string_view ENABLE_EXLOGIN_GUEST = "ENABLE_EXLOGIN_GUEST";
    SCRIPT static constexpr std::string_view ENABLE_EXLOGIN_WEIBO = "ENABLE_EXLOGIN_WEIBO";
    // SDKManager::UploadUserInfo sets seven of the USERINFO_ properties: UID, AID, NAME, GRADE,
    // HOSTID, HOSTNAME and REGION_NAME. It leaves the others, such as USERINFO_VIP, untouched.
    SCRIPT static constexpr std::string_view USERINFO_UID = "USERINFO_UID";
    SCRIPT static constexpr std::string_view USERINFO_AID = "USERINFO_AID";
    SCRIPT static constexpr std::string_view USERINFO_NAME = "USERINFO_NAME";
    // UploadUserInfo stores the player's level here as an integer. USERINFO_HOSTID, which gets the
    // server's number, is the only other property that it sets as an integer.
    SCRIPT static constexpr std::string_view USERINFO_GRADE = "USERINFO_GRADE";
    SCRIPT static constexpr std::string_view USERINFO_HOSTID = "USERINFO_HOSTID";
    SCRIPT static constexpr std::string_view USERINFO_HOSTNAME = "USERINFO_HOSTNAME";
    SCRIPT static constexpr std::string_view USERINFO_ROLE_TYPE_ID = "USERINFO_ROLE_TYPE_ID";
    SCRIPT static constexpr std::string_view USERINFO_ROLE_TYPE_NAME = "USERINFO_ROLE_TYPE_NAME";
    SCRIPT static constexpr std::string_view USERINFO_MENPAI_ID = "USERINFO_MENPAI_ID";
    SCRIPT static constexpr std::string_view USERINFO_MENPAI_NAME = "USERINFO_MENPAI_NAME";
    SCRIPT static constexpr std::string_view USERINFO_CAPABILITY = "USERINFO_CAPABILITY";
    SCRIPT static constexpr std::string_view USERINFO_REGION_ID = "USERINFO_REGION_ID";
    // Gets the "area" argument of UploadUserInfo; USERINFO_REGION_ID is not set along with it.
    SCRIPT static constexpr std::string_view USERINFO_REGION_NAME = "USERINFO_REGION_NAME";
    SCRIPT static constexpr std::string_view USERINFO_BALANCE = "USERINFO_BALANCE";
    SCRIPT static constexpr std::string_view USERINFO_VIP = "USERINFO_VIP";
    SCRIPT static constexpr std::string_view USERINFO_ORG = "USERINFO_ORG";
    SCRIPT static constexpr std::string_view USERINFO_DATATYPE = "USERINFO_DATATYPE";
    SCRIPT static constexpr std::string_view IS_ANTI_ADDICTION = "IS_ANTI_ADDICTION";
    SCRIPT static constexpr std::string_view FORUM_URL = "FORUM_URL";
    SCRIPT static constexpr std::string_view FORUM_TITLE = "FORUM_TITLE";
    SCRIPT static constexpr std::string_view ORIGIN_GUEST_UID = "ORIGIN_GUEST_UID";
    SCRIPT static constexpr std::string_view BILLING_GAMEID = "BILLING_GAMEID";
    SCRIPT static constexpr std::string_view BILLING_OPEN_LOG_URL = "BILLING_OPEN_LOG_URL";
    SCRIPT static constexpr std::string_view BILLING_PAY_LOG_URL = "BILLING_PAY_LOG_URL";
    SCRIPT static constexpr std::string_view BILLING_LOG_KEY = "BILLING_LOG_KEY";
    SCRIPT static constexpr std::string_view LOGIN_JSON = "LOGIN_JSON";
    SCRIPT static constexpr std::string_view OVAKIT_BILLING_SVO = "OVAKIT_BILLING_SVO";
    SCRIPT static constexpr std::string_view OVAKIT_BILLING_SVO_URL = "OVAKIT_BILLING_SVO_URL";
    SCRIPT static constexpr std::string_view OVAKIT_CREATEORDER_URL = "OVAKIT_CREATEORDER_URL";
    SCRIPT static constexpr std::string_view OVAKIT_QUERYORDER_URL = "OVAKIT_QUERYORDER_URL";
    SCRIPT static constexpr std::string_view FLOAT_BTN_POS = "FLOAT_BTN_POS";
    SCRIPT static constexpr std::string_view QUERY_RANK_LIMIT = "QUERY_RANK_LIMIT";
    SCRIPT static constexpr std::string_view PAYTYPE = "PAYTYPE";
    SCRIPT static constexpr std::string_view PAYCODE = "PAYCODE";
    SCRIPT static constexpr std::string_view GAME_INNER_SWITCH_USER = "GAME_INNER_SWITCH_USER";
    SCRIPT static constexpr std::string_view CPCODE = "CPCODE";
    SCRIPT static constexpr std::string_view CREATE_ROLE = "CREATE_ROLE";

    // Languages
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_ZH_CN = "ZH_CN";
    // Chinese has three codes that differ by region, while the other languages have a bare code.
    // The texts use capitals and an underscore, so a comparison with "zh-HK" or "zh_hk" fails.
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_ZH_HK = "ZH_HK";
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_ZH_TW = "ZH_TW";
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_EN = "EN";
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_JA = "JA";
    SCRIPT static constexpr std::string_view LANGUAGE_CODE_KO = "KO";

    // Properties whose key differs from the constant's name
    SCRIPT static constexpr std::string_view UID = "UIN";
    // The name can't be used as the key in this group: FULL_UID stands for the key "FULL_UIN", and
    // a request for "FULL_UID" would ask for a different property.
    SCRIPT static constexpr std::string_view FULL_UID = "FULL_UIN";
    // The keys from here to SPLASH_COLOR are in lower case, and "CURRENCY" would not be equal to
    // "currency".
    SCRIPT static constexpr std::string_view CURRENCY = "currency";
    SCRIPT static constexpr std::string_view RATE = "rate";
    SCRIPT static constexpr std::string_view APP_DATA = "app_data";
    SCRIPT static constexpr std::string_view SPLASH_COLOR = "splash_color";

    // Special values
    SCRIPT static constexpr std::string_view S_NOT_LOGIN_SESSION = "not_login";
    // This text isn't empty, so a test for an empty text doesn't detect an invalid device ID;
    // compare with this constant.
    SCRIPT static constexpr std::string_view INVALID_DEVICE_ID = "unknown_device";
    SCRIPT static constexpr std::string_view INVALID_UID = "";
    // This is the text "0" with one character, neither the number 0 nor an empty text.
    SCRIPT static constexpr std::string_view PSEUDO_UID = "0";
    // A float, like the price in SDKManager::SdkV3dRegProduct. A float holds 10000 exactly, so a
    // price of 10000.0f compares as equal to this limit.
    SCRIPT static constexpr float C_MAX_PRICE = 10000.0f;

    // Features that the SDK may have
    SCRIPT static constexpr std::string_view MODE_HAS_LOGOUT = "FEATURE_HAS_LOGOUT";
    // SDKManager::HasUserManager asks the SDK for this feature, with the same text written as a
    // literal.
    SCRIPT static constexpr std::string_view MODE_HAS_MANAGER = "FEATURE_HAS_MANAGER";
    SCRIPT static constexpr std::string_view MODE_HAS_PAUSE_VIEW = "FEATURE_HAS_PAUSE_VIEW";
    SCRIPT static constexpr std::string_view MODE_NEED_UNITED_LOGIN = "FEATURE_NEED_UNITED_LOGIN";
    SCRIPT static constexpr std::string_view MODE_EXIT_VIEW = "FEATURE_EXIT_VIEW";
    SCRIPT static constexpr std::string_view MODE_HAS_QUERYSKUDETAILS = "FEATURE_HAS_QUERYSKUDETAILS";

    // Names of SDK functions that are called by their "methodId"
    SCRIPT static constexpr std::string_view METHOD_ID = "methodId";
    // METHOD_ID is the name of the JSON member, and the texts from here to the end of the group
    // are values for it, as in {"methodId":"shouldAutoLogin"}.
    SCRIPT static constexpr std::string_view SHOULD_AUTO_LOGIN = "shouldAutoLogin";
    SCRIPT static constexpr std::string_view CUTOUT_METHOD_ID = "getCutoutInfo";
    SCRIPT static constexpr std::string_view ON_AD_LOADED_METHOD_ID = "onAdLoaded";
    // The text can't be derived from the name, because its words are in another order:
    // "onAdFailedToLoad". For ON_AD_OPEN_FAILED_METHOD_ID the order is the same in both.
    SCRIPT static constexpr std::string_view ON_AD_LOAD_FAILD_METHOD_ID = "onAdFailedToLoad";
    SCRIPT static constexpr std::string_view ON_AD_REWARDED_METHOD_ID = "onAdRewarded";
    SCRIPT static constexpr std::string_view ON_AD_OPENED_METHOD_ID = "onAdOpened";
    SCRIPT static constexpr std::string_view ON_VIDEO_STARTED_METHOD_ID = "onVideoStarted";
    SCRIPT static constexpr std::string_view ON_AD_CLOSED_METHOD_ID = "onAdClosed";
    SCRIPT static constexpr std::string_view ON_AD_LEFT_APPLICATION_METHOD_ID = "onAdLeftApplication";
    SCRIPT static constexpr std::string_view ON_AD_OPEN_FAILED_METHOD_ID = "onAdOpenFailed";
    SCRIPT static constexpr std::string_view GENTOKEN = "genToken";
    SCRIPT static constexpr std::string_view ONWEBCLOSE = "onWebClose";

    // Kinds of answers
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnFinishInit = "OnFinishInit";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnLoginDone = "OnLoginDone";
    // The text starts with a small "o", unlike "OnLoginDone". Comparisons of texts are
    // case-sensitive, so use the constant instead of typing the text.
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnLogoutDone = "onLogoutDone";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnLeaveSdk = "OnLeaveSdk";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnOrderCheck = "OnOrderCheck";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnContinue = "OnContinue";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnExitView = "OnExitView";
    // This is the kind of answer, not the name of a script function: SDKManager passes friend
    // lists to the script function "OnQueryFriendListCall".
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQueryFriendList = "OnQueryFriendList";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQueryFriendListInGame = "OnQueryFriendListInGame";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQueryAvailablesInvitees = "OnQueryAvailablesInvitees";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQueryMyAccount = "OnQueryMyAccount";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnApplyFriend = "OnApplyFriend";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnIsDarenUpdated = "OnIsDarenUpdated";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQueryRank = "OnQueryRank";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnShare = "OnShare";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnReceivedNotification = "OnReceivedNotification";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnExtendFuncCall = "OnExtendFuncCall";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnWebViewNativeCall = "OnWebViewNativeCall";
    // The text has no "On" at the start, although the constant's name does.
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnCheckPermission = "CheckPermission";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnProtocolFinish = "OnProtocolFinish";
    // The text is shorter than the name and lacks "Finished".
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnQuerySkuDetailsFinished = "OnQuerySkuDetails";
    SCRIPT static constexpr std::string_view CALLBACKTYPE_OnAdEvent = "OnAdEvent";

    // Kinds of SDK
    SCRIPT static constexpr std::string_view SDK_TESSALY = "tessaly";
    SCRIPT static constexpr std::string_view SDK_VESPRA = "vespra";

    // Screen orientations, kinds of login, engines, positions of the floating button, and states of orders
    SCRIPT static constexpr int E_SO_PORTRAIT = 1;
    // The orientations are 1, 2 and 4, without a 3. E_SO_AUTO is a value of its own and not the
    // sum of portrait and landscape, which would be 1 + 2 = 3.
    SCRIPT static constexpr int E_SO_LANDSCAPE = 2;
    SCRIPT static constexpr int E_SO_AUTO = 4;
    // Zero is a real kind of login here, so it can't also stand for "not set".
    SCRIPT static constexpr int LOGIN_TYPE_NORMAL = 0;
    SCRIPT static constexpr int LOGIN_TYPE_AUTO_LOGIN = 1;
    SCRIPT static constexpr int LOGIN_TYPE_CHANNEL_LOGIN = 2;
    SCRIPT static constexpr int LOGIN_TYPE_MIGRATE_CODE_LOGIN = 3;
    SCRIPT static constexpr int E_LS_NOT_LOGIN = 0;
    SCRIPT static constexpr int E_LS_LOGIN_OK = 1;
    SCRIPT static constexpr int ENGINE_OTHER = 0;
    SCRIPT static constexpr int ENGINE_VENTREL3D = 1;
    SCRIPT static constexpr int ENGINE_KESTRA = 2;
    // The positions start at 1: three on the left, three on the right, then two in the centre. For
    // 1 to 6, (position - 1) % 3 gives the row, so 5 gives 1, the middle row. This fails for 8,
    // which also gives 1 but is at the bottom.
    SCRIPT static constexpr int FLOAT_BTN_POS_LEFT_TOP = 1;
    SCRIPT static constexpr int FLOAT_BTN_POS_LEFT_CENTER = 2;
    SCRIPT static constexpr int FLOAT_BTN_POS_LEFT_BOTTOM = 3;
    SCRIPT static constexpr int FLOAT_BTN_POS_RIGHT_TOP = 4;
    SCRIPT static constexpr int FLOAT_BTN_POS_RIGHT_CENTER = 5;
    SCRIPT static constexpr int FLOAT_BTN_POS_RIGHT_BOTTOM = 6;
    SCRIPT static constexpr int FLOAT_BTN_POS_CENTER_TOP = 7;
    SCRIPT static constexpr int FLOAT_BTN_POS_CENTER_BOTTOM = 8;
    // Zero means not signed in. Guests have 2, so a test for "not AUTH_UNLOGIN" includes them.
    SCRIPT static constexpr int AUTH_UNLOGIN = 0;
    SCRIPT static constexpr int AUTH_NATIVE = 1;
    SCRIPT static constexpr int AUTH_GUEST = 2;
    SCRIPT static constexpr int AUTH_WEIBO = 3;
    // The states form two rounds of checks, 1 to 3 and 4 to 6, each in the order checking, OK,
    // error. A higher number is therefore not a better result: a test for "at least
    // S_SDK_CHECK_OK" (2) would also accept S_SDK_CHECK_ERR (3).
    SCRIPT static constexpr int S_PREPARING = 0;
    SCRIPT static constexpr int S_SDK_CHECKING = 1;
    SCRIPT static constexpr int S_SDK_CHECK_OK = 2;
    SCRIPT static constexpr int S_SDK_CHECK_ERR = 3;
    // The second round repeats the first with 3 added, so S_GS_CHECK_OK is 2 + 3 = 5. Keep this
    // spacing if code converts between the rounds.
    SCRIPT static constexpr int S_GS_CHECKING = 4;
    SCRIPT static constexpr int S_GS_CHECK_OK = 5;
    SCRIPT static constexpr int S_GS_CHECK_ERR = 6;
};

}  // namespace brawl::Tovakit::Ventrel3d
