/*
 * Converts levels to JSON text and back by walking the fields of each record with ForEachField, so
 * that both directions use the same names. Writing compares the fields of each object with those
 * of a default-constructed one and leaves out equal values; reading starts from
 * default-constructed records and overwrites only what the text contains, which brings the omitted
 * values back. A path grows with each step into the JSON tree, so that an error names the exact
 * value. ConvertToLevelFile decides whether its input is such text and, if so, passes the result
 * to WriteLevel.
 */
#include "game/editor/files/LevelText.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/store/Json.h"
#include "game/editor/files/LevelFields.h"
#include "game/editor/files/LevelFile.h"

namespace brawl::LevelEditor {

namespace {

using Json = nlohmann::ordered_json;

template <class Record>
Json ToJson(const Record& record);
template <class Record>
void FromJson(Record& record, const Json& json, const std::string& path);

/// Converts a float to a double that is written without rounding errors: as 0.1 instead of 0.10000000149011612.
Json ValueToJson(float value) {
    // -0.0 equals 0 but would lose its sign as an int, so it takes the path through text below.
    bool isNegativeZero = value == 0 && std::signbit(value);
    // Whole numbers are written without a decimal point: 2.0f becomes 2. The limit keeps the cast
    // within the range of int.
    if (std::abs(value) < 1e6f && value == std::trunc(value) && !isNegativeZero) return int(value);
    char text[32];
    // Without a precision, to_chars writes the fewest digits that still identify the float, and
    // the double is then read from exactly those digits. No terminating zero is added, so `end`
    // marks the length.
    char* end = std::to_chars(text, text + sizeof(text), value).ptr;
    double shortest = value;
    std::from_chars(text, end, shortest);
    return shortest;
}
Json ValueToJson(int value) { return value; }
Json ValueToJson(bool value) { return value; }
Json ValueToJson(const std::string& value) { return value; }
Json ValueToJson(const std::shared_ptr<SaveableLevelObjectEx>& value) { return value ? ToJson(*value) : Json(); }

template <class Record>
Json ToJson(const Record& record) {
    const Record defaultRecord;
    Json json = Json::object();
    // `defaultRecord` and `record` have the same fields in the same order.
    std::vector<Json> defaults;
    ForEachField(defaultRecord, [&](std::string_view, const auto& value) { defaults.push_back(ValueToJson(value)); });
    size_t field = 0;
    ForEachField(record, [&](std::string_view name, const auto& value) {
        Json converted = ValueToJson(value);
        // `field` must advance for omitted values too, or later fields would be compared with the
        // wrong defaults.
        if (converted != defaults[field++]) json[std::string(name)] = std::move(converted);
    });
    return json;
}

/// Throws an error. `path` says which value is wrong, for example "level.PlacedObjects[3].ScaleX".
[[noreturn]] void Fail(const std::string& path, const std::string& why) { throw std::runtime_error(path + ": " + why); }

/// Throws an error for a value of the wrong type.
[[noreturn]] void FailAtValue(const std::string& path, const std::string& expected, const Json& json) {
    Fail(path, "expected " + expected + ", not " +
                   (json.is_object()  ? "an object"
                    : json.is_array() ? "a list"
                                      : json.dump()));
}

void ReadValue(float& target, const Json& json, const std::string& path) {
    if (!json.is_number()) FailAtValue(path, "a number", json);
    target = json.get<float>();
}
// Refuses fractions and also 2.0, which is a floating-point number in the JSON library. 2147483648
// is refused because it becomes -2147483648 as an int, which differs from its value as a double.
void ReadValue(int& target, const Json& json, const std::string& path) {
    // Compare with a double, because 18446744073709551615 would become -1 as an int64_t.
    if (!json.is_number_integer() || json.get<double>() != json.get<int>()) FailAtValue(path, "a whole number", json);
    target = json.get<int>();
}
void ReadValue(bool& target, const Json& json, const std::string& path) {
    if (!json.is_boolean()) FailAtValue(path, "true or false", json);
    target = json.get<bool>();
}
void ReadValue(std::string& target, const Json& json, const std::string& path) {
    if (!json.is_string()) FailAtValue(path, "a text", json);
    target = json.get<std::string>();
}
void ReadValue(std::shared_ptr<SaveableLevelObjectEx>& target, const Json& json, const std::string& path) {
    // Starts from a new object, so that fields missing in the text keep their defaults. A JSON
    // null is refused by FromJson.
    target = std::make_shared<SaveableLevelObjectEx>();
    FromJson(*target, json, path);
}
template <class Record>
void ReadValue(std::vector<Record>& target, const Json& json, const std::string& path) {
    if (!json.is_array()) FailAtValue(path, "a list", json);
    target.assign(json.size(), Record());
    // Positions in error messages count from 1, so the first record is [1].
    for (size_t i = 0; i < json.size(); i++) FromJson(target[i], json[i], path + "[" + std::to_string(i + 1) + "]");
}

template <class Record>
void FromJson(Record& record, const Json& json, const std::string& path) {
    if (!json.is_object()) FailAtValue(path, "an object", json);
    size_t knownFields = 0;
    std::string fieldNames;
    ForEachField(record, [&](std::string_view name, auto& target) {
        fieldNames += ", " + std::string(name);
        auto found = json.find(std::string(name));
        if (found == json.end()) return;
        ReadValue(target, *found, path + "." + std::string(name));
        knownFields++;
    });
    // Names in an object are unique, so equal counts prove that each one matched a field. Only
    // otherwise is the unknown name searched for.
    if (knownFields == json.size()) return;
    for (const auto& [name, value] : json.items()) {
        // The separators on both sides keep "Scale" from being found inside "ScaleX"; substr(2)
        // drops the leading separator.
        if ((fieldNames + ", ").find(", " + name + ", ") == std::string::npos)
            Fail(path, "unknown field \"" + name + "\"; the fields are " + fieldNames.substr(2));
    }
}

/// Converts a JSON value to text. Replaces invalid UTF-8 characters, because names in old files can have any encoding.
std::string ToText(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }

/// Writes a JSON object in one line, for example {"ObjectID": "GROUND", "ScaleX": 1}.
std::string ToLine(const Json& object) {
    std::string line;
    for (const auto& [name, value] : object.items()) {
        line += (line.empty() ? "" : ", ") + ToText(name) + ": " + (value.is_object() ? ToLine(value) : ToText(value));
    }
    return "{" + line + "}";
}

}  // namespace

std::string LevelToText(const CustomLevel& level) {
    std::string text = "{";
    const char* separator = "\n";
    auto add = [&](std::string_view name, const std::string& value) {
        text += separator + ("  \"" + std::string(name) + "\": " + value);
        separator = ",\n";
    };
    auto addList = [&](std::string_view name, const auto& list) {
        std::string lines;
        for (const auto& record : list) lines += (lines.empty() ? "\n    " : ",\n    ") + ToLine(ToJson(record));
        add(name, lines.empty() ? "[]" : "[" + lines + "\n  ]");
    };
    ForEachField(level, [&](std::string_view name, const auto& value) {
        // Write each record of a list into its own line.
        if constexpr (
            requires { value.front().X; } || requires { value.front().PositionX; }) {
            addList(name, value);
        } else {
            // Fields of the level itself are written even if they have default values, unlike
            // those in ToJson.
            add(name, ToText(ValueToJson(value)));
        }
    });
    return text + "\n}\n";
}

CustomLevel LevelFromText(std::string_view text) {
    CustomLevel level;
    FromJson(level, engine::ReadJson(text), "level");
    return level;
}

std::string ConvertToLevelFile(const std::string& textOrFile) {
    size_t start = textOrFile.find_first_not_of("\xEF\xBB\xBF \t\r\n");  // skips a byte order mark and blanks
    // An empty or blank input has no first character and is returned unchanged, like anything else
    // that doesn't begin with a brace.
    bool isText = start != std::string::npos && textOrFile[start] == '{';
    return isText ? WriteLevel(LevelFromText(textOrFile)) : textOrFile;
}

}  // namespace brawl::LevelEditor
