// What the lobby client costs above the generated messages it is built on: one chat line is asked and answered, through
// the client and with the bare classes making and reading the same bytes. Then a frame that finds 1,000 replies
// waiting, and a talk that grows long.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <vector>

#include "chat/chat.pb.h"
#include "example/example.pb.h"
#include "game/lobby/core/UmboManager.h"
#include "game/lobby/core/UmboPelLobbyCallback.h"
#include "game/lobby/models/Conversation.h"
#include "game/lobby/models/UmboUserProfile.h"
#include "game/lobby/transport/GRpcClient.h"
#include "game/lobby/transport/PelLobbyGRpcStub.h"
#include "game/lobby/transport/PelLobbyResponseCallback.h"

using namespace brawl;
using namespace brawl::Tovakit;

namespace {

constexpr int rounds = 2000;
constexpr double frame = 20;  // milliseconds

template <class Action>
double Milliseconds(Action action) {
    const auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double Median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

const std::string channel = "c1234", line = "Meet me on the roof of the castle, and bring a ladder.";

std::string ReplyPayload() {
    chat::C_SEND_CHANNEL_MESSAGE reply;
    reply.mutable_message()->set_messageid("123456");
    reply.mutable_message()->set_message(line);
    reply.mutable_message()->set_poster("account-1");
    reply.mutable_message()->set_ts(1'800'000'000'000);
    reply.mutable_message()->set_channelid(channel);
    return reply.SerializeAsString();
}

PelLobbyGRpcResponse Reply(const std::string& rpcId) {
    PelLobbyGRpcResponse response;
    response.resp.mutable_header()->set_rpcid(rpcId);
    response.resp.mutable_body()->set_cmd(pellobby_chat_send_message + 1);
    response.resp.mutable_body()->set_payload(ReplyPayload());
    return response;
}

size_t heard = 0;

/// What the network thread does with every request and reply, whoever made it.
PelLobbyGRpcResponse Exchange(const example::LobbyRequest& request, const std::string& answer) {
    heard += request.SerializeAsString().size();
    PelLobbyGRpcResponse response;
    response.resp.ParseFromString(answer);
    return response;
}

example::LobbyRequest BareRequest(const example::LobbyRequestHeader& header) {
    chat::S_SEND_CHANNEL_MESSAGE message;
    message.set_aid("account-1");
    message.set_channelid(channel);
    message.set_message(line);
    example::LobbyRequest request;
    *request.mutable_header() = header;
    request.mutable_header()->set_rpcid("1234");
    request.mutable_body()->set_cmd(pellobby_chat_send_message);
    request.mutable_body()->set_payload(message.SerializeAsString());
    return request;
}

void Bare(const example::LobbyRequestHeader& header, const std::string& answer) {
    const PelLobbyGRpcResponse response = Exchange(BareRequest(header), answer);
    chat::C_SEND_CHANNEL_MESSAGE reply;
    reply.ParseFromString(response.resp.body().payload());
    heard += reply.message().message().size();
}

/// The client hands its request to the network thread; an equal one stands in for it there.
void ThroughClient(GRpcClient& client, const example::LobbyRequest& equal, const std::string& answer) {
    client.CallRpcStreamMethod(
        pellobby_chat_send_message,
        {{"Aid", "account-1"}, {"ChannelId", channel}, {"Message", line}, {"Ts", 0}, {"MessageType", 0}});
    client.DoStreamResponse(Exchange(equal, answer));
}

void Hear(Conversation& talk, int lines) {
    chat::ChannelMessage message;
    message.set_poster("account-1");
    message.set_message(line);
    for (int i = 0; i < lines; ++i) {
        const auto number = static_cast<int64_t>(talk.GetMessageList().size());
        message.set_messageid(std::to_string(number));
        message.set_ts(number);
        talk.SetAddChannelMessage(message);
    }
}

}  // namespace

int main() {
    GRpcClient client;
    client.Init("127.0.0.1:1", "account-1", 0, "a-token-of-usual-length", "", false);
    client.UnInit();  // a closed client does all the work and then drops the request
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(
        pellobby_chat_send_message, {"bench", [](const google::protobuf::Message* message, int64_t) {
                                         const auto& reply = static_cast<const chat::C_SEND_CHANNEL_MESSAGE&>(*message);
                                         heard += reply.message().message().size();
                                     }});
    example::LobbyRequestHeader header;
    header.set_aid("account-1");
    header.set_token("a-token-of-usual-length");
    const PelLobbyGRpcResponse reply = Reply("1234");
    const std::string answer = reply.resp.SerializeAsString();
    const example::LobbyRequest equal = BareRequest(header);

    // Taken in turns, so that a busy machine slows both.
    std::vector<double> ratios;
    for (int i = 0; i < 101; ++i) {
        const double bare = Milliseconds([&] {
            for (int r = 0; r < rounds; ++r) Bare(header, answer);
        });
        const double whole = Milliseconds([&] {
            for (int r = 0; r < rounds; ++r) ThroughClient(client, equal, answer);
        });
        ratios.push_back(whole / bare);
        if (i == 0) std::printf("one request and its reply: %.2f us bare\n", bare * 1000 / rounds);
    }
    std::printf("through the client / bare messages: %.2f (aim: at most 2)\n", Median(ratios));

    std::vector<double> frames;
    PelLobbyGRpcStub stub("127.0.0.1:1", false);
    for (int i = 0; i < 21; ++i) {
        for (int r = 0; r < 1000; ++r) stub.AddResponse(reply.resp, PelLobbyCallbackStatus::OK);
        frames.push_back(Milliseconds([&] {
            for (const PelLobbyGRpcResponse& response : stub.GetResponses()) client.DoStreamResponse(response);
        }));
    }
    std::printf("1,000 waiting replies / one game frame: %.3f (aim: less than 1)\n", Median(frames) / frame);

    UmboManager::get_Instance()->Initialize("bench");
    Conversation talk("account-1");
    talk.userProfile = std::make_shared<UmboUserProfile>();
    std::vector<double> thousands;
    for (int i = 0; i < 40; ++i) thousands.push_back(Milliseconds([&] { Hear(talk, 1000); }));
    std::printf("a line in a talk of 40,000 / in one of 1,000: %.1f (aim: at most 3)\n",
                thousands.back() / thousands.front());
    return heard == 0;
}
