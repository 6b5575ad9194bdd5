#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "game/Engine.h"

namespace brawl::Tovakit::Ventrel3d {

class AccountInfo;

/// Takes the SDK's answers, one JSON text each, and hands them to the scripts and the SDK manager. Its object's name is
/// what the SDK knows. An answer that can't be read ends there; the next one is handled as usual.
class SdkV3dCallbackMessage : public Component {
public:
    /// {"callbackType": "OnLoginDone", "code": 0, "data": …}
    void OnSdkMsgCallback(const std::string& jsonstr);

    // Notices of the SDK; the text is for those who have one
    void QO_NOTIFICATION_REGISTER(const std::string& text);
    void QO_NOTIFICATION_LOGIN(const std::string& text);
    void QO_NOTIFICATION_LOGOUT(const std::string& text);
    void QO_NOTIFICATION_CLOSE_MANAGERVIEW(const std::string& text);
    void QO_NOTIFICATION_CLOSE_FFVIEW(const std::string& text);
    void QO_NOTIFICATION_CLOSE_PAUSEVIEW(const std::string& text);
    void QO_NOTIFICATION_FINISH_INIT(const std::string& text);
    void QO_NOTIFICATION_FINSIH_SHARE(const std::string& text);
    void QO_NOTIFICATION_OPENWEBVIEWFINISHED(const std::string& text);

    void log(const std::string& msg);

private:
    void Say(const std::string& type, int code, const std::string& what, const std::string& text);
    void SayTruth(const std::string& type, int code, const nlohmann::json& data);

    // What each kind of answer does
    void TakeStart(int code, const nlohmann::json& data);
    void TakeLogin(int code, const nlohmann::json& data);
    void TakeLogout(int code, const nlohmann::json& data);
    void Leave(int code, const nlohmann::json& data);
    void TakeFriends(int code, const nlohmann::json& data);
    void TakeFriendsInGame(int code, const nlohmann::json& data);
    void TakeInvitees(int code, const nlohmann::json& data);
    std::vector<std::shared_ptr<AccountInfo>> ReadAccounts(const std::string& type, int code,
                                                           const nlohmann::json& data);
    void TakeOwnAccount(int code, const nlohmann::json& data);
    void TakeShare(int code, const nlohmann::json& data);
    void TakeWebAction(const nlohmann::json& data);
    void TakeProtocol(int code, const nlohmann::json& data);
    void TakeProducts(const nlohmann::json& data);
    void CheckOrder(int code, const nlohmann::json& data);
    void ExtendFunction(int code, const std::string& text);
};

}  // namespace brawl::Tovakit::Ventrel3d
