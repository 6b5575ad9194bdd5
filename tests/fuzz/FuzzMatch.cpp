// A fight online, and a relay that says anything.
#include <algorithm>

#include "game/netplay/wire/CCly2SvoConnMgr.h"
#include "tests/fuzz/GameInput.h"

using namespace brawl;

namespace {

/// Says the first message: which, about whom, whether a frame follows, and its arguments. Missing ones are zeros.
/// Returns its length, or 0 when there is none.
size_t Say(const uint8_t* data, size_t size) {
    if (size < 3) return 0;
    Lua::CLuaRpcDispatcher& dispatcher = Network::CCly2SvoConnMgr::GetInstance().GetLuaRpcDispatcher();
    const auto number = static_cast<uint8_t>(data[0] % dispatcher.recv_rpcfunc_list_.size());
    const uint8_t fighter = data[1] % 5;
    Thought body{number, 0, fighter, 0};
    body.insert(body.end(), data + 3, data + size);
    body.resize(body.size() + 100);
    Network::Reader reader{body.data(), static_cast<int>(body.size())};
    const int used = dispatcher.DispatcherMessage(0, reader, static_cast<uint32_t>(body.size()), 0);
    return used < 0 ? 0 : std::min(size, static_cast<size_t>(used) - 1);
}

Routine Play(const Thought& thought) {
    for (size_t at = 0, length; (length = Say(thought.data() + at, thought.size() - at)) != 0; at += length)
        if (thought[at + 2] % 4 == 0) co_await NextFrame{};
    for (int i = 0; i < 4; ++i) co_await NextFrame{};
}

}  // namespace

int main(int count, char** arguments) { return FuzzGame(count, arguments, "tests/fuzz/match.lua", 10, Play); }
