#pragma once

#include <string>

#include "engine/types/Script.h"

namespace brawl {

/// What a user may refuse. A profile keeps for each whether the user does.
class SettingKey {
public:
    static const std::string ReceiveOnlineNotify;     ///< to be told when somebody one follows comes online
    static const std::string ReceiveOtherInvite;      ///< invitations into a team
    static const std::string ReceiveStrangerMessage;  ///< chat with people one doesn't follow
    static const std::string ReceiveChatMessage;
};

/// Switches of the whole social interface.
class SCRIPT GlobalSetting {
public:
    SCRIPT static bool EnableUmbo;  ///< whether screens show the way into it
};

}  // namespace brawl
