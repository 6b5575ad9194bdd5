#include <google/protobuf/stubs/logging.h>

#include "common/common.pb.h"
#include "example/example.pb.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobby.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/transport/GRpcClient.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "tests/fuzz/HostileInput.h"

namespace brawl {

/// Passes messages to the game's lobby client, as if they came from the lobby. Each message consists of 1 byte for the
/// command, 2 bytes for the length of the payload, and the payload.
void TestLobbyClient(std::string_view serverMessages) {
    static const bool isLogDisabled = (google::protobuf::SetLogHandler(nullptr), true);
    const auto lobby = UmboManager::get_Instance();
    if (!lobby->get_IsInitialized()) {
        lobby->Initialize("brawlweave");
        UmboPelLobby::Start("127.0.0.1:1", "g1", "token", "", 0, false);  // registers the handlers of the messages
        UmboPelLobby::s_client->UnInit();
        UmboPelLobby::s_client.reset();  // without a connection, no requests are sent
    }
    UmboPelLobby::receivedMessageIds.clear();
    common::ClientInfo ownProfile;
    ownProfile.set_aid("g1");
    UmboPelLobbyCallback::OnPelLobbyLogin(&ownProfile);
    UmboPelLobbyCallback::OnPelLobbyGetAllFollows("job");
    Tovakit::GRpcClient client;
    for (size_t start = 0; start + 3 <= serverMessages.size();) {
        auto byte = [&](size_t offset) { return static_cast<uint8_t>(serverMessages[start + offset]); };
        const std::string_view payload = serverMessages.substr(start + 3, byte(1) * 256 + byte(2));
        Tovakit::PelLobbyGRpcResponse response;
        response.resp.mutable_body()->set_cmd(byte(0));
        response.resp.mutable_body()->set_payload(std::string(payload));
        try {
            // Skip the answer to a logout, because it would end the session for all following inputs.
            if (byte(0) != Tovakit::pellobby_logout + 1) client.DoStreamResponse(response);
        } catch (const std::exception&) {  // the game also catches exceptions of single messages
        }
        start += 3 + payload.size();
    }
    lobby->OnPelLobbyRelogin(true);
}

}  // namespace brawl
