#pragma once
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "game/Engine.h"

namespace brawl::Tovakit::Ventrel3d {

class AccountInfo;

/// Receives the answers of the SDK, and passes them to the scripts and the SDK manager. Each answer is a JSON text. The
/// SDK finds this component by the name of its scene object. If an answer is invalid, the next ones are still handled.
class SdkV3dCallbackMessage : public Component {
public:
    /// Handles an answer, for example {"callbackType": "OnLoginDone", "code": 0, "data": …}.
    void OnSdkMsgCallback(const std::string& answerJson);

    // Notifications of the SDK, most of them without a text
    void QO_NOTIFICATION_REGISTER(const std::string& text);
    void QO_NOTIFICATION_LOGIN(const std::string& text);
    void QO_NOTIFICATION_LOGOUT(const std::string& text);
    void QO_NOTIFICATION_CLOSE_MANAGERVIEW(const std::string& text);
    void QO_NOTIFICATION_CLOSE_FFVIEW(const std::string& text);
    void QO_NOTIFICATION_CLOSE_PAUSEVIEW(const std::string& text);
    void QO_NOTIFICATION_FINISH_INIT(const std::string& text);
    void QO_NOTIFICATION_FINSIH_SHARE(const std::string& text);
    void QO_NOTIFICATION_OPENWEBVIEWFINISHED(const std::string& text);

    void log(const std::string& message);

private:
    void LogAnswer(const std::string& type, int code, const std::string& description, const std::string& text);
    void LogBooleanAnswer(const std::string& type, int code, const nlohmann::json& data);

    // Handlers for the different kinds of answers
    void OnInitFinished(int code, const nlohmann::json& data);
    void OnLoginFinished(int code, const nlohmann::json& data);
    void OnLogoutFinished(int code, const nlohmann::json& data);
    void QuitGame(int code, const nlohmann::json& data);
    void OnFriendsReceived(int code, const nlohmann::json& data);
    void OnFriendsInGameReceived(int code, const nlohmann::json& data);
    void OnInviteesReceived(int code, const nlohmann::json& data);
    std::vector<std::shared_ptr<AccountInfo>> ReadAccounts(const std::string& type, int code,
                                                           const nlohmann::json& data);
    void OnOwnAccountReceived(int code, const nlohmann::json& data);
    void OnShareFinished(int code, const nlohmann::json& data);
    void OnWebPageAction(const nlohmann::json& data);
    void OnUserAgreementFinished(int code, const nlohmann::json& data);
    void OnProductsReceived(const nlohmann::json& data);
    void OnOrderStatusReceived(int code, const nlohmann::json& data);
    void OnSdkFunctionAnswered(int code, const std::string& answerJson);
};

}  // namespace brawl::Tovakit::Ventrel3d
