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
    static void Declare();

private:
    LocalSdk();
    void DeclareSdk();
    void DeclarePlugin();
    void DeclareDevice();

    /// Sends an answer to the game, which receives it in a later frame.
    void Answer(const std::string& answerType, int code, const nlohmann::json& data) const;
    void AnswerFunction(const nlohmann::json& function) const;
    /// Logs that an SDK function doesn't exist on a PC.
    static void Lack(const std::string& functionName);

    void Start();
    void AskForOffer();
    void Login();
    void Logout();
    void Extend(const std::string& functionJson);
    void Order(const std::string& productId, const std::string& description, const std::string& currency, int count);
    void AnswerOrder(int status, const nlohmann::json& orderInfo, const std::string& productId) const;
    void Consume(const std::string& orderId);
    void AskForProducts(const std::string& productIdsJson);
    void AskForAccounts(const std::string& answerType, bool onlyInGame);
    void Share(const std::string& shareJson);

    std::string module;  // name of the scene object that receives the answers
    std::map<std::string, std::string> texts;
    std::map<std::string, int> numbers;
    std::string accountName;  // the name of the account at the last login
    std::set<std::string> features;
    std::set<std::string> products;
    bool staysIn = false;  // the account service signs this installation in automatically
};

}  // namespace brawl
