#include "servers/sdk/SdkService.h"
#include "tests/Folder.h"
#include "tests/fuzz/HostileInput.h"
#include "tests/fuzz/WebInput.h"

namespace brawl {

/// One request. Who calls himself "me" has signed in and ordered a hat.
void TryAccounts(std::string_view bytes) {
    static const Folder folder("fuzz_accounts");
    static const bool ready = (std::filesystem::copy("servers/sdk/sdk.json", folder), true);
    static SdkService service(folder, 0);
    static const std::string token = service.accounts.issuer.IssueToken({"g1", "Ada", int64_t{1} << 40});
    for (const char* table : {"accounts", "orders"}) service.accounts.Run(std::string("DELETE FROM ") + table);
    service.accounts.Run("INSERT INTO accounts (aid, name, device) VALUES ('g1', 'Ada', 'x'), ('g2', 'Bo', 'y')");
    service.accounts.Run("INSERT INTO orders VALUES ('o1', 'g1', 0, ?)",
                         {R"({"orderId": "o1", "pid": "hat", "aid": "g1", "since": 0, "orderStatus": 1})"});
    service.accounts.SetSignedIn("g1", true);
    service.newAccountLimits.clear();
    service.orderLimits.clear();
    if (bytes.starts_with("GET /orders/o1")) return;  // takes its time
    WebAsker::Ask(*service.localListener.server, bytes, [](httplib::Request& request) {
        const auto name = request.headers.find("Authorization");
        if (name != request.headers.end() && name->second == "me") name->second = token;
    });
    for (const char* book : {"events.jsonl", "reports.jsonl"}) std::filesystem::remove(folder / book);
    // Whatever was kept can be read again.
    service.ListAccounts("g1").body.dump();
    service.UpdateAccount("g1", "profile", nlohmann::json::object());
}

}  // namespace brawl
