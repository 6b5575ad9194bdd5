// Measures the speed of the game's lobby client:
//
// - the time to send a chat message and read the reply, compared with code that only encodes and decodes both
// - the time to handle 1,000 replies that arrive in one frame
// - the time to add a message to a long chat, compared with a short one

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

constexpr int kRequestCount = 2000;  // number of requests in each measurement
constexpr double kFrameMilliseconds = 20;

template <class Action>
double MeasureMilliseconds(Action action) {
    const auto start = std::chrono::steady_clock::now();
    action();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

double GetMedian(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

const std::string kChannelId = "c1234", kMessageText = "Meet me on the roof of the castle, and bring a ladder.";

std::string EncodeReplyPayload() {
    chat::C_SEND_CHANNEL_MESSAGE reply;
    reply.mutable_message()->set_messageid("123456");
    reply.mutable_message()->set_message(kMessageText);
    reply.mutable_message()->set_poster("account-1");
    reply.mutable_message()->set_ts(1'800'000'000'000);
    reply.mutable_message()->set_channelid(kChannelId);
    return reply.SerializeAsString();
}

PelLobbyGRpcResponse CreateReply(const std::string& rpcId) {
    PelLobbyGRpcResponse response;
    response.resp.mutable_header()->set_rpcid(rpcId);
    response.resp.mutable_body()->set_cmd(pellobby_chat_send_message + 1);
    response.resp.mutable_body()->set_payload(EncodeReplyPayload());
    return response;
}

size_t processedBytes = 0;  // prevents the compiler from removing code whose result isn't used

/// Encodes a request and decodes the reply, as the client's network thread does.
PelLobbyGRpcResponse EncodeRequestAndDecodeReply(const example::LobbyRequest& request,
                                                 const std::string& encodedReply) {
    processedBytes += request.SerializeAsString().size();
    PelLobbyGRpcResponse response;
    response.resp.ParseFromString(encodedReply);
    return response;
}

example::LobbyRequest CreateRequest(const example::LobbyRequestHeader& header) {
    chat::S_SEND_CHANNEL_MESSAGE message;
    message.set_aid("account-1");
    message.set_channelid(kChannelId);
    message.set_message(kMessageText);
    example::LobbyRequest request;
    *request.mutable_header() = header;
    request.mutable_header()->set_rpcid("1234");
    request.mutable_body()->set_cmd(pellobby_chat_send_message);
    request.mutable_body()->set_payload(message.SerializeAsString());
    return request;
}

void SendMessageWithoutClient(const example::LobbyRequestHeader& header, const std::string& encodedReply) {
    const PelLobbyGRpcResponse response = EncodeRequestAndDecodeReply(CreateRequest(header), encodedReply);
    chat::C_SEND_CHANNEL_MESSAGE reply;
    reply.ParseFromString(response.resp.body().payload());
    processedBytes += reply.message().message().size();
}

/// Sends a chat message with the game's lobby client, and passes the reply to the client. The client isn't connected,
/// so it creates the request, but doesn't encode it. The benchmark must also measure the encoding, so this function
/// encodes `sameRequest`, a copy of the client's request.
void SendMessageWithClient(GRpcClient& client, const example::LobbyRequest& sameRequest,
                           const std::string& encodedReply) {
    client.CallRpcStreamMethod(
        pellobby_chat_send_message,
        {{"Aid", "account-1"}, {"ChannelId", kChannelId}, {"Message", kMessageText}, {"Ts", 0}, {"MessageType", 0}});
    client.DoStreamResponse(EncodeRequestAndDecodeReply(sameRequest, encodedReply));
}

void AddMessages(Conversation& chat, int messageCount) {
    chat::ChannelMessage message;
    message.set_poster("account-1");
    message.set_message(kMessageText);
    for (int i = 0; i < messageCount; ++i) {
        const auto number = static_cast<int64_t>(chat.GetMessageList().size());
        message.set_messageid(std::to_string(number));
        message.set_ts(number);
        chat.SetAddChannelMessage(message);
    }
}

}  // namespace

int main() {
    GRpcClient client;
    client.Init("127.0.0.1:1", "account-1", 0, "a-token-of-usual-length", "", false);
    client.UnInit();  // a disconnected client prepares each request as usual, but doesn't send it
    PelLobbyResponseCallback::AddPelLobbyResponseDelegate(
        pellobby_chat_send_message, {"bench", [](const google::protobuf::Message* message, int64_t) {
                                         const auto& reply = static_cast<const chat::C_SEND_CHANNEL_MESSAGE&>(*message);
                                         processedBytes += reply.message().message().size();
                                     }});
    example::LobbyRequestHeader header;
    header.set_aid("account-1");
    header.set_token("a-token-of-usual-length");
    const PelLobbyGRpcResponse reply = CreateReply("1234");
    const std::string encodedReply = reply.resp.SerializeAsString();
    const example::LobbyRequest request = CreateRequest(header);

    // Alternate between the measurements with and without the client, so that other programs on the computer slow down
    // both equally.
    std::vector<double> ratios;
    for (int i = 0; i < 101; ++i) {
        const double timeWithoutClient = MeasureMilliseconds([&] {
            for (int r = 0; r < kRequestCount; ++r) SendMessageWithoutClient(header, encodedReply);
        });
        const double timeWithClient = MeasureMilliseconds([&] {
            for (int r = 0; r < kRequestCount; ++r) SendMessageWithClient(client, request, encodedReply);
        });
        ratios.push_back(timeWithClient / timeWithoutClient);
        if (i == 0)
            std::printf("one message and its reply, without the client: %.2f us\n",
                        timeWithoutClient * 1000 / kRequestCount);
    }
    std::printf("time with the client / without it: %.2f (goal: at most 2)\n", GetMedian(ratios));

    std::vector<double> handlingTimes;
    PelLobbyGRpcStub stub("127.0.0.1:1", false);
    for (int i = 0; i < 21; ++i) {
        for (int r = 0; r < 1000; ++r) stub.AddResponse(reply.resp, PelLobbyCallbackStatus::OK);
        handlingTimes.push_back(MeasureMilliseconds([&] {
            for (const PelLobbyGRpcResponse& response : stub.GetResponses()) client.DoStreamResponse(response);
        }));
    }
    std::printf("time for 1,000 replies / length of a frame: %.3f (goal: less than 1)\n",
                GetMedian(handlingTimes) / kFrameMilliseconds);

    UmboManager::get_Instance()->Initialize("bench");
    Conversation chat("account-1");
    chat.userProfile = std::make_shared<UmboUserProfile>();
    std::vector<double> addingTimes;
    for (int i = 0; i < 40; ++i) addingTimes.push_back(MeasureMilliseconds([&] { AddMessages(chat, 1000); }));
    std::printf("time to add a message to a chat of 40,000 / 1,000 messages: %.1f (goal: at most 3)\n",
                addingTimes.back() / addingTimes.front());
    return processedBytes == 0;
}
