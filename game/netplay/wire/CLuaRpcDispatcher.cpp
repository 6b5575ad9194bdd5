/*
 * Translates between Lua calls and message bodies, guided by the type letters registered for each
 * function. When a script calls a function in the send table, SendLuaRpc finds the dispatcher, and
 * Send checks and encodes the arguments and passes the body to the handler. For a received body,
 * DispatcherMessage reads the function number, looks up the Lua function, pushes the decoded
 * arguments and runs it. A function's number is its position in the list, so the order of
 * registration is part of the protocol. The Lua state must be set before the tables are created,
 * and the send table before functions are added to it.
 */
#include "game/netplay/wire/CLuaRpcDispatcher.h"

#include <cmath>
#include <optional>

#include "engine/script/ObjectHandle.h"
#include "game/framework/boot/Log.h"
#include "game/netplay/wire/CNetClient.h"

namespace brawl::Lua {

using Network::Append;
using Network::Reader;

// The position in this list is the dispatcher's id. Entries aren't removed, so a dispatcher must
// live as long as scripts can call its functions.
static std::vector<CLuaRpcDispatcher*> dispatcher_list_;

CLuaRpcDispatcher::CLuaRpcDispatcher() : dispatcher_id_(static_cast<int>(dispatcher_list_.size())) {
    dispatcher_list_.push_back(this);
}

void CLuaRpcDispatcher::SetLuaState(Ref<engine::Lua> luastate) {
    // Setting the same state again keeps the registrations. For a new state, the cached Lua
    // functions are dropped first, because they belong to the old one.
    if (luastate_ != luastate) {
        send_rpcfunc_list_.clear();
        recv_rpcfunc_list_.clear();
    }
    luastate_ = luastate;
}
void CLuaRpcDispatcher::SetLuaRpcHandler(LuaRpcHandler handler) { luarpc_handler_ = std::move(handler); }

// Replaces a global of the same name. Functions registered earlier keep their numbers, and
// numbering continues after them.
void CLuaRpcDispatcher::SetSendRpcTable(const std::string& name) {
    luastate_->get_globals().Set(name, luastate_->NewTable());
    send_rpc_table_ = name;
}
void CLuaRpcDispatcher::SetRecvRpcTable(const std::string& name) {
    luastate_->get_globals().Set(name, luastate_->NewTable());
    recb_rpc_table_ = name;
}

void CLuaRpcDispatcher::AddSendRpcLuaFunc(const std::string& func_name, const std::string& param_info) {
    engine::LuaTable table = luastate_->GetGlobalTable(send_rpc_table_);
    lua_State* state = luastate_->get_globals().get_machine()->runningThread;
    // The size before the push_back below is the position that the new entry will get. Together
    // with the dispatcher's id it is bound to the closure, which is how a plain C function knows
    // what it was called for.
    lua_pushinteger(state, static_cast<lua_Integer>(send_rpcfunc_list_.size()));
    lua_pushinteger(state, dispatcher_id_);
    lua_pushcclosure(state, SendLuaRpc, 2);
    table.Set(func_name, engine::LuaValue::Pop(state));
    send_rpcfunc_list_.push_back({send_rpc_table_, func_name, param_info});
}
void CLuaRpcDispatcher::AddRecvRpcLuaFunc(const std::string& func_name, const std::string& param_info) {
    // The Lua function stays empty here, so scripts may define it after registering it, up to the
    // first message.
    recv_rpcfunc_list_.push_back({{}, func_name, param_info});
}
void CLuaRpcDispatcher::ClearRpcLuaFunc() {
    // Names and letters stay, so the numbers remain valid. The next message looks up each function
    // by its name again.
    for (CRpcFunction& rpc : recv_rpcfunc_list_) rpc.luafunc_ = {};
}

// --- Encoding and sending calls

int CLuaRpcDispatcher::SendLuaRpc(lua_State* state) {
    return engine::ConvertExceptionsToLuaErrors(state, [&] {
        // `at` throws for an unknown id, which is why this runs inside the wrapper. Send only logs
        // its errors, and the script gets no return value in either case.
        CLuaRpcDispatcher& dispatcher = *dispatcher_list_.at(lua_tointeger(state, lua_upvalueindex(2)));
        dispatcher.Send(state, lua_tointeger(state, lua_upvalueindex(1)));
        return 0;
    });
}

/// Returns the integer part, or 0 if the number is too large or not a number. Messages contain only its lowest bytes.
static int64_t ToInteger(double number) { return std::abs(number) < 0x1p63 ? static_cast<int64_t>(number) : 0; }

// Writes the character as UTF-8. A 16-bit code needs at most three bytes.
static void AppendCharacter(Bytes& to, uint16_t code) {
    if (code >= 0xd800 && code < 0xe000) code = 0xfffd;  // surrogates aren't valid characters
    auto add = [&](int byte) { to.push_back(static_cast<uint8_t>(byte)); };
    if (code < 0x80) return add(code);
    if (code < 0x800) {
        add(0xc0 | code >> 6);
    } else {
        // For example, 0x20ac becomes 0xe2 0x82 0xac: the upper 4 bits, the middle 6 bits and the
        // lower 6 bits.
        add(0xe0 | code >> 12);
        add(0x80 | (code >> 6 & 0x3f));
    }
    add(0x80 | (code & 0x3f));
}

// The caller must have checked the length, because the casts would cut it off: 256 bytes with the
// letter "s" would be announced as 0.
static void AppendString(Bytes& to, char letter, std::string_view text) {
    if (letter == 's')
        Append(to, static_cast<uint8_t>(text.size()));
    else
        Append(to, static_cast<uint16_t>(text.size()));
    to.insert(to.end(), text.begin(), text.end());
}

/// Appends an argument of a Lua function to a message. The letter gives its type. Returns an error message, or null on
/// success.
static const char* AppendArgument(Bytes& to, char letter, lua_State* state, int position) {
    double number = lua_tonumber(state, position);
    // Lua also accepts text that can be converted to a number, so "12" passes this check.
    if (std::string_view("CchHiId").find(letter) != std::string_view::npos && !lua_isnumber(state, position))
        return "Rpc function {0}.{1} index {2} param is not number.";
    switch (letter) {
        case 'b':
            if (!lua_isboolean(state, position)) return "Call Rpc {0}.{1} faild! index {2} param is not boolean.";
            Append(to, static_cast<uint8_t>(lua_toboolean(state, position)));
            break;
        case 'C': Append(to, static_cast<uint8_t>(ToInteger(number))); break;
        case 'c': AppendCharacter(to, static_cast<uint16_t>(ToInteger(number))); break;
        // Signed and unsigned numbers have the same bytes, and only the receiver's letter decides
        // how they are read. -1 is sent as 0xffff and arrives as -1 for "h", but as 65535 for "H".
        // Larger values wrap: 70000 arrives as 4464 for "H".
        case 'h':
        case 'H': Append(to, static_cast<uint16_t>(ToInteger(number))); break;
        case 'i':
        case 'I': Append(to, static_cast<uint32_t>(ToInteger(number))); break;
        case 'd': Append(to, number); break;
        case 's':
        case 'S': {
            // This is also true for numbers, which lua_tolstring then converts to text. The length
            // is counted in bytes, and the text may contain zero bytes.
            if (!lua_isstring(state, position)) return "rpc function {0}.{1} index {2} param is not string.";
            size_t length = 0;
            const char* text = lua_tolstring(state, position, &length);
            if (letter == 's' && length > 0xff) return "rpc function {0}.{1} index {2} string is longer than 255.";
            if (length > 0xffff) return "rpc function {0}.{1} index {2} string is longer than 65535.";
            AppendString(to, letter, {text, length});
            break;
        }
        default: return "call Rpc {0}.{1} faild! index {2} param regist type is invalid.";
    }
    return nullptr;
}

void CLuaRpcDispatcher::Send(lua_State* state, size_t index) {
    if (index >= send_rpcfunc_list_.size())
        return Log::Error("Call Rpc faild! Rpc ID error! {0} / {1}", std::to_string(index),
                          std::to_string(send_rpcfunc_list_.size()));
    const CRpcSendInfo& rpc = send_rpcfunc_list_[index];
    auto fail = [&](const char* format, int position) {
        Log::Error(format, rpc.rpctable_name_, rpc.func_name_, std::to_string(position));
    };
    if (!lua_isnumber(state, 1)) return fail("Call Rpc {0}.{1} faild! Connect ID is not number.", 1);
    int argumentCount = static_cast<int>(rpc.param_info_.size());
    // Too few arguments aren't counted here. They are found as nil in the loop below.
    if (lua_gettop(state) > argumentCount + 1)
        return fail("call Rpc {0}.{1} faild! index {2} is an argument too many.", argumentCount + 2);

    Bytes body;
    Append(body, static_cast<uint16_t>(index));
    // Position 1 on the Lua stack is the connection id, so the argument at position 2 belongs to
    // the first letter. If an argument fails, the whole body is discarded and nothing is sent.
    for (int position = 2; position <= argumentCount + 1; ++position) {
        if (lua_isnoneornil(state, position)) return fail("call Rpc {0}.{1} faild! index {2} param is nil.", position);
        if (const char* error = AppendArgument(body, rpc.param_info_[position - 2], state, position))
            return fail(error, position);
    }
    if (luarpc_handler_) luarpc_handler_(static_cast<uint64_t>(ToInteger(lua_tonumber(state, 1))), body);
}

// --- Decoding and receiving calls

static std::optional<int> ReadCharacter(Reader& from) {
    if (!from.Has(1)) return {};
    int firstByte = from.Read<uint8_t>();
    // The first byte tells how many bytes follow. For 0xe2 0x82 0xac, two follow: 0xe2 gives 2,
    // the next step gives 2 * 64 + 2 = 130, and the last gives 130 * 64 + 44 = 8364, which is
    // 0x20ac.
    int remainingBytes = firstByte < 0xc0 ? 0 : firstByte < 0xe0 ? 1 : 2;
    if (!from.Has(remainingBytes)) return {};
    int code = remainingBytes == 0 ? firstByte : firstByte & (remainingBytes == 1 ? 0x1f : 0x0f);
    for (; remainingBytes > 0; --remainingBytes) code = code << 6 | (from.Read<uint8_t>() & 0x3f);
    return code;
}

template <class T>
static bool PushNumber(lua_State* state, Reader& from) {
    if (!from.Has(sizeof(T))) return false;
    lua_pushnumber(state, static_cast<lua_Number>(from.Read<T>()));
    return true;
}

template <class Length>
static bool PushText(lua_State* state, Reader& from) {
    if (!from.Has(sizeof(Length))) return false;
    int length = from.Read<Length>();
    // The announced length comes from the sender, so it must be compared with the rest of the body
    // before the text is read.
    if (!from.Has(length)) return false;
    engine::stack::Push(state, from.ReadText(length));
    return true;
}

enum class ReadResult { Success, TooShort, UnknownType };

// Pushes exactly one value on success and none otherwise, so that the values on the stack stay
// aligned with the letters. The letters must match those in AppendArgument.
static ReadResult PushArgument(lua_State* state, char letter, Reader& body) {
    auto result = [](bool isComplete) { return isComplete ? ReadResult::Success : ReadResult::TooShort; };
    switch (letter) {
        case 'b':
            if (!body.Has(1)) return ReadResult::TooShort;
            lua_pushboolean(state, body.Read<uint8_t>() != 0);
            return ReadResult::Success;
        case 'C': return result(PushNumber<uint8_t>(state, body));
        case 'c': {
            std::optional<int> code = ReadCharacter(body);
            if (code) lua_pushinteger(state, *code);
            return result(code.has_value());
        }
        case 'h': return result(PushNumber<int16_t>(state, body));
        case 'H': return result(PushNumber<uint16_t>(state, body));
        case 'i': return result(PushNumber<int32_t>(state, body));
        case 'I': return result(PushNumber<uint32_t>(state, body));
        case 'd': return result(PushNumber<double>(state, body));
        case 's': return result(PushText<uint8_t>(state, body));
        case 'S': return result(PushText<uint16_t>(state, body));
        default: return ReadResult::UnknownType;
    }
}

/// Finds the Lua function that receives this message. Returns 0 on success, or a negative error code.
int CLuaRpcDispatcher::FindReceivingFunction(CRpcFunction& rpc) {
    // After the first message the table isn't searched again. A function that a script replaces
    // later is called only after ClearRpcLuaFunc.
    if (rpc.luafunc_) return 0;
    engine::LuaTable table = luastate_ ? luastate_->GetGlobalTable(recb_rpc_table_) : engine::LuaTable();
    if (!table) {
        Log::Error("error! cann't find Rpc receive table {0}.", recb_rpc_table_);
        return -3;
    }
    // A missing function isn't remembered, so the next message searches again and finds it if it
    // has been defined since.
    if (!table.HasFunction(rpc.func_name_)) {
        Log::Error("error! cann't find Rpc receive function {0}.{1}", recb_rpc_table_, rpc.func_name_);
        return -4;
    }
    rpc.luafunc_ = table.Get<engine::LuaFunction>(rpc.func_name_);
    return 0;
}

int CLuaRpcDispatcher::DispatcherMessage(uint64_t conn_id, Reader& reader, uint32_t data_size, int read_size) {
    if (data_size > static_cast<uint32_t>(reader.end - reader.position)) {
        Log::Debug("Lua dispatch message remained size less than data_size");
        return Network::CNetClient::kIncomplete;
    }
    // This reader ends with the body, so wrong letters can't make the arguments run into the next
    // frame. For a body of 20 bytes at position 3, it ends at 23. The caller's reader isn't moved.
    Reader body{reader.data, reader.position + static_cast<int>(data_size), reader.position};
    if (!body.Has(sizeof(uint16_t))) {
        Log::Error("Lua dispatch message rpc_id error");
        return -1;
    }
    size_t index = body.Read<uint16_t>();
    if (index >= recv_rpcfunc_list_.size()) {
        Log::Error("Lua dispatch message Rpc ID error! Connect: {0} RpcID: {1} / {2}", std::to_string(conn_id),
                   std::to_string(index), std::to_string(recv_rpcfunc_list_.size()));
        return -2;
    }
    CRpcFunction& rpc = recv_rpcfunc_list_[index];
    if (int error = FindReceivingFunction(rpc)) return error;

    try {
        engine::LuaCall call(rpc.luafunc_);
        int argumentCount = static_cast<int>(rpc.param_info_.size());
        // Lua doesn't enlarge its stack on a push, so room for the connection id and all arguments
        // must be reserved first.
        luaL_checkstack(call.get_state(), argumentCount + 5, "a call from the network");
        lua_pushnumber(call.get_state(), static_cast<lua_Number>(conn_id));
        for (int i = 0; i < argumentCount; ++i) {
            ReadResult result = PushArgument(call.get_state(), rpc.param_info_[i], body);
            if (result == ReadResult::Success) continue;
            bool isTooShort = result == ReadResult::TooShort;
            Log::Error(isTooShort ? "error! Rpc receive function {0}.{1} index {2} param size error."
                                  : "error! Rpc receive function {0}.{1} index {2} param regist type is invalid.",
                       recb_rpc_table_, rpc.func_name_, std::to_string(i + 1));
            return isTooShort ? -6 : -8;
        }
        // The script may register functions while it runs, which can move the entries of the list.
        // Therefore `rpc` must not be used after this call.
        call.Run(argumentCount + 1, 0);
    } catch (const std::exception& exception) {  // thrown by the script, or by a C++ function that it called
        Log::Error(exception.what());
    }
    // Also reached after an exception, so a failing script counts as a delivered message. With a
    // one-byte length, the function number and one "i" argument, the result is 1 + 2 + 4 = 7.
    return read_size + body.position - reader.position;
}

}  // namespace brawl::Lua
