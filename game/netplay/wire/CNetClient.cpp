/*
 * Runs one non-blocking TCP connection from the game's update loop. Connect waits for the answer,
 * while StartConnecting sets a deadline that Update checks; both end in FinishConnecting. On an
 * open connection, Update receives bytes, passes complete frames to their handlers and sends what
 * Write couldn't send immediately. Handlers and script callbacks may close or replace the
 * connection at any of these steps, so the code after them compares connection_number_ with the
 * number it saw before.
 */
#include "game/netplay/wire/CNetClient.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

#include "game/framework/boot/Log.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/netplay/wire/ConnectionOptions.h"

namespace brawl::Network {

// Two of these are also reported without a failed socket call: kMessageTooLong if a frame doesn't
// fit in the receive buffer, and kWouldBlock if too much data is unsent.
static constexpr int kWouldBlock = 10035, kInterrupted = 10004, kTimedOut = 10060, kMessageTooLong = 10040;
static constexpr int kConnectTimeout = 5000;        // milliseconds until a connection attempt fails
static constexpr size_t kMaxUnsentBytes = 1 << 20;  // bytes; a connection that is this far behind won't recover

/// Converts a socket error to the number that scripts expect, which is the number on Windows.
static int ToScriptErrorNumber(int error) {
    switch (error) {
        case EAGAIN: return kWouldBlock;
        case EINTR: return kInterrupted;
        case EMSGSIZE: return kMessageTooLong;
        case EINVAL: return 10022;
        case ENETUNREACH: return 10051;
        case ECONNABORTED: return 10053;
        case ECONNRESET: return 10054;
        case EPIPE: return 10058;
        case ETIMEDOUT: return kTimedOut;
        case ECONNREFUSED: return 10061;
        case EHOSTUNREACH: return 10065;
        // For example, error 13 becomes 10013.
        default: return 10000 + error;
    }
}

/// Calls a function of the scripts' table "Cly2SvoConnection". Does nothing if the scripts haven't defined this table.
template <class Function>
static void CallScripts(const Function& callFunction) {
    if (!LuaBehaviour::GetLuaEnv()) return;
    if (auto scripts = Corvale::ICly2SvoConnMgr::Get()) callFunction(scripts);
}

/// Returns 0 if the socket is connected, EINPROGRESS if the server hasn't answered within this time, or another socket
/// error.
static int WaitForConnection(int socket, int milliseconds) {
    // A socket that is still connecting becomes writable when the attempt ends, whether it
    // succeeded or not. SO_ERROR then tells which. With 0 milliseconds this only checks and
    // doesn't wait.
    pollfd wait{socket, POLLOUT, 0};
    if (poll(&wait, 1, milliseconds) == 0) return EINPROGRESS;
    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
    return error;
}

CNetClient::CNetClient(int buffer_size) : buffer_size_(buffer_size), recv_buffer_(buffer_size) {}
CNetClient::~CNetClient() {
    // Unlike Shutdown, this doesn't notify the scripts.
    if (socket_ >= 0) close(socket_);
}

bool CNetClient::IsConnected() { return connected_; }
int CNetClient::GetRecvedSize() { return recv_size_; }
void CNetClient::SetMsgHandlerSize(int size) { msg_list.resize(size); }
void CNetClient::SetMsgHandler(int msg_id, NetMessageFunc handler) {
    if (msg_id >= 0 && msg_id < static_cast<int>(msg_list.size())) msg_list[msg_id] = std::move(handler);
}

// --- Connecting

bool CNetClient::Connect(const std::string& ip, int port) {
    int error = OpenSocket(ip, port);
    return FinishConnecting(error == EINPROGRESS ? WaitForConnection(socket_, kConnectTimeout) : error);
}

void CNetClient::StartConnecting(const std::string& ip, int port) {
    int error = OpenSocket(ip, port);
    // The attempt has already ended, so there is nothing for Update to wait for and no deadline is
    // set.
    if (error != EINPROGRESS) return void(FinishConnecting(error));
    connect_deadline_ = std::chrono::steady_clock::now() + std::chrono::milliseconds(kConnectTimeout);
}

// The socket itself stays open until OpenSocket, Shutdown or the destructor closes it.
void CNetClient::CancelConnecting() { connect_deadline_.reset(); }

/// Starts to connect. Returns 0 if the socket is connected, EINPROGRESS if the server hasn't answered yet, or another
/// socket error.
int CNetClient::OpenSocket(const std::string& ip, int port) {
    CancelConnecting();
    // An open connection is closed with a notification to the scripts. The socket of an unfinished
    // attempt is closed silently by the next line.
    if (connected_) Shutdown();
    if (socket_ >= 0) close(socket_);
    server_address_ = ip + ":" + std::to_string(port);
    Log::Info("[Network] Connecting: {0}", server_address_);

    socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port))};
    // Only numeric IPv4 addresses are accepted, not host names. The port is checked because the
    // cast above would wrap it: 65537 would become 1.
    bool isAddress = inet_pton(AF_INET, ip.c_str(), &address.sin_addr) == 1 && port > 0 && port < 65536;
    if (!isAddress) return EINVAL;
    return connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) == 0 ? 0 : errno;
}

/// Finishes a connection attempt and notifies the scripts. Returns whether the new connection is open. Returns false if
/// the attempt has failed, or if the scripts have already closed or replaced the connection.
bool CNetClient::FinishConnecting(int socketError) {
    // This must happen before the scripts are called. They may start another attempt in the
    // callback, and its deadline must be kept.
    CancelConnecting();
    // An attempt that is still in progress at this point has run out of time.
    if (socketError == EINPROGRESS) socketError = ETIMEDOUT;
    if (socketError != 0) {
        Log::Error("[Network] Connect Error: {0}", std::to_string(ToScriptErrorNumber(socketError)));
        CallScripts([&](auto& scripts) { scripts.OnConnectFailed(ToScriptErrorNumber(socketError)); });
        return false;
    }
    SetConnectionOptions(socket_);
    // Bytes left from the previous connection would shift the frames of the new one, in both
    // directions.
    recv_size_ = 0;
    pending_data_.clear();
    // The state is complete before OnConnected runs, so scripts can already send messages in it.
    connected_ = true;
    int thisConnection = ++connection_number_;
    Log::Info("[Network] Connected: {0}", server_address_);
    CallScripts([](auto& scripts) { scripts.OnConnected(); });
    return connected_ && connection_number_ == thisConnection;
}

// --- Sending and receiving

void CNetClient::Update() {
    if (connect_deadline_) {
        int error = WaitForConnection(socket_, 0);
        if (error != EINPROGRESS || std::chrono::steady_clock::now() > *connect_deadline_) FinishConnecting(error);
        // Until the attempt ends there is nothing to receive or send. After it ends, normal work
        // begins with the next Update.
        return;
    }
    if (!connected_) return;
    int thisConnection = connection_number_;
    bool isOpen = Receive();
    if (recv_size_ > 0) DoDispatch();
    // `isOpen` describes the connection from before the handlers ran, so it must not be used to
    // close a newer one.
    if (!connected_ || connection_number_ != thisConnection) return;
    if (!isOpen) return DisconnectWithError("[Network] Romote Connect Disconnect");
    SendPendingData();
}

/// Reads the received bytes. Returns false if the server has closed the connection.
bool CNetClient::Receive() {
    // Appends to the incomplete frame that DoDispatch left at the front. There must be free space,
    // because recv returns 0 for a size of 0, which would look like a closed connection.
    // DoDispatch ensures this by disconnecting if a full buffer contains no complete frame.
    ssize_t count = recv(socket_, recv_buffer_.data() + recv_size_, buffer_size_ - recv_size_, 0);
    if (count > 0) recv_size_ += static_cast<int>(count);
    if (count >= 0) return count > 0;
    if (errno != EAGAIN && errno != EINTR)
        DisconnectWithErrorNumber("[Network] Received Error: {0}", ToScriptErrorNumber(errno));
    // After an error the connection is already shut down. Returning true keeps Update from
    // reporting it a second time.
    return true;
}

void CNetClient::DoDispatch() {
    if (!connected_ || recv_size_ < 2) return;
    int thisConnection = connection_number_, consumed = 0;
    Reader reader{recv_buffer_.data(), recv_size_};
    while (recv_size_ - consumed > 1) {
        int id = reader.Read<uint8_t>(), check = reader.Read<uint8_t>();
        std::string size = std::to_string(msg_list.size());
        // Type 1 must be followed by 0xfe, since 0xfe ^ 0xff is 1. After a mismatch the start of
        // the next frame is unknown, so the connection can't continue.
        if (id != (check ^ 0xff))
            return DisconnectWithError(Format("[Network] MsgHandler msg_id Error! msg_id = {0} check_id = {1}",
                                              {std::to_string(id), std::to_string(check)}));
        if (id >= static_cast<int>(msg_list.size()))
            return DisconnectWithError(Format("[Network] Dispatch msg_id Error: {0}, {1}", {size, std::to_string(id)}));
        if (!msg_list[id]) return DisconnectWithError("[Network] Dispatch Cann't Find MsgHandler: %d, %d");
        int result = msg_list[id](reader);
        if (!connected_ || connection_number_ != thisConnection)
            return;  // the handler has closed or replaced the connection
        // The handler may have read the length already, but `consumed` still points to the start
        // of this frame. It is read again from its type byte when more data has arrived.
        if (result < 0) break;
        consumed = reader.position;
    }
    if (consumed > recv_size_)
        return DisconnectWithError(
            Format("processed_size > recv_size_ {0} , {1}", {std::to_string(consumed), std::to_string(recv_size_)}));
    if (consumed == 0 && recv_size_ == buffer_size_)  // the frame is larger than the buffer
        return DisconnectWithErrorNumber("[Network] Received Error: {0}", kMessageTooLong);
    // Moves the incomplete rest to the front. If 10 bytes were received and the first frame took
    // 7, 3 bytes remain. The areas can overlap, which memcpy doesn't allow.
    std::memmove(recv_buffer_.data(), recv_buffer_.data() + consumed, recv_size_ - consumed);
    recv_size_ -= consumed;
}

int CNetClient::Write(uint8_t msg_id, const Bytes& data) {
    if (!connected_) return 0;
    // New data goes behind older unsent bytes, so frames keep their order and are never mixed.
    pending_data_.push_back(msg_id);
    pending_data_.push_back(msg_id ^ 0xff);
    pending_data_.insert(pending_data_.end(), data.begin(), data.end());
    int thisConnection = connection_number_;
    SendPendingData();
    // Sending can fail and close the connection, and the scripts may open another one in the
    // callback. The message is lost then, although `connected_` is true. A positive result doesn't
    // mean that all bytes have left the queue.
    return connected_ && connection_number_ == thisConnection ? static_cast<int>(data.size()) + 2 : 0;
}

void CNetClient::SendPendingData() {
    if (pending_data_.empty()) return;
    // Without MSG_NOSIGNAL, writing to a connection closed by the server would raise SIGPIPE,
    // which ends the process by default.
    ssize_t count = send(socket_, pending_data_.data(), pending_data_.size(), MSG_NOSIGNAL);
    // The system may accept only some of the bytes. The rest stays at the front for the next call.
    if (count > 0) pending_data_.erase(pending_data_.begin(), pending_data_.begin() + count);
    if (count < 0 && errno != EAGAIN && errno != EINTR)
        return DisconnectWithErrorNumber("[Network] Send Error: {0}", ToScriptErrorNumber(errno));
    if (pending_data_.size() > kMaxUnsentBytes) DisconnectWithErrorNumber("[Network] Send Error: {0}", kWouldBlock);
}

void CNetClient::DisconnectWithErrorNumber(const char* format, int error) {
    DisconnectWithError(Format(format, {std::to_string(error)}));
}

void CNetClient::DisconnectWithError(const std::string& message) {
    Log::Error(message);
    Shutdown();
}

void CNetClient::Shutdown() {
    // Makes repeated calls harmless: the scripts are notified once for each closed socket.
    if (socket_ < 0) return;
    shutdown(socket_, SHUT_RDWR);
    close(socket_);
    // The state is reset before the scripts are called, because OnDisConnected may connect again
    // and these lines would then overwrite the new connection.
    socket_ = -1;
    connected_ = false;
    CallScripts([](auto& scripts) { scripts.OnDisConnected(); });
}

}  // namespace brawl::Network
