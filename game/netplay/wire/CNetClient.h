#pragma once
#include <chrono>
#include <functional>
#include <optional>
#include <string>

#include "game/netplay/wire/Bytes.h"

namespace brawl::Network {

/// Reads one frame. The reader starts after the frame's first two bytes, and must stop at the end of the frame. Returns
/// a negative number if the frame isn't complete yet.
using NetMessageFunc = std::function<int(Reader& reader)>;

/// A TCP connection that transmits frames. A frame consists of a byte for its type, the same byte inverted, and data
/// that the handler for this type reads. `Update` must be called once per frame of the game. The connection calls
/// functions in the scripts' table "Cly2SvoConnection" when it opens, fails or closes. These functions may open another
/// connection.
class CNetClient {
public:
    static constexpr int kIncomplete = -10;

    explicit CNetClient(int buffer_size);
    ~CNetClient();
    CNetClient(const CNetClient&) = delete;
    CNetClient& operator=(const CNetClient&) = delete;

    /// Connects and waits for the answer, for at most five seconds.
    bool Connect(const std::string& ip, int port);
    /// Starts to connect without waiting. A later `Update` notifies the scripts of the result. If the connection fails
    /// immediately, for example because the address is invalid, this function notifies them.
    void StartConnecting(const std::string& ip, int port);
    /// Cancels a connection attempt without notifying the scripts.
    void CancelConnecting();
    void SetMsgHandlerSize(int size);
    void SetMsgHandler(int msg_id, NetMessageFunc handler);
    void Update();
    /// Sends a message. Returns its size in bytes with the header, or 0 if the connection is closed. Bytes that can't
    /// be sent immediately are sent by the next calls of `Update`.
    int Write(uint8_t msg_id, const Bytes& data);
    void Shutdown();
    bool IsConnected();
    int GetRecvedSize();

private:
    int OpenSocket(const std::string& ip, int port);
    bool FinishConnecting(int socketError);
    bool Receive();
    void DoDispatch();
    void SendPendingData();
    void DisconnectWithErrorNumber(const char* format, int error);
    void DisconnectWithError(const std::string& message);

    int socket_ = -1;
    std::string server_address_;
    // Time at which the current connection attempt fails; empty if there is none.
    std::optional<std::chrono::steady_clock::time_point> connect_deadline_;
    bool connected_ = false;
    int connection_number_ = 0;  // number of the current connection, to detect that a handler has replaced it
    int buffer_size_;
    int recv_size_ = 0;
    Bytes recv_buffer_;
    Bytes pending_data_;  // data that is still to be sent
    std::vector<NetMessageFunc> msg_list;
};

}  // namespace brawl::Network
