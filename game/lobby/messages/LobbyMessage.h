#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "game/lobby/messages/LobbyValue.h"

namespace google::protobuf {
class Descriptor;
class FieldDescriptor;
class Message;
}  // namespace google::protobuf

namespace brawl {

/// What every lobby message can do beyond its generated code, by looking at its description.
class LobbyMessage {
public:
    /// The name under which requests and patches know a field: national_area is "NationalArea". A property never has
    /// the name of its message: the field relation of Relation is "Relation_".
    static std::string PropertyName(const google::protobuf::FieldDescriptor& field);

    /// The field with this property name, letter case included, or none.
    static const google::protobuf::FieldDescriptor* FindProperty(const google::protobuf::Descriptor& type,
                                                                 std::string_view name);

    /// Appends a value to the bytes of a message that is yet to be parsed; parsing sets it through the field's
    /// accessor, which may have been replaced. A list appends and a map adds its entries, each converted to the field's
    /// type; a single value must have that type already, or be a 32-bit number for a 64-bit or enum field. Throws
    /// std::invalid_argument when the value doesn't fit.
    static void Append(std::string& bytes, const google::protobuf::FieldDescriptor& field, const LobbyValue& value);

    /// Replaces the message by what the bytes hold; throws std::invalid_argument when they are damaged.
    /// Fields that the schema doesn't know are kept, except in room_service, whose peers drop them.
    static void Parse(google::protobuf::Message& message, std::string_view bytes);

    static bool Equals(const google::protobuf::Message& one, const google::protobuf::Message& other);

    /// 1 for an empty message, combined by exclusive or with the hash of everything that is set.
    static int32_t HashCode(const google::protobuf::Message& message);

    /// The message as JSON, for logs.
    static std::string Text(const google::protobuf::Message& message);
};

}  // namespace brawl
