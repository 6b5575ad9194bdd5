#include "servers/sdk/SdkService.h"
#include "tests/TemporaryFolder.h"
#include "tests/fuzz/FakeHttpConnection.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {

/// Sends one HTTP request to the account service. The account "g1" is signed in and has ordered a hat. To use this
/// account, a request contains "me" instead of the token, because the fuzzer can't guess a valid token.
void TestAccountService(std::string_view httpRequest) {
    static const TemporaryFolder folder("fuzz_accounts");
    static const bool hasSettings = (std::filesystem::copy("servers/sdk/sdk.json", folder), true);
    static SdkService service(folder, 0);
    static const std::string token = service.accounts.issuer.IssueToken({"g1", "Ada", int64_t{1} << 40});
    for (const char* table : {"accounts", "orders"}) service.accounts.Run(std::string("DELETE FROM ") + table);
    service.accounts.Run("INSERT INTO accounts (aid, name, device) VALUES ('g1', 'Ada', 'x'), ('g2', 'Bo', 'y')");
    service.accounts.Run("INSERT INTO orders VALUES ('o1', 'g1', 0, ?)",
                         {R"({"orderId": "o1", "pid": "hat", "aid": "g1", "since": 0, "orderStatus": 1})"});
    service.accounts.SetSignedIn("g1", true);
    service.newAccountLimits.clear();
    service.orderLimits.clear();
    if (httpRequest.starts_with("GET /orders/o1")) return;  // checking the payment would take a second
    HttpServerAccess::AnswerRequest(*service.localListener.server, httpRequest, [](httplib::Request& request) {
        const auto header = request.headers.find("Authorization");
        if (header != request.headers.end() && header->second == "me") header->second = token;
    });
    for (const char* file : {"events.jsonl", "reports.jsonl"}) std::filesystem::remove(folder / file);
    // Check that the service can still read the data that the request has saved. Both calls throw if it can't.
    service.ListRecentAccounts("g1").body.dump();
    service.UpdateAccount("g1", "profile", nlohmann::json::object());
}

}  // namespace brawl
