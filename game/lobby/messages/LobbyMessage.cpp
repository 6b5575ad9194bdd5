/*
 * Fills, compares and hashes protobuf messages of any type through their descriptors. To build a
 * message, a caller finds each field with FindProperty, lets AppendField add the value to a string
 * in the protobuf wire format, and gives the finished string to Parse. Elements of lists and maps
 * are first converted to the type of the field, while a single value is only checked. A value that
 * doesn't fit ends in std::invalid_argument with the name of the property. Nothing is stored
 * between calls.
 */
#include "game/lobby/messages/LobbyMessage.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <google/protobuf/unknown_field_set.h>
#include <google/protobuf/util/json_util.h>
#include <google/protobuf/util/message_differencer.h>

#include <bit>
#include <charconv>
#include <functional>
#include <limits>
#include <stdexcept>

namespace brawl {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

namespace {

char ToUpper(char character) {
    return character >= 'a' && character <= 'z' ? static_cast<char>(character - 'a' + 'A') : character;
}

// Functions that return a value can end with this call, because [[noreturn]] tells the compiler
// that nothing follows. A wrong map element is reported as "Key" or "Value", because these are the
// fields of a map entry.
[[noreturn]] void ThrowInvalidValue(const FieldDescriptor& field, std::string_view reason) {
    throw std::invalid_argument(LobbyMessage::GetPropertyName(field) + " " + std::string(reason));
}

// These functions convert the elements of lists and maps between texts, numbers and booleans.

std::string ToText(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (auto* number = std::get_if<int32_t>(&value)) return std::to_string(*number);
    if (auto* number = std::get_if<int64_t>(&value)) return std::to_string(*number);
    if (auto* boolean = std::get_if<bool>(&value)) return *boolean ? "True" : "False";
    ThrowInvalidValue(field, "must be a text");
}

int64_t ToNumber(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* number = std::get_if<int32_t>(&value)) return *number;
    if (auto* number = std::get_if<int64_t>(&value)) return *number;
    if (auto* boolean = std::get_if<bool>(&value)) return *boolean ? 1 : 0;
    if (auto* text = std::get_if<std::string>(&value)) {
        int64_t number = 0;
        auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), number);
        // The whole text must be a number: "-12" gives -12, but "12a" stops at the letter, and "
        // 12", "+12" and numbers beyond 64 bits fail. Such texts reach the exception below.
        if (error == std::errc() && end == text->data() + text->size() && !text->empty()) return number;
    }
    ThrowInvalidValue(field, "must be a number");
}

bool ToBool(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* text = std::get_if<std::string>(&value)) {
        if (*text == "true" || *text == "True") return true;
        if (*text == "false" || *text == "False") return false;
        ThrowInvalidValue(field, "must be true or false");
    }
    return ToNumber(field, value) != 0;
}

/// Converts an element of a list or map to the type of the field.
LobbyValue ConvertElement(const FieldDescriptor& field, const LobbyValue& value) {
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING: return ToText(field, value);
        case FieldDescriptor::CPPTYPE_BOOL: return ToBool(field, value);
        case FieldDescriptor::CPPTYPE_INT64: return ToNumber(field, value);
        case FieldDescriptor::CPPTYPE_INT32: {
            const int64_t number = ToNumber(field, value);
            // The cast keeps only the lower 32 bits, so a number that is too large changes:
            // 5000000000 becomes 705032704, the two differ, and the value is refused instead of
            // being cut off.
            if (number != static_cast<int32_t>(number)) ThrowInvalidValue(field, "must be a 32-bit number");
            return static_cast<int32_t>(number);
        }
        // Enums end here too, so they can't be elements of lists or maps, although AppendValue
        // accepts an enum as a single value.
        default: ThrowInvalidValue(field, "can't be set by an argument");
    }
}

bool HasType(const FieldDescriptor& field, const LobbyValue& value) {
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING: return std::holds_alternative<std::string>(value);
        case FieldDescriptor::CPPTYPE_BOOL: return std::holds_alternative<bool>(value);
        case FieldDescriptor::CPPTYPE_INT32:
        case FieldDescriptor::CPPTYPE_ENUM: return std::holds_alternative<int32_t>(value);
        case FieldDescriptor::CPPTYPE_INT64:
            return std::holds_alternative<int32_t>(value) || std::holds_alternative<int64_t>(value);
        default: return false;
    }
}

// These functions append values in the protobuf wire format.

/// Appends a number as a varint: seven bits in each byte, beginning with the lowest.
void AppendNumber(std::string& bytes, uint64_t number) {
    // The high bit says that more bytes follow. For example, 300 becomes AC 02 in hexadecimal: the
    // lower seven bits with the high bit set, then the remaining 2. Zero skips the loop and still
    // gets its one byte below.
    for (; number >= 0x80; number >>= 7) bytes += static_cast<char>(number | 0x80);
    bytes += static_cast<char>(number);
}

void AppendText(std::string& bytes, const FieldDescriptor& field, const std::string& text) {
    AppendNumber(bytes, field.number() << 3 | 2);
    AppendNumber(bytes, text.size());
    bytes += text;
}

void AppendValue(std::string& bytes, const FieldDescriptor& field, const LobbyValue& value) {
    if (!HasType(field, value)) ThrowInvalidValue(field, "must have the type " + std::string(field.cpp_type_name()));
    if (auto* text = std::get_if<std::string>(&value)) return AppendText(bytes, field, *text);
    AppendNumber(bytes, field.number() << 3);
    // ToNumber widens the number to 64 bits and keeps its sign, so -1 takes ten bytes. Protobuf
    // expects this for negative int32 values too.
    AppendNumber(bytes, static_cast<uint64_t>(ToNumber(field, value)));
}

// Mixes the upper half into the lower one, so that both count. 5 stays 5, while 4294967301, which
// is 2^32 + 5, gives 5 ^ 1 = 4.
int32_t ComputeHash(int64_t number) { return static_cast<int32_t>(number ^ (number >> 32)); }

int32_t ComputeHash(const std::string& text) {
    // The standard fixes std::hash only within one run of the program, so don't save these hashes
    // or send them to another process.
    return ComputeHash(static_cast<int64_t>(std::hash<std::string>()(text)));
}

/// Returns the hash of a field. If the field is a list, returns the hash of the element with this index.
int32_t ComputeHash(const Message& message, const FieldDescriptor& field, int index = -1) {
    const Reflection& fields = *message.GetReflection();
    bool isElement = index >= 0;
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING:
            return ComputeHash(isElement ? fields.GetRepeatedString(message, &field, index)
                                         : fields.GetString(message, &field));
        case FieldDescriptor::CPPTYPE_MESSAGE:
            return LobbyMessage::HashCode(isElement ? fields.GetRepeatedMessage(message, &field, index)
                                                    : fields.GetMessage(message, &field));
        case FieldDescriptor::CPPTYPE_INT32: return fields.GetInt32(message, &field);
        case FieldDescriptor::CPPTYPE_UINT32: return static_cast<int32_t>(fields.GetUInt32(message, &field));
        case FieldDescriptor::CPPTYPE_INT64: return ComputeHash(fields.GetInt64(message, &field));
        case FieldDescriptor::CPPTYPE_BOOL: return fields.GetBool(message, &field) ? 1 : 0;
        case FieldDescriptor::CPPTYPE_ENUM: return fields.GetEnumValue(message, &field);
        case FieldDescriptor::CPPTYPE_FLOAT: {
            float number = fields.GetFloat(message, &field);
            // 0.0 and -0.0 are equal but have different bits. Both must give the same hash,
            // because Equals treats them as equal.
            return number == 0 ? 0 : std::bit_cast<int32_t>(number);
        }
        default: return 0;
    }
}

/// Returns the hash of a list or map. The order of the elements changes the hash of a list, but not that of a map,
/// because map entries have no fixed order.
int32_t ComputeHashOfElements(const Message& message, const FieldDescriptor& field) {
    uint32_t hash = 0;
    for (int i = 0; i < message.GetReflection()->FieldSize(message, &field); ++i) {
        auto elementHash = static_cast<uint32_t>(ComputeHash(message, field, i));
        // Elements with the hashes 1 and 2 give 1 * 31 + 2 = 33 in a list, but 63 in reverse
        // order. In a map they give 31 + 62 = 93 in either order. The sum is unsigned, because
        // signed overflow is undefined.
        hash = field.is_map() ? hash + elementHash * 31 : hash * 31 + elementHash;
    }
    return static_cast<int32_t>(hash);
}

}  // namespace

std::string LobbyMessage::GetPropertyName(const FieldDescriptor& field) {
    std::string name = field.json_name();
    name[0] = ToUpper(name[0]);
    if (name == field.containing_type()->name()) name += '_';
    return name;
}

const FieldDescriptor* LobbyMessage::FindProperty(const Descriptor& type, std::string_view name) {
    if (name.empty()) return nullptr;
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        // Compare the JSON name first, because it takes longer to create the property name. The two names differ only
        // in the first letter, and perhaps by an underscore at the end.
        std::string_view json = field.json_name();
        if (name.size() != json.size() && name.size() != json.size() + 1) continue;
        // Leaves out the first letter and a possible extra character at the end. "Relation_"
        // therefore passes for the JSON name "relation", but so would "Relationx"; the full
        // comparison below decides.
        if (name.substr(1, json.size() - 1) != json.substr(1)) continue;
        if (name == GetPropertyName(field)) return &field;
    }
    return nullptr;
}

void LobbyMessage::AppendField(std::string& bytes, const FieldDescriptor& field, const LobbyValue& value) {
    // Maps must be tested first, because protobuf counts a map field as repeated too.
    if (field.is_map()) {
        auto* entries = std::get_if<LobbyArguments>(&value);
        if (!entries) ThrowInvalidValue(field, "must be a map");
        for (const auto& [key, entryValue] : *entries) {
            const FieldDescriptor &keyField = *field.message_type()->map_key(),
                                  &valueField = *field.message_type()->map_value();
            // The length of an entry comes before its content, so each entry is built separately.
            // In a map from text to int32 with field number 3, {"a", 5} becomes 0A 01 61 10 05,
            // and AppendText puts 1A 05 before it. If a key occurs twice, both entries are
            // written, and the last one wins when the bytes are parsed.
            std::string entry;
            AppendValue(entry, keyField, ConvertElement(keyField, key));
            AppendValue(entry, valueField, ConvertElement(valueField, entryValue));
            AppendText(bytes, field, entry);
        }
    } else if (field.is_repeated()) {
        auto* elements = std::get_if<LobbyList>(&value);
        if (!elements) ThrowInvalidValue(field, "must be a list");
        // Each element gets its own tag, and an empty list adds nothing. If an element doesn't
        // fit, those before it are already in the string, so the caller can't go on using it.
        for (const LobbyValue& element : *elements) AppendValue(bytes, field, ConvertElement(field, element));
    } else {
        AppendValue(bytes, field, value);
    }
}

void LobbyMessage::Parse(Message& message, std::string_view bytes) {
    const Descriptor& type = *message.GetDescriptor();
    // The size is tested before the cast, because ParseFromArray takes an int. If parsing fails,
    // the message may be partly filled.
    if (bytes.size() > std::numeric_limits<int>::max() ||
        !message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size())))
        throw std::invalid_argument("the message isn't a valid " + type.full_name());
    // Equals and HashCode take unknown fields into account, so in this package they no longer make
    // two messages differ.
    if (type.file()->package() == "room_service") message.DiscardUnknownFields();
}

bool LobbyMessage::Equals(const Message& one, const Message& other) {
    return one.GetDescriptor() == other.GetDescriptor() &&
           google::protobuf::util::MessageDifferencer::Equals(one, other);
}

// Joins the hashes of the fields with XOR, without their field numbers. Two fields that both hold
// 5 cancel each other out: 1 ^ 5 ^ 5 = 1. Equal hashes therefore don't prove that two messages are
// equal; use Equals for that.
int32_t LobbyMessage::HashCode(const Message& message) {
    int32_t hash = 1;
    const Descriptor& type = *message.GetDescriptor();
    const Reflection& fields = *message.GetReflection();
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        // Repeated fields must be sorted out first, because HasField accepts only single fields.
        // An empty list or map has the hash 0, which leaves the result unchanged.
        if (field.is_repeated())
            hash ^= ComputeHashOfElements(message, field);
        else if (fields.HasField(message, &field))
            hash ^= ComputeHash(message, field);
    }
    const auto& unknown = fields.GetUnknownFields(message);
    if (!unknown.empty()) {
        std::string bytes;
        unknown.SerializeToString(&bytes);
        hash ^= ComputeHash(bytes);
    }
    return hash;
}

std::string LobbyMessage::ToJson(const Message& message) {
    std::string text;
    google::protobuf::util::MessageToJsonString(message, &text);
    return text;
}

}  // namespace brawl
