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

/// What a lobby tells a game that has signed in: the command, the length of what comes with it, and that.
void TryLobbyAnswers(std::string_view bytes) {
    static const bool quiet = (google::protobuf::SetLogHandler(nullptr), true);
    const auto lobby = UmboManager::get_Instance();
    if (!lobby->get_IsInitialized()) {
        lobby->Initialize("brawlweave");
        UmboPelLobby::Start("127.0.0.1:1", "g1", "token", "", 0, false);  // hears from now on
        UmboPelLobby::s_client->UnInit();
        UmboPelLobby::s_client.reset();  // says nothing
    }
    UmboPelLobby::heardMessages.clear();
    common::ClientInfo me;
    me.set_aid("g1");
    UmboPelLobbyCallback::OnPelLobbyLogin(&me);
    UmboPelLobbyCallback::OnPelLobbyGetAllFollows("job");
    Tovakit::GRpcClient client;
    for (size_t i = 0; i + 3 <= bytes.size();) {
        auto at = [&](size_t place) { return static_cast<uint8_t>(bytes[i + place]); };
        const std::string_view payload = bytes.substr(i + 3, at(1) * 256 + at(2));
        Tovakit::PelLobbyGRpcResponse response;
        response.resp.mutable_body()->set_cmd(at(0));
        response.resp.mutable_body()->set_payload(std::string(payload));
        try {
            const bool endsSession = at(0) == Tovakit::pellobby_logout + 1;  // for all inputs that follow
            if (!endsSession) client.DoStreamResponse(response);
        } catch (const std::exception&) {  // as in GRpcClient::Update
        }
        i += 3 + payload.size();
    }
    lobby->OnPelLobbyRelogin(true);
}

}  // namespace brawl
