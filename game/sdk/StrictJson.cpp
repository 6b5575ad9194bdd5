#include "game/sdk/StrictJson.h"

#include <charconv>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/store/Json.h"

namespace brawl {

using nlohmann::json;

const json& StrictJson::GetMember(const json& object, const char* key) {
    const auto found = object.is_object() ? object.find(key) : object.end();
    if (found == object.end()) throw std::runtime_error("\"" + std::string(key) + "\" is missing");
    return *found;
}

std::string StrictJson::GetText(const json& value) {
    if (!value.is_string()) throw std::runtime_error("expected a text, not " + value.dump());
    return value.get<std::string>();
}

int StrictJson::GetInteger(const json& value) {
    // Compare with a double, because 18446744073709551615 would become -1 as an int64_t.
    const bool fits = value.is_number_integer() && value.get<double>() == value.get<int>();
    if (!fits) throw std::runtime_error("expected a whole number, not " + value.dump());
    return value.get<int>();
}

bool StrictJson::GetBool(const json& value) {
    if (!value.is_boolean()) throw std::runtime_error("expected true or false, not " + value.dump());
    return value.get<bool>();
}

std::string StrictJson::ToText(const json& value) {
    return value.is_string() ? value.get<std::string>() : value.dump();
}

template <class Number>
Number StrictJson::ToNumber(const json& value) {
    const std::string text = ToText(value);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::runtime_error("expected a number, not \"" + text + "\"");
    return number;
}
template int StrictJson::ToNumber(const json&);
template int64_t StrictJson::ToNumber(const json&);
template float StrictJson::ToNumber(const json&);
template double StrictJson::ToNumber(const json&);

namespace {

bool IsSecretKey(std::string key) {
    for (char& character : key) character = static_cast<char>(std::tolower(static_cast<unsigned char>(character)));
    for (const char* part : {"token", "signature", "receipt", "userdata", "orderetc", "session", "sauth", "secret"})
        if (key.find(part) != std::string::npos) return true;
    return false;
}

void MaskValue(json& value) {
    if (value.is_object()) {
        for (auto& [key, item] : value.items())
            if (IsSecretKey(key) && item.is_primitive())
                item = "***";
            else
                MaskValue(item);
    } else if (value.is_array()) {
        for (json& item : value) MaskValue(item);
    } else if (value.is_string()) {
        const std::string text = value.get<std::string>();
        value = StrictJson::MaskSecretsIfJson(text);
    }
}

}  // namespace

std::string StrictJson::MaskSecretsIfJson(const std::string& text) {
    return text.starts_with('{') || text.starts_with('[') ? MaskSecrets(text) : text;
}

std::string StrictJson::MaskSecrets(const std::string& jsonText) {
    try {
        json value = engine::ReadJson(jsonText);
        MaskValue(value);
        return value.dump();
    } catch (const std::exception&) {
        return "(" + std::to_string(jsonText.size()) + " bytes that aren't JSON)";
    }
}

}  // namespace brawl
