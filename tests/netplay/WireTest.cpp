/*
 * Tests the number formats and the binary protocol that the game shares with its server and with
 * other players' games. The first tests check how positions, directions and forces are packed into
 * small integers and unpacked again. The others connect the game's connection singleton to a local
 * socket: scripts call exported functions whose bytes the test reads, or the test sends bytes and
 * calls Update, which runs script functions. Scripts record what happens in a global table, which
 * the tests empty whenever they look at it, so each check covers just the events since the last
 * one.
 */
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cmath>

#include "engine/script/Lua.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/netplay/wire/CCly2SvoConnMgr.h"
#include "game/netplay/wire/ClyExport.h"
#include "game/netplay/wire/CompactValues.h"

using namespace brawl;
using Network::Bytes;
using Network::CCly2SvoConnMgr;

namespace {

TEST(CompactValuesTest, RoundsLikeOtherPlayersGames) {
    // The results must match other games exactly, even where they look odd: 0.125 becomes 13, but
    // 9.98 becomes 997 instead of the nearer 998. Values outside 16 bits wrap, so 327.68 gives
    // -32768, and NAN gives 0.
    const std::pair<float, int> hundreds[] = {{9.98f, 997},       {0.29f, 29},   {0.285f, 29},     {0.125f, 13},
                                              {1.005f, 101},      {2.675f, 268}, {327.67f, 32767}, {327.68f, -32768},
                                              {-327.68f, -32768}, {NAN, 0}};
    for (auto [value, expected] : hundreds) EXPECT_EQ(ShortVector2(Vector2(value, 0)).get_X(), expected) << value;

    // Directions are limited instead of wrapped: 150 becomes 127 and -150 becomes -128.
    ByteVector2 limited(Vector2(1.5f, -1.5f));
    EXPECT_EQ(std::pair(limited.get_X(), limited.get_Y()), std::pair(int8_t(127), int8_t(-128)));
    // Forces are stored in hundreds, without the fraction and without x: 12799 gives 127 and -250
    // gives -2. They wrap, so 20000 gives 200 - 256 = -56.
    const std::pair<Vector3, std::pair<int, int>> large[] = {
        {{7, 12799, 99}, {127, 0}}, {{7, 12800, -250}, {-128, -2}}, {{7, 20000, 0}, {-56, 0}}};
    for (auto [force, expected] : large) {
        ByteVector2 value(force, true);
        EXPECT_EQ(std::pair(int(value.get_X()), int(value.get_Y())), expected) << force.y;
    }
    EXPECT_EQ(ByteFloat(-0.05f).get_Value(), -1);
    EXPECT_EQ(ByteFloat(20).get_Value(), 127);
}

TEST(CompactValuesTest, ReceiversGetTheSentValues) {
    // Just y and z are sent, so x must be 0 for an equal result. The other values fit their
    // formats without a remainder, such as 9900 = 99 * 100.
    const Vector3 position(0, -12.25f, 300.5f), force(0, 9900, -400);
    ShortVector2 sentPosition(position, false);
    EXPECT_EQ(FromHundredths(sentPosition.get_X(), sentPosition.get_Y()), position);
    ByteVector2 sentDirection(Vector2(0.5f, -0.75f)), sentForce = ToCompactForce(force);
    EXPECT_EQ(FromHundredths(sentDirection.get_X(), sentDirection.get_Y()), Vector3(0, 0.5f, -0.75f));
    EXPECT_EQ(FromCompactForce(sentForce.get_X(), sentForce.get_Y()), force);
    Vector2 sentShot = ToTenThousandths(position);
    EXPECT_EQ(FromTenThousandths(sentShot.x, sentShot.y), Vector2(position.y, position.z));
}

TEST(CompactValuesTest, AllDevicesCalculateTheSameNumbersFromTheStartOfAShot) {
    // The uneven step produces many different fractions, both negative and positive.
    for (float z = -40; z < 40; z += 0.01237f) {
        Vector2 own = ToTenThousandths(Vector3(0, z / 3, z));
        Vector2 received = FromTenThousandths(std::trunc(own.x), std::trunc(own.y));  // messages contain whole numbers
        EXPECT_EQ(ToTenThousandths(Vector3(0, received.x, received.y)), own);
    }
}

/// Connects the game's network client to a socket of the test.
class WireTest : public testing::Test {
protected:
    WireTest() {
        LuaBehaviour::SetLuaEnv(&scripts);
        GetConnection().Init();
        // An event is its name, a space and its arguments. Without arguments the space remains,
        // which is why tests expect "connected ".
        scripts.Run(R"(
            events = {}
            local function Record(name) return function(_, ...) events[#events + 1] = name .. " " .. table.concat({...}, " ") end end
            Cly2SvoConnection = {OnConnected = Record "connected", OnConnectFailed = Record "failed", OnDisConnected = Record "disconnected"}
        )");
        listener = socket(AF_INET, SOCK_STREAM, 0);
        // No port is set, so the system picks a free one. getsockname reads it below.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        // The queue lets the game's connection succeed before the test accepts it, so one thread
        // can do both.
        listen(listener, 4);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~WireTest() override {
        // Shutting down comes first, while the scripts still exist. The pointer to them is cleared
        // last, before the member is destroyed.
        GetConnection().ShutDownSvo();
        for (int file : {listener, peer}) close(file);
        LuaBehaviour::SetLuaEnv(nullptr);
    }

    static CCly2SvoConnMgr& GetConnection() { return CCly2SvoConnMgr::GetInstance(); }
    void ConnectGame() {
        ASSERT_TRUE(Lua::ClyExport::Connnet("127.0.0.1", port));
        if (peer >= 0) close(peer);
        peer = accept(listener, nullptr, nullptr);
    }
    /// Sends bytes to the game, which reads them immediately.
    void SendToGame(const Bytes& bytes) {
        // If the game has closed the connection, the flag turns a signal that would end the
        // process into an error.
        ASSERT_EQ(send(peer, bytes.data(), bytes.size(), MSG_NOSIGNAL), static_cast<ssize_t>(bytes.size()));
        GetConnection().Update();
    }
    /// Returns the next bytes that the game has sent.
    Bytes ReceiveFromGame(size_t byteCount) {
        Bytes bytes(byteCount);
        // Waits for all requested bytes, so a wrong count blocks the test while the connection is
        // open. An error gives an empty result.
        bytes.resize(std::max<ssize_t>(0, recv(peer, bytes.data(), byteCount, MSG_WAITALL)));
        return bytes;
    }
    /// Returns all events that scripts have received since the last call.
    std::string TakeEvents() {
        scripts.Run("all = table.concat(events, '|') events = {}");
        return scripts.get_globals().Get<std::string>("all");
    }

    engine::Lua scripts;
    int listener = -1, peer = -1, port = 0;
};

TEST_F(WireTest, EncodesArgumentsByTheirTypes) {
    ConnectGame();
    scripts.Run(R"(
        local Export = game.Lua.ClyExport
        Export.SetSendRpcTable("out")
        Export.AddSendRpcLuaFunc("First", "bhs")
        Export.AddSendRpcLuaFunc("Numbers", "CcHiId")
        Export.AddSendRpcLuaFunc("Text", "S")
        out.First(0, true, -2, "ab")
        out.First(0, true, -2)              -- an argument is missing
        out.First(0, true, -2, "ab", 1)     -- an argument too many
        out.First(0, 1, -2, "ab")           -- not a boolean
        out.First(0, true, -2, ("x"):rep(256))
        out.Numbers(0, 300, 8364, 65537, -3.9, 7, 0.5)
        out.Text(0, ("y"):rep(300))
    )");
    // The second byte is the complement of the first. The 8 counts the bytes after it: function
    // index 0, the first argument 0, then true, -2 and the text with its length. The next four
    // calls are invalid and send nothing, so the bytes of Numbers follow directly.
    EXPECT_EQ(ReceiveFromGame(11), (Bytes{0, 0xff, 8, 0, 0, 1, 0xfe, 0xff, 2, 'a', 'b'}));
    // Numbers are cut to the size of their type: 300 becomes 44 in one byte, 65537 becomes 1 in
    // two, and -3.9 becomes -3. The character 8364 is written as three bytes of UTF-8.
    EXPECT_EQ(ReceiveFromGame(27), (Bytes{0,    0xff, 24, 1, 0, 44, 0xe2, 0x82, 0xac, 1, 0, 0xfd, 0xff, 0xff,
                                          0xff, 7,    0,  0, 0, 0,  0,    0,    0,    0, 0, 0xe0, 0x3f}));
    // The body has 304 bytes, too many for a length of one byte. The frame therefore starts with 1
    // and has a length of two bytes, low byte first: 0x30 + 256 = 304.
    Bytes middle = ReceiveFromGame(308);
    middle.resize(9);
    EXPECT_EQ(middle, (Bytes{1, 0xfe, 0x30, 1, 2, 0, 0x2c, 1, 'y'}));
}

class ReceivingTest : public WireTest {
protected:
    ReceivingTest() {
        // Functions are numbered in the order of their registration: Say is 0, Fail is 1 and
        // Refuse is 2. The frames in the tests use these numbers.
        scripts.Run(R"(
            local Export = game.Lua.ClyExport
            Export.SetRecvRpcTable("got")
            Export.AddRecvRpcLuaFunc("Say", "sh")
            Export.AddRecvRpcLuaFunc("Fail", "")
            Export.AddRecvRpcLuaFunc("Refuse", "")
            function got.Say(connection, text, number) events[#events + 1] = text .. number end
            function got.Fail() error("this error is expected") end
            function got.Refuse() game.CSCall.GetImageData("/../not ours") end
        )");
        ConnectGame();
        // Drops the "connected " event, so that tests start with an empty list.
        TakeEvents();
    }
};

TEST_F(ReceivingTest, ReadsSplitAndJoinedFramesAndSkipsInvalidOnes) {
    Bytes say{0, 0xff, 6, 0, 0, 1, 'a', 0xfe, 0xff};
    // Each byte is followed by an Update, so an incomplete frame must be kept until its rest
    // arrives.
    for (uint8_t byte : say) SendToGame({byte});
    EXPECT_EQ(TakeEvents(), "a-2");
    Bytes several{3, 0xfc, 1, 2, 3, 4};  // a ping
    several.insert(several.end(), say.begin(), say.end());
    several.insert(several.end(), {0, 0xff, 2, 1, 0});          // a call of a script function that fails
    several.insert(several.end(), {0, 0xff, 2, 2, 0});          // a call that fails in a C++ function
    several.insert(several.end(), {0, 0xff, 4, 0, 0, 9, 'x'});  // a body that is too short for its arguments
    several.insert(several.end(), {0, 0xff, 2, 77, 0});         // an unknown function
    several.insert(several.end(), say.begin(), say.end());
    // All frames arrive in one piece. The two valid calls at the start and the end must both run,
    // whatever fails between them.
    SendToGame(several);
    EXPECT_EQ(TakeEvents(), "a-2|a-2") << "frames after invalid ones are read";
}

TEST_F(ReceivingTest, ClosesTheConnectionAfterInvalidDataOrIfTheServerCloses) {
    // An unknown kind of frame, a second byte that isn't the complement of the first, and a length
    // of 2147483647 bytes.
    const Bytes invalidFrames[] = {{4, 0xfb}, {0, 0}, {2, 0xfd, 0xff, 0xff, 0xff, 0x7f}};
    for (const Bytes& bytes : invalidFrames) {
        SendToGame(bytes);
        Bytes more(0x10000);
        // The game may need more data before it gives up, so up to 512 KiB follow.
        for (int i = 0; i < 8 && GetConnection().GetClientConn().IsConnected(); ++i) SendToGame(more);
        EXPECT_EQ(TakeEvents(), "disconnected ") << int(bytes[0]);
        ConnectGame();
        TakeEvents();
    }
    // Setting peer to -1 keeps the destructor from closing the same number again, which may belong
    // to another file by then.
    close(std::exchange(peer, -1));
    GetConnection().Update();
    EXPECT_EQ(TakeEvents(), "disconnected ");
}

TEST_F(ReceivingTest, ScriptsCanReconnectInsideAReceivedCall) {
    scripts.get_globals().Set("port", port);
    scripts.Run("function got.Say(_, text) if text == 'a' then game.Lua.ClyExport.Connnet('127.0.0.1', port) end end");
    // The first frame makes the script reconnect. The second one belongs to the old connection and
    // must be discarded with the rest of its buffer, so the new connection starts with 0 received
    // bytes.
    SendToGame({0, 0xff, 6, 0, 0, 1, 'a', 1, 0, 0, 0xff, 2, 1, 0});
    EXPECT_TRUE(GetConnection().GetClientConn().IsConnected());
    EXPECT_EQ(GetConnection().GetClientConn().GetRecvedSize(), 0);
    EXPECT_EQ(TakeEvents(), "disconnected |connected ");
}

TEST_F(WireTest, ConnectsWithoutBlockingTheGame) {
    listen(listener, 0);  // only one connection can wait in the queue; further attempts get no answer
    Lua::ClyExport::StartConnecting("127.0.0.1", port);
    std::string answer;
    for (; answer.empty(); answer = TakeEvents()) GetConnection().Update();
    EXPECT_EQ(answer, "connected ");
    // The first connection still fills the queue, so this attempt stays pending and reports
    // neither success nor failure.
    Lua::ClyExport::StartConnecting("127.0.0.1", port);
    GetConnection().Update();
    EXPECT_EQ(TakeEvents(), "disconnected ") << "a new attempt closes the previous connection";
    Lua::ClyExport::ShutDown();
    // Makes room in the queue, so the abandoned attempt could succeed now. Still, no event may
    // follow.
    peer = accept(listener, nullptr, nullptr);
    GetConnection().Update();
    EXPECT_EQ(TakeEvents(), "") << "after ShutDown, scripts aren't notified of the attempt";
}

TEST_F(WireTest, NotifiesScriptsWhenNoServerListens) {
    // With the listener closed, the port refuses connections. The failure is both returned and
    // reported to scripts.
    close(std::exchange(listener, -1));
    EXPECT_FALSE(Lua::ClyExport::Connnet("127.0.0.1", port));
    EXPECT_EQ(TakeEvents(), "failed 10061");
}

}  // namespace
