/*
 * Joins the TCP client and the Lua call dispatcher in one shared object. An encoded call reaches
 * SendRpcData, which puts its length before it and writes it with the matching frame type. In the
 * other direction, the client's Update calls the handler for a frame's type, which reads the
 * length and passes the body to the dispatcher. Init must run before frames arrive, because
 * without handlers the first frame closes the connection.
 */
#include "game/netplay/wire/CCly2SvoConnMgr.h"

#include "game/framework/lua/LuaBehaviour.h"
#include "game/netplay/Traffic.h"

namespace brawl::Network {

// The receive buffer holds 262,144 bytes and a frame must fit in it, so a body with a four-byte
// length can have at most 262,138 bytes.
CCly2SvoConnMgr::CCly2SvoConnMgr()
    : client_conn_(0x40000), luarpc_handler_([](uint64_t conn_id, const Bytes& data) { SendRpcData(conn_id, data); }) {}

CCly2SvoConnMgr& CCly2SvoConnMgr::GetInstance() {
    static CCly2SvoConnMgr connMgrInstance_;
    return connMgrInstance_;
}

Lua::CLuaRpcDispatcher& CCly2SvoConnMgr::GetLuaRpcDispatcher() { return luarpc_dispatcher_; }
const Lua::LuaRpcHandler& CCly2SvoConnMgr::GetLuaRpcHandler() { return luarpc_handler_; }
CNetClient& CCly2SvoConnMgr::GetClientConn() { return client_conn_; }

void CCly2SvoConnMgr::Init() {
    luarpc_dispatcher_.SetLuaState(LuaBehaviour::GetLuaEnv());
    luarpc_dispatcher_.SetLuaRpcHandler(luarpc_handler_);
    // The table needs its size first, because SetMsgHandler ignores numbers outside it.
    client_conn_.SetMsgHandlerSize(4);
    client_conn_.SetMsgHandler(0, [](Reader& reader) { return OnSmallMessage(reader); });
    client_conn_.SetMsgHandler(1, [](Reader& reader) { return OnMiddleMessage(reader); });
    client_conn_.SetMsgHandler(2, [](Reader& reader) { return OnBiglMessage(reader); });
    client_conn_.SetMsgHandler(3, [](Reader& reader) { return OnSvo2ClyPing(reader); });
}

void CCly2SvoConnMgr::Update() { client_conn_.Update(); }

bool CCly2SvoConnMgr::ConnectSvo(const std::string& ip, int port, uint64_t session_id) {
    return client_conn_.Connect(ip, port);
}
void CCly2SvoConnMgr::ShutDownSvo() {
    client_conn_.CancelConnecting();
    // Shutdown also notifies the scripts, so it must not run for an attempt that never opened.
    if (client_conn_.IsConnected()) client_conn_.Shutdown();
}

void CCly2SvoConnMgr::SendRpcData(uint64_t conn_id, const Bytes& data) {
    Bytes frame;
    frame.reserve(data.size() + 4);
    // A body of 300 bytes gets type 1 and a two-byte length. With the two type bytes, 304 bytes
    // are sent.
    AppendLength(frame, data.size());
    frame.insert(frame.end(), data.begin(), data.end());
    GetInstance().client_conn_.Write(GetFrameType(data.size()), frame);
    // All messages are counted as the same type.
    P2PStatistics::BytesWasSent(frame.size(), P2PPackageHandler::MsgType::PlayerUpdate);
}

/// Reads the length of a body and passes the body to the scripts. If the scripts can't read the body, skips it, so that
/// the next frames can still be read.
template <class Length>
static int ReadBody(Reader& reader) {
    if (!reader.Has(sizeof(Length))) return CNetClient::kIncomplete;
    auto bodyLength = reader.Read<Length>();
    int bodyStart = reader.position;
    int result =
        CCly2SvoConnMgr::GetInstance().GetLuaRpcDispatcher().DispatcherMessage(0, reader, bodyLength, sizeof(Length));
    // The client keeps the whole frame and offers it again later. Other errors continue below,
    // where the body is skipped.
    if (result == CNetClient::kIncomplete) return result;
    reader.position = bodyStart + static_cast<int>(bodyLength);
    return 0;
}

int CCly2SvoConnMgr::OnSmallMessage(Reader& reader) { return ReadBody<uint8_t>(reader); }
int CCly2SvoConnMgr::OnMiddleMessage(Reader& reader) { return ReadBody<uint16_t>(reader); }
int CCly2SvoConnMgr::OnBiglMessage(Reader& reader) { return ReadBody<uint32_t>(reader); }

int CCly2SvoConnMgr::OnSvo2ClyPing(Reader& reader) {
    if (!reader.Has(sizeof(uint32_t))) return CNetClient::kIncomplete;
    reader.Read<uint32_t>();
    return 0;
}

}  // namespace brawl::Network
