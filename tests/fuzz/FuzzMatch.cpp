// Fuzz test for online matches: sends random messages to the game during a fight, as if they came from the relay.
#include <algorithm>

#include "game/netplay/wire/CCly2SvoConnMgr.h"
#include "tests/fuzz/GameInput.h"

using namespace brawl;

namespace {

/// Passes the first message in `data` to the game. Returns the number of bytes that the message used, or 0 if there is
/// no further valid message. A message consists of:
///
/// - 1 byte for the number of the message
/// - 1 byte for the fighter's id
/// - 1 byte that decides whether `PlayMessages` waits for the next frame
/// - the arguments, with zeros in place of missing ones
size_t PassFirstMessageToGame(const uint8_t* data, size_t size) {
    if (size < 3) return 0;
    Lua::CLuaRpcDispatcher& dispatcher = Network::CCly2SvoConnMgr::GetInstance().GetLuaRpcDispatcher();
    const auto number = static_cast<uint8_t>(data[0] % dispatcher.recv_rpcfunc_list_.size());
    const uint8_t fighterId = data[1] % 5;
    FuzzInput body{number, 0, fighterId, 0};
    body.insert(body.end(), data + 3, data + size);
    body.resize(body.size() + 100);
    Network::Reader reader{body.data(), static_cast<int>(body.size())};
    const int usedBytes = dispatcher.DispatcherMessage(0, reader, static_cast<uint32_t>(body.size()), 0);
    return usedBytes < 0 ? 0 : std::min(size, static_cast<size_t>(usedBytes) - 1);
}

/// Passes all messages of an input to the game. On average, the game runs a frame after every fourth message.
Routine PlayMessages(const FuzzInput& input) {
    for (size_t start = 0, length; (length = PassFirstMessageToGame(input.data() + start, input.size() - start)) != 0;
         start += length)
        if (input[start + 2] % 4 == 0) co_await NextFrame{};
    for (int i = 0; i < 4; ++i) co_await NextFrame{};
}

}  // namespace

int main(int count, char** arguments) {
    return RunGameFuzzer(count, arguments, "tests/fuzz/match.lua", 10, PlayMessages);
}
