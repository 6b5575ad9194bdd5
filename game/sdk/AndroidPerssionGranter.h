#pragma once
#include <string>

#include "game/Engine.h"
#include "game/sdk/JavaClass.h"

namespace brawl {

/// Asks the player for a permission on Android, one at a time.
class AndroidPerssionGranter : public Component {
public:
    enum class AndroidPermission {
        READ_CALENDAR,
        WRITE_CALENDAR,
        CAMERA,
        READ_CONTACTS,
        WRITE_CONTACTS,
        GET_ACCOUNTS,
        ACCESS_FINE_LOCATION,
        ACCESS_COARSE_LOCATION,
        RECORD_AUDIO,
        READ_PHONE_STATE,
        READ_PHONE_NUMBERS,
        CALL_PHONE,
        ANSWER_PHONE_CALLS,
        READ_CALL_LOG,
        WRITE_CALL_LOG,
        ADD_VOICEMAIL,
        USE_SIP,
        PROCESS_OUTGOING_CALLS,
        BODY_SENSORS,
        SEND_SMS,
        RECEIVE_SMS,
        READ_SMS,
        RECEIVE_WAP_PUSH,
        RECEIVE_MMS,
        WRITE_EXTERNAL_STORAGE,
        READ_EXTERNAL_STORAGE,
        INTERNET,
        ACCESS_WIFI_STATE,
        ACCESS_NETWORK_STATE,
    };

    /// Asks for a permission. PermissionRequestCallback is then called with whether it was granted.
    static void GrantPermission(AndroidPermission permission);
    static Callback<bool> PermissionRequestCallback;

    void Created() override;
    void PermissionRequestCallbackInternal(const std::string& message);

private:
    static void Initialize();

    static Ref<AndroidPerssionGranter> instance_;
    static JavaValue activity_;
    static bool enable_logging_;
    static bool initialized_;
};

}  // namespace brawl
