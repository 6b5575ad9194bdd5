#pragma once

#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// Keys of the privacy settings in a user's profile. If a value is true, the user refuses these messages.
class SettingKey {
public:
    static const std::string ReceiveOnlineNotify;     ///< notices that a followed user is online
    static const std::string ReceiveOtherInvite;      ///< invitations to join a team
    static const std::string ReceiveStrangerMessage;  ///< chat messages of users who aren't followed
    static const std::string ReceiveChatMessage;
};

/// Settings of the whole social interface.
class SCRIPT GlobalSetting {
public:
    SCRIPT static bool EnableUmbo;  ///< whether menus contain the button that opens it
};

}  // namespace brawl
