/*
 * Defines the string keys of the privacy settings, and starts with the button of the social
 * interface switched on.
 */
#include "game/lobby/models/UmboSettings.h"

namespace brawl {

const std::string SettingKey::ReceiveOnlineNotify = "ReceiveOnlineNotify";
const std::string SettingKey::ReceiveOtherInvite = "ReceiveOtherInvite";
const std::string SettingKey::ReceiveStrangerMessage = "ReceiveStrangerMessage";
const std::string SettingKey::ReceiveChatMessage = "ReceiveChatMessage";

bool GlobalSetting::EnableUmbo = true;

}  // namespace brawl
