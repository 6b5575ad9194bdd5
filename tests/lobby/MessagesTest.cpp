/*
 * Compares the protobuf messages and the LobbyMessage functions with fixed tables of sizes, bytes,
 * names and values. The tables name message types as text, and MakeMessage creates them at run
 * time, so one loop can cover types from several packages. Arguments take another path:
 * FillMessage looks up each property, appends its value to a byte string and parses the result
 * into the message.
 */
#include <gmock/gmock.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include <memory>

#include "chat/chat.pb.h"
#include "common/common.pb.h"
#include "game/lobby/messages/LobbyMessage.h"
#include "relation/relation.pb.h"
#include "third_party/room_manager.pb.h"
#include "user/user.grpc.pb.h"
#include "user/user.pb.h"

using brawl::LobbyArguments;
using brawl::LobbyList;
using brawl::LobbyMessage;
using brawl::LobbyValue;
using google::protobuf::DescriptorPool;
using google::protobuf::Message;

namespace {

// Throws for an unknown type or unreadable fields, so a typing error in a table fails the test
// instead of producing an empty message.
std::unique_ptr<Message> MakeMessage(const std::string& type, const std::string& fields = "") {
    const auto* description = DescriptorPool::generated_pool()->FindMessageTypeByName(type);
    if (!description) throw std::invalid_argument("no message " + type);
    std::unique_ptr<Message> message(
        google::protobuf::MessageFactory::generated_factory()->GetPrototype(description)->New());
    if (!google::protobuf::TextFormat::ParseFromString(fields, message.get())) throw std::invalid_argument(fields);
    return message;
}

// Each byte needs two digits, a space and the terminating zero, which fill the buffer exactly. The
// bytes are read as unsigned, because a negative char would be printed with more digits.
std::string ToHex(const std::string& bytes) {
    std::string hex;
    for (unsigned char byte : bytes) {
        char digits[4];
        std::snprintf(digits, sizeof digits, "%02X ", byte);
        hex += digits;
    }
    return hex.substr(0, hex.empty() ? 0 : hex.size() - 1);
}

// Expects one separator between pairs of digits: "0A 05" is read at positions 0 and 3 and gives
// the bytes 10 and 5. Text without digits makes std::stoi throw std::invalid_argument, the type
// that the tests also expect for damaged messages, so the tables need proper hex.
std::string FromHex(const std::string& hex) {
    std::string bytes;
    for (size_t i = 0; i < hex.size(); i += 3) bytes += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
    return bytes;
}

// A value may be refused while it is appended or when the joined bytes are parsed. An unknown name
// throws the same type of exception, so tests of invalid values must use names that exist.
void FillMessage(Message& message, const LobbyArguments& arguments) {
    std::string bytes;
    for (const auto& [name, value] : arguments) {
        const auto* field = LobbyMessage::FindProperty(*message.GetDescriptor(), name);
        if (!field) throw std::invalid_argument(name);
        LobbyMessage::AppendField(bytes, *field, value);
    }
    LobbyMessage::Parse(message, bytes);
}

}  // namespace

// Other programs use their own copies of the message definitions, which must be equal. A missing field, or a name with
// another length, would change the size of the definitions.
TEST(LobbyMessages, DescriptorsHaveTheExpectedSize) {
    const std::pair<const char*, size_t> files[] = {
        {"common/common.proto", 1947},   {"user/user.proto", 1840}, {"relation/relation.proto", 1718},
        {"chat/chat.proto", 1432},       {"team/team.proto", 1996}, {"third_party/room_manager.proto", 1187},
        {"v2/math.proto", 306},          {"v2/auth.proto", 1915},   {"gate/gate.proto", 659},
        {"example/example.proto", 1757},
    };
    for (const auto& [name, size] : files) {
        const auto* file = DescriptorPool::generated_pool()->FindFileByName(name);
        // A missing file ends the test, because the pointer is dereferenced below. A wrong size
        // lets the loop continue with the next file.
        ASSERT_TRUE(file) << name;
        google::protobuf::FileDescriptorProto description;
        // CopyTo leaves out source locations and comments, so editing a comment in a definition
        // doesn't change the size.
        file->CopyTo(&description);
        EXPECT_EQ(description.ByteSizeLong(), size) << name;
    }
}

TEST(LobbyMessages, MessagesAreSerializedToTheExpectedBytes) {
    struct Case {
        const char *type, *fields, *bytes;
    };
    // A tag is the field number times 8 plus the wire type, so 0A is field 1 with a length.
    // Numbers are stored in groups of seven bits, lowest first: 40028 = 92 + 56 x 128 + 2 x 16384
    // gives DC B8 02. Negative numbers are extended to 64 bits, so -1 takes ten bytes. Empty list
    // items are still written, as 12 00 shows.
    const Case cases[] = {
        {"user.S_LOGIN_REQUEST", "", ""},
        {"user.S_FUZZY_QUERY_USER", "q: 'ab' limit: 20", "0A 02 61 62 18 14"},
        {"user.S_UPDATE_PROFILE_REQUEST", "name: 'n' icon: 'i' national_area: 'cn' intro: 'hi' gender: 'Male'",
         "0A 01 6E 12 01 69 32 02 63 6E 3A 02 68 69 4A 04 4D 61 6C 65"},
        {"user.S_UPDATE_PROFILE_REQUEST", "config { key: 'ReceiveChatMessage' value: true }",
         "42 16 0A 12 52 65 63 65 69 76 65 43 68 61 74 4D 65 73 73 61 67 65 10 01"},
        {"user.C_RECOMMEND_USER", "next_cursor: -1", "20 FF FF FF FF FF FF FF FF FF 01"},
        {"relation.S_RELATION_REQUEST", "aid: 'a1' target: 'b2' delete: true", "0A 02 61 31 12 02 62 32 28 01"},
        {"relation.C_GET_ALL_FOLLOW_BATCH", "batchJobId: 'j' users {}", "0A 01 6A 1A 00"},
        {"chat.ChannelInfo", "channelId: 'c1' uids: ['u1', 'u2'] unread: 3 latestChannelMessage { messageId: 'm' }",
         "0A 02 63 31 12 02 75 31 12 02 75 32 18 03 2A 03 0A 01 6D"},
        {"chat.S_SEND_CHANNEL_MESSAGE", "channelId: 'c1' aid: 'u1' message: 'hi'",
         "0A 02 63 31 12 02 75 31 1A 02 68 69"},
        {"chat.S_CREATE_CHANNEL", "targets: ['u1', '']", "12 02 75 31 12 00"},
        {"team.S_CREATE_TEAM", "leaderAid: 'a' maxUser: 4 gameId: 'g'", "0A 01 61 10 04 1A 01 67"},
        {"team.C_LEAVE_TEAM", "errorCode: 40028", "08 DC B8 02"},
        {"room_service.Room", "roomId: 'r' playerCount: 3", "0A 01 72 10 03"},
        {"v2.S_SUM", "b: 5", "10 05"},
        {"v2.Room", "roomId: 'r1' playerCount: 2 isLobbyRoom: true user { aid: 'a' } playedDay: 3",
         "0A 02 72 31 10 02 18 01 22 03 0A 01 61 48 03"},
        {"v2.C_JOIN_GAME_VC", "nodes: ['a', '']", "32 01 61 32 00"},
        {"gate.C_PUSHMODE", "data {}", "1A 00"},
        {"example.LobbyRequest", "header { aid: 'a1' token: 't' rpcid: '1' } body { cmd: 37 }",
         "0A 0A 0A 02 61 31 1A 01 74 2A 01 31 12 02 08 25"},
    };
    for (const auto& [type, fields, bytes] : cases) {
        auto message = MakeMessage(type, fields);
        EXPECT_EQ(ToHex(message->SerializeAsString()), bytes) << type;
        // The second message is built from bytes instead of text, and must still be equal and have
        // the same hash code.
        auto parsed = MakeMessage(type);
        LobbyMessage::Parse(*parsed, FromHex(bytes));
        EXPECT_TRUE(LobbyMessage::Equals(*message, *parsed)) << type;
        EXPECT_EQ(LobbyMessage::HashCode(*message), LobbyMessage::HashCode(*parsed)) << type;
    }
}

TEST(LobbyMessages, UnknownFieldsAreKeptExceptInRoomMessages) {
    struct Case {
        const char *type, *read, *written;
    };
    // Kept unknown fields are written after the known ones, so the fields of the first case change
    // places. Room messages drop them at both levels: in the last case, the inner 18 01
    // disappears, which shortens the room from 5 to 3 bytes, and so does the outer 10 07.
    const Case cases[] = {
        {"user.C_LOGIN_RESPONSE", "0A 00 12 00", "12 00 0A 00"},
        {"relation.C_ON_RELATION_UPDATE", "10 02", "10 02"},
        {"chat.ChannelMessage", "30 07", "30 07"},
        {"v2.S_ERROR", "08 01", "08 01"},
        {"room_service.DeleteRoomResponse", "08 01", ""},
        {"room_service.ListRoomsResponse", "0A 05 0A 01 72 18 01 10 07", "0A 03 0A 01 72"},
    };
    for (const auto& [type, read, written] : cases) {
        auto message = MakeMessage(type);
        LobbyMessage::Parse(*message, FromHex(read));
        EXPECT_EQ(ToHex(message->SerializeAsString()), written) << type;
        EXPECT_EQ(LobbyMessage::Equals(*message, *MakeMessage(type)), std::string(written).empty()) << type;
    }
}

TEST(LobbyMessages, DamagedBytesAreRefused) {
    // The cases are a string that announces 5 bytes but has one, a string that isn't valid UTF-8,
    // a tag without a value, and the start of a group (wire type 3) without an end.
    for (const char* bytes : {"0A 05 61", "0A 01 FF", "08", "0B"}) {
        user::S_GET_USER_REQUEST message;
        EXPECT_THROW(LobbyMessage::Parse(message, FromHex(bytes)), std::invalid_argument) << bytes;
    }
}

TEST(LobbyMessages, FieldsAreFoundByPropertyName) {
    // The words of a field name are joined and capitalized: national_area becomes NationalArea. A
    // property that would have the name of its own message gets an underscore, so common.Relation
    // has Relation_, but ClientInfo has a plain Relation.
    const std::pair<const char*, const char*> names[] = {
        {"common.ClientInfo", "NationalArea"},      {"common.Relation", "Relation_"}, {"common.Token", "Token_"},
        {"common.ClientInfo", "Relation"},          {"room_service.Room", "RoomId"},  {"chat.ChannelInfo", "Uids"},
        {"example.PushToAidsResponse", "FailAids"},
    };
    for (const auto& [type, name] : names)
        EXPECT_TRUE(LobbyMessage::FindProperty(*MakeMessage(type)->GetDescriptor(), name)) << type << " " << name;
    const std::pair<const char*, const char*> unknownNames[] = {
        {"user.S_GET_USER_REQUEST", "aid"}, {"common.Relation", "Relation"}, {"common.ClientInfo", "Relation_"},
        {"room_service.Room", "RoomID"},    {"chat.ChannelInfo", ""},
    };
    for (const auto& [type, name] : unknownNames)
        EXPECT_FALSE(LobbyMessage::FindProperty(*MakeMessage(type)->GetDescriptor(), name)) << type << " " << name;
}

TEST(LobbyMessages, MessagesAreFilledFromArguments) {
    struct Case {
        const char* type;
        LobbyArguments arguments;
        const char* fields;
    };
    // Zero is the default of a number, so Ts equals a field that isn't set, but the map keeps its
    // entry for Off. A number becomes text in a list of strings, and the text "true" is accepted
    // as a boolean.
    const Case cases[] = {
        {"relation.S_RELATION_REQUEST",
         {{"Aid", "a1"}, {"Ts", 0}, {"Weight", -7}, {"Delete", true}},
         "aid: 'a1' weight: -7 delete: true"},
        {"chat.S_SEND_CHANNEL_MESSAGE",
         {{"Message", "hi"}, {"MessageType", 6}},
         "message: 'hi' messageType: MESSAGE_INVITE"},
        {"chat.S_CHANNEL_REQUEST", {{"BeforeTime", int64_t{1} << 40}}, "beforeTime: 1099511627776"},
        {"user.S_QUERY_USER", {{"Aids", LobbyList{"x", 7, "y"}}}, "aids: ['x', '7', 'y']"},
        {"user.S_UPDATE_PROFILE_REQUEST",
         {{"Config", LobbyArguments{{"On", true}, {"Off", 0}, {"Text", "true"}}}},
         "config { key: 'On' value: true } config { key: 'Off' } config { key: 'Text' value: true }"},
    };
    for (const auto& [type, arguments, fields] : cases) {
        auto message = MakeMessage(type);
        FillMessage(*message, arguments);
        EXPECT_TRUE(LobbyMessage::Equals(*message, *MakeMessage(type, fields))) << LobbyMessage::ToJson(*message);
    }
}

TEST(LobbyMessages, InvalidArgumentsAreRefused) {
    // The rules are stricter than the valid cases suggest: a single string refuses the number that
    // a list of strings would convert, and Limit refuses an int64_t even if the value is only 1.
    const std::pair<const char*, LobbyArguments> cases[] = {
        {"user.S_GET_USER_REQUEST", {{"Aid", 1}}},
        {"user.S_GET_USER_REQUEST", {{"Aid", LobbyValue()}}},
        {"user.S_GET_USER_REQUEST", {{"Aid", "\xFF"}}},
        {"user.S_RECOMMEND_USER", {{"Limit", int64_t{1}}}},
        {"user.S_RECOMMEND_USER", {{"Limit", "1"}}},
        {"user.S_QUERY_USER", {{"Aids", "x"}}},
        {"user.S_QUERY_USER", {{"Aids", LobbyList{LobbyValue()}}}},
        {"user.S_UPDATE_PROFILE_REQUEST", {{"Config", LobbyList{}}}},
        {"user.S_UPDATE_PROFILE_REQUEST", {{"Config", LobbyArguments{{"On", "perhaps"}}}}},
    };
    for (const auto& [type, arguments] : cases)
        EXPECT_THROW(FillMessage(*MakeMessage(type), arguments), std::invalid_argument)
            << type << " " << arguments[0].first;
}

// Generated services return this status for each function that they don't implement.
TEST(LobbyMessages, UnimplementedCallsReturnAnError) {
    user::User::Service service;
    grpc::ServerContext context;
    user::S_LOGIN_REQUEST request;
    user::C_LOGIN_RESPONSE reply;
    const grpc::Status status = service.Login(&context, &request, &reply);
    EXPECT_EQ(status.error_code(), grpc::StatusCode::UNIMPLEMENTED);
    EXPECT_EQ(status.error_message(), "");
}
