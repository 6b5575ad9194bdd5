#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "game/netplay/wire/Bytes.h"

namespace brawl::Network {

/// Handles one frame; the reader stands behind the frame's first two bytes. Leaves it at the frame's end and returns 0
/// or more, or something negative when the frame has not arrived as a whole.
using NetMessageFunc = std::function<int(Reader& reader)>;

/// One TCP connection that carries frames: a byte that names the frame's kind, the same byte turned over, and whatever
/// the handler of that kind reads. It is polled once a frame and tells the scripts' table "Cly2SvoConnection" of its
/// fate; they may connect anew from inside such a call.
class CNetClient {
public:
    static constexpr int kIncomplete = -10;

    explicit CNetClient(int buffer_size);
    ~CNetClient();
    CNetClient(const CNetClient&) = delete;
    CNetClient& operator=(const CNetClient&) = delete;

    /// Waits for the answer, five seconds at most.
    bool Connect(const std::string& ip, int port);
    /// The same without waiting: a later update tells the scripts what came of it.
    void ConnectMeanwhile(const std::string& ip, int port);
    /// Nobody wants to know any more.
    void StopKnocking();
    void SetMsgHandlerSize(int size);
    void SetMsgHandler(int msg_id, NetMessageFunc handler);
    void Update();
    /// Returns how many bytes were taken; 0 means that there is no connection any more. What the network doesn't take
    /// at once is sent by later updates.
    int Write(uint8_t msg_id, const Bytes& data);
    void Shutdown();
    bool IsConnected();
    int GetRecvedSize();

private:
    int Knock(const std::string& ip, int port);
    bool Enter(int error);
    bool Receive();
    void DoDispatch();
    void SendWaiting();
    void Fail(const char* format, int error);
    void Refuse(const std::string& line);

    int socket_ = -1;
    std::string other_side_;                                              // its address
    std::optional<std::chrono::steady_clock::time_point> patience_ends_;  // while it hasn't answered
    bool connected_ = false;
    int connection_ = 0;  // counts up with each, so that a handler may exchange it
    int buffer_size_;
    int recv_size_ = 0;
    Bytes recv_buffer_;
    Bytes waiting_;  // to be sent
    std::vector<NetMessageFunc> msg_list;
};

}  // namespace brawl::Network
