#pragma once
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <set>
#include <string>

#include "game/sdk/JavaClass.h"

namespace brawl {

/// The publisher's SDK on a machine that has none. It remembers what it is told, and asks the account service for the
/// rest. What isn't there it says: nothing succeeds for show.
///
/// The SDK's classes are declared here by the names and arguments that the game calls them with.
class LocalSdk {
public:
    static LocalSdk& Get();
    static void Declare();

private:
    LocalSdk();
    void DeclareSdk();
    void DeclarePlugin();
    void DeclareDevice();

    /// Sends an answer to the game, which reads it in a later frame.
    void Answer(const std::string& type, int code, const nlohmann::json& data) const;
    void AnswerFunction(const nlohmann::json& function) const;
    /// For what this SDK doesn't have.
    static void Lack(const std::string& what);

    void Start();
    void AskForOffer();
    void Login();
    void Logout();
    void Extend(const std::string& json);
    void Order(const std::string& product, const std::string& desc, const std::string& currency, int count);
    void AnswerOrder(int status, const nlohmann::json& order, const std::string& product) const;
    void Consume(const std::string& order);
    void AskForProducts(const std::string& ids);
    void AskForAccounts(const std::string& type, bool onlyInGame);
    void Share(const std::string& json);

    std::string module;  // the scene object that takes the answers
    std::map<std::string, std::string> texts;
    std::map<std::string, int> numbers;
    std::string accountName;  // the name of the account at the last login
    std::set<std::string> features;
    std::set<std::string> products;
    bool staysIn = false;  // the account service lets this installation in without a question
};

}  // namespace brawl
