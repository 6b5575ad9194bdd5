#include "engine/store/Json.h"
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
    static const nlohmann::json before = engine::ReadJson(R"({
        "accounts": {"g1": {"name": "Ada", "device": "x", "staysIn": true}, "g2": {"name": "Bo", "device": "y"}},
        "orders": {"o1": {"orderId": "o1", "pid": "hat", "aid": "g1", "since": 0, "orderStatus": 1}}})");
    static const std::string token = service.issuer.Issue({"g1", "Ada", int64_t{1} << 40});
    service.state = before;
    service.newcomers.clear();
    service.buyers.clear();
    service.TellWhoIsSignedIn();
    if (bytes.starts_with("GET /orders/o1")) return;  // takes its time
    WebAsker::Ask(*service.home.server, bytes, [](httplib::Request& request) {
        const auto name = request.headers.find("Authorization");
        if (name != request.headers.end() && name->second == "me") name->second = token;
    });
    for (const char* book : {"events.jsonl", "reports.jsonl"}) std::filesystem::remove(folder / book);
    // Whatever was kept is written and read again at the next start.
    Promise(engine::ReadJson(service.state.dump()) == service.state, "the accounts change when saved", 0);
    service.Accounts("g1").body.dump();
}

}  // namespace brawl
