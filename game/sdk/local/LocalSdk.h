#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>

#include "game/sdk/JavaClass.h"

namespace brawl {

/// Replaces the publisher's SDK on a PC. It stores properties, and asks the account service for everything else, such
/// as accounts and orders. Functions that don't exist on a PC write a line into the log; none of them pretends to
/// succeed.
///
/// The game calls the SDK through JavaClass. So this class declares C++ functions under the names of the SDK's Java
/// classes and methods.
class LocalSdk {
public:
    static LocalSdk& Get();
    static void DeclareAllClasses();

private:
    LocalSdk();
    void DeclareSdkClasses();
    void DeclarePluginClasses();
    void DeclareDeviceClasses();

    /// Sends an answer to the game, which receives it in a later frame.
    void SendAnswer(const std::string& answerType, int code, const nlohmann::json& data) const;
    void SendFunctionAnswer(const nlohmann::json& answer) const;
    /// Logs that an SDK function doesn't exist on a PC.
    static void LogMissingFunction(const std::string& functionName);

    void ConnectToService();
    void RequestServiceSettings();
    void Login();
    void Logout();
    void CallSdkFunction(const std::string& functionJson);
    void OrderProduct(const std::string& productId, const std::string& description, const std::string& currency,
                      int count);
    void SendOrderResult(int status, const nlohmann::json& orderInfo, const std::string& productId) const;
    void MarkOrderAsDelivered(const std::string& orderId);
    void RequestProducts(const std::string& productIdsJson);
    void RequestAccounts(const std::string& answerType, bool onlyInGame);
    void CopyToClipboard(const std::string& shareJson);

    std::string answerReceiver;  // name of the scene object that receives the answers
    std::map<std::string, std::string> textProperties;
    std::map<std::string, int> numberProperties;
    std::string accountName;  // the name of the account at the last login
    std::set<std::string> features;
    std::set<std::string> products;
    bool signsInAutomatically = false;  // the account service signs this installation in automatically
};

}  // namespace brawl
