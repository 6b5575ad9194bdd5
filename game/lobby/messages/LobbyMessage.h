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

/// Functions for all kinds of lobby messages that the protobuf compiler doesn't generate. They find the fields of a
/// message through its protobuf descriptor.
class LobbyMessage {
public:
    /// Returns the name by which requests and patches refer to a field, for example "NationalArea" for national_area.
    /// If the field has the same name as its message, an underscore is added: the field "relation" of the message
    /// Relation is "Relation_".
    static std::string GetPropertyName(const google::protobuf::FieldDescriptor& field);

    /// Returns the field with this property name, or null. Upper and lower case matter.
    static const google::protobuf::FieldDescriptor* FindProperty(const google::protobuf::Descriptor& type,
                                                                 std::string_view name);

    /// Appends a value to the serialized bytes of a message. Throws std::invalid_argument if the value doesn't fit the
    /// field:
    /// - A single value must have the type of the field. 64-bit fields also accept 32-bit numbers.
    /// - The elements of lists and maps are converted to the type of the field.
    ///
    /// To fill the message, pass the bytes to Parse. Parsing calls the setters of the fields, which patches may have
    /// replaced.
    static void AppendField(std::string& bytes, const google::protobuf::FieldDescriptor& field,
                            const LobbyValue& value);

    /// Fills a message from its serialized bytes. Throws std::invalid_argument if they are damaged. Unknown fields are
    /// kept, except in the messages of the package room_service.
    static void Parse(google::protobuf::Message& message, std::string_view bytes);

    static bool Equals(const google::protobuf::Message& one, const google::protobuf::Message& other);

    /// Returns a hash of all fields that are set. The hash of an empty message is 1.
    static int32_t HashCode(const google::protobuf::Message& message);

    /// Returns the message as JSON, for the log.
    static std::string ToJson(const google::protobuf::Message& message);
};

}  // namespace brawl
