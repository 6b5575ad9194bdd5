/*
 * Reads, fills, compares and hashes protobuf messages through reflection, so the code needs no
 * knowledge of the concrete message types. FindProperty turns a name into a field, and Set then
 * writes a LobbyValue to it. Set converts between texts, numbers and truth values for list
 * elements and map entries, but a single field must get a matching type. Values that don't fit end
 * in Refuse, which throws std::invalid_argument with the name of the property. Equals and HashCode
 * belong together: a change to what one of them ignores affects the other.
 */
#include "game/lobby/LobbyMessage.h"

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

// Changes the ASCII letters a to z and leaves everything else alone, whatever the locale is.
char Raised(char letter) { return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter - 'a' + 'A') : letter; }

// Because this never returns, the conversion functions can end with it instead of a return value.
// The message starts with the property name, for example "RoomId needs a number".
[[noreturn]] void Refuse(const FieldDescriptor& field, std::string_view why) {
    throw std::invalid_argument(LobbyMessage::PropertyName(field) + " " + std::string(why));
}

// The conversions between text, numbers and truth that list elements and map entries go through.

std::string ToText(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* text = std::get_if<std::string>(&value)) return *text;
    if (auto* number = std::get_if<int32_t>(&value)) return std::to_string(*number);
    if (auto* number = std::get_if<int64_t>(&value)) return std::to_string(*number);
    // The capital letter matters to readers of the text; ToTruth accepts this spelling as well as
    // "true" and "false".
    if (auto* truth = std::get_if<bool>(&value)) return *truth ? "True" : "False";
    Refuse(field, "needs a text");
}

int64_t ToNumber(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* number = std::get_if<int32_t>(&value)) return *number;
    if (auto* number = std::get_if<int64_t>(&value)) return *number;
    if (auto* truth = std::get_if<bool>(&value)) return *truth ? 1 : 0;
    if (auto* text = std::get_if<std::string>(&value)) {
        int64_t number = 0;
        auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), number);
        // The whole text must be a decimal number that fits into 64 bits. "-5" is accepted, but
        // "12a", "+5", " 5" and an empty text are refused.
        if (error == std::errc() && end == text->data() + text->size() && !text->empty()) return number;
    }
    Refuse(field, "needs a number");
}

bool ToTruth(const FieldDescriptor& field, const LobbyValue& value) {
    if (auto* text = std::get_if<std::string>(&value)) {
        if (*text == "true" || *text == "True") return true;
        if (*text == "false" || *text == "False") return false;
        // A text isn't read as a number here: "1" is refused, whereas the number 1, or any other
        // number except 0, means true.
        Refuse(field, "needs true or false");
    }
    return ToNumber(field, value) != 0;
}

int32_t ToNumber32(const FieldDescriptor& field, const LobbyValue& value) {
    int64_t number = ToNumber(field, value);
    // The range is checked before the cast, which would otherwise turn 2147483648 into -2147483648
    // without an error.
    if (number < std::numeric_limits<int32_t>::min() || number > std::numeric_limits<int32_t>::max())
        Refuse(field, "needs a 32-bit number");
    return static_cast<int32_t>(number);
}

// Appends one element. The value is converted before the message is touched, so a refused value
// adds nothing, but elements that were added earlier stay. Lists of enums, messages or
// floating-point numbers are refused.
void AddConverted(Message& message, const FieldDescriptor& field, const LobbyValue& value) {
    const Reflection& fields = *message.GetReflection();
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING: return fields.AddString(&message, &field, ToText(field, value));
        case FieldDescriptor::CPPTYPE_INT32: return fields.AddInt32(&message, &field, ToNumber32(field, value));
        case FieldDescriptor::CPPTYPE_INT64: return fields.AddInt64(&message, &field, ToNumber(field, value));
        case FieldDescriptor::CPPTYPE_BOOL: return fields.AddBool(&message, &field, ToTruth(field, value));
        default: Refuse(field, "takes no elements from arguments");
    }
}

// Writes the key or the value of one map entry, with the same conversions as for list elements.
void SetConverted(Message& message, const FieldDescriptor& field, const LobbyValue& value) {
    const Reflection& fields = *message.GetReflection();
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING: return fields.SetString(&message, &field, ToText(field, value));
        case FieldDescriptor::CPPTYPE_INT32: return fields.SetInt32(&message, &field, ToNumber32(field, value));
        case FieldDescriptor::CPPTYPE_INT64: return fields.SetInt64(&message, &field, ToNumber(field, value));
        case FieldDescriptor::CPPTYPE_BOOL: return fields.SetBool(&message, &field, ToTruth(field, value));
        default: Refuse(field, "takes no entries from arguments");
    }
}

// Accepts a value without conversion, with one exception: a 32-bit number also fits a 64-bit
// field. The reverse is refused even for small numbers, and so is the text "5" for a number field.
// Each "break" leads to the refusal at the end.
void SetSingle(Message& message, const FieldDescriptor& field, const LobbyValue& value) {
    const Reflection& fields = *message.GetReflection();
    auto* number = std::get_if<int32_t>(&value);
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING:
            if (auto* text = std::get_if<std::string>(&value)) return fields.SetString(&message, &field, *text);
            break;
        case FieldDescriptor::CPPTYPE_BOOL:
            if (auto* truth = std::get_if<bool>(&value)) return fields.SetBool(&message, &field, *truth);
            break;
        case FieldDescriptor::CPPTYPE_INT32:
            if (number) return fields.SetInt32(&message, &field, *number);
            break;
        case FieldDescriptor::CPPTYPE_ENUM:
            if (number) return fields.SetEnumValue(&message, &field, *number);
            break;
        case FieldDescriptor::CPPTYPE_INT64:
            if (number) return fields.SetInt64(&message, &field, *number);
            if (auto* large = std::get_if<int64_t>(&value)) return fields.SetInt64(&message, &field, *large);
            break;
        default: break;
    }
    Refuse(field, "has another type");
}

// Mixes the upper half into the lower one, so that numbers which differ just in their upper bits
// usually get different hashes. For example, 4294967301 has the halves 1 and 5, which gives 4.
int32_t HashOf(int64_t number) { return static_cast<int32_t>(number ^ (number >> 32)); }

// std::hash may give other results in another program run or with another library, so these hashes
// must not be stored or sent.
int32_t HashOf(const std::string& text) { return HashOf(static_cast<int64_t>(std::hash<std::string>()(text))); }

/// The hash of one value: of a single field, or of the element of a list when the index isn't negative.
int32_t HashOf(const Message& message, const FieldDescriptor& field, int index = -1) {
    const Reflection& fields = *message.GetReflection();
    bool element = index >= 0;
    switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_STRING:
            return HashOf(element ? fields.GetRepeatedString(message, &field, index)
                                  : fields.GetString(message, &field));
        case FieldDescriptor::CPPTYPE_MESSAGE:
            return LobbyMessage::HashCode(element ? fields.GetRepeatedMessage(message, &field, index)
                                                  : fields.GetMessage(message, &field));
        case FieldDescriptor::CPPTYPE_INT32: return fields.GetInt32(message, &field);
        case FieldDescriptor::CPPTYPE_UINT32: return static_cast<int32_t>(fields.GetUInt32(message, &field));
        case FieldDescriptor::CPPTYPE_INT64: return HashOf(fields.GetInt64(message, &field));
        case FieldDescriptor::CPPTYPE_BOOL: return fields.GetBool(message, &field) ? 1 : 0;
        case FieldDescriptor::CPPTYPE_ENUM: return fields.GetEnumValue(message, &field);
        case FieldDescriptor::CPPTYPE_FLOAT: {
            float number = fields.GetFloat(message, &field);
            // 0.0 and -0.0 compare as equal but have different bits. Both must give 0, or equal
            // messages could have different hashes.
            return number == 0 ? 0 : std::bit_cast<int32_t>(number);
        }
        // Other types, such as double, add nothing to the hash. Messages that differ just there
        // collide, but equal messages still get equal hashes.
        default: return 0;
    }
}

/// Lists count their order, maps don't: their entries come in any order.
int32_t HashOfElements(const Message& message, const FieldDescriptor& field) {
    // Unsigned, because this sum may overflow, and overflow is undefined for signed numbers.
    uint32_t hash = 0;
    for (int i = 0; i < message.GetReflection()->FieldSize(message, &field); ++i) {
        auto element = static_cast<uint32_t>(HashOf(message, field, i));
        // With the element hashes 5 and 7, a list gives 5 * 31 + 7 = 162, and in reverse order
        // 222. A map gives (5 + 7) * 31 = 372 in either order.
        hash = field.is_map() ? hash + element * 31 : hash * 31 + element;
    }
    return static_cast<int32_t>(hash);
}

}  // namespace

// Raises the first letter of the JSON name, so "roomId" becomes "RoomId". A name equal to that of
// its message gets an underscore: the field "room" of a message "Room" becomes "Room_".
std::string LobbyMessage::PropertyName(const FieldDescriptor& field) {
    std::string name = field.json_name();
    name[0] = Raised(name[0]);
    if (name == field.containing_type()->name()) name += '_';
    return name;
}

const FieldDescriptor* LobbyMessage::FindProperty(const Descriptor& type, std::string_view name) {
    if (name.empty()) return nullptr;
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        // The two names differ at most in the first letter and by a closing underscore; lengths tell most apart.
        std::string_view json = field.json_name();
        if (name.size() != json.size() && name.size() != json.size() + 1) continue;
        if (name.substr(1, json.size() - 1) != json.substr(1)) continue;
        // The checks above are cheap filters that avoid building a string for each field. This
        // exact comparison decides, so "room" doesn't find the property "Room". If no field
        // matches, the result is null.
        if (name == PropertyName(field)) return &field;
    }
    return nullptr;
}

// Adds to lists and maps without clearing them, so a second call appends. A single field is
// overwritten. If an element is refused, the ones before it are already in the message.
void LobbyMessage::Set(Message& message, const FieldDescriptor& field, const LobbyValue& value) {
    if (field.is_map()) {
        auto* entries = std::get_if<LobbyArguments>(&value);
        if (!entries) Refuse(field, "needs a map");
        for (const auto& [key, entryValue] : *entries) {
            // Protobuf represents a map as a repeated field of small messages, each with a key and
            // a value, so an entry is added first and then filled.
            Message& entry = *message.GetReflection()->AddMessage(&message, &field);
            SetConverted(entry, *field.message_type()->map_key(), key);
            SetConverted(entry, *field.message_type()->map_value(), entryValue);
        }
    } else if (field.is_repeated()) {
        auto* elements = std::get_if<LobbyList>(&value);
        if (!elements) Refuse(field, "needs a list");
        for (const LobbyValue& element : *elements) AddConverted(message, field, element);
    } else {
        SetSingle(message, field, value);
    }
}

void LobbyMessage::Parse(Message& message, std::string_view bytes) {
    const Descriptor& type = *message.GetDescriptor();
    // ParseFromArray takes its length as an int, so a larger size must be refused before the cast.
    if (bytes.size() > std::numeric_limits<int>::max() ||
        !message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size())))
        throw std::invalid_argument("the bytes are no " + type.full_name());
    // Unknown fields are dropped for this package. In messages of other packages they remain, and
    // they count in Equals and HashCode.
    if (type.file()->package() == "room_service") message.DiscardUnknownFields();
}

bool LobbyMessage::Equals(const Message& one, const Message& other) {
    // The types are compared first, because MessageDifferencer expects two messages of the same
    // type.
    return one.GetDescriptor() == other.GetDescriptor() &&
           google::protobuf::util::MessageDifferencer::Equals(one, other);
}

// Starts with 1 and combines the fields with XOR, so an empty message gives 1, and two int32
// fields with 5 and 6 give 1 ^ 5 ^ 6 = 2. Swapping those two values gives the same hash. Unset
// fields and empty lists change nothing.
int32_t LobbyMessage::HashCode(const Message& message) {
    int32_t hash = 1;
    const Descriptor& type = *message.GetDescriptor();
    const Reflection& fields = *message.GetReflection();
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        if (field.is_repeated())
            hash ^= HashOfElements(message, field);
        else if (fields.HasField(message, &field))
            hash ^= HashOf(message, field);
    }
    // Unknown fields have no descriptor to go by, so their serialized bytes are hashed as one
    // text.
    const auto& unknown = fields.GetUnknownFields(message);
    if (!unknown.empty()) {
        std::string bytes;
        unknown.SerializeToString(&bytes);
        hash ^= HashOf(bytes);
    }
    return hash;
}

// Uses the default JSON options: names are the JSON names, not those of PropertyName, and plain
// proto3 fields with their default value are left out.
std::string LobbyMessage::Text(const Message& message) {
    std::string text;
    google::protobuf::util::MessageToJsonString(message, &text);
    return text;
}

}  // namespace brawl
