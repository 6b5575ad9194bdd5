#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace brawl {

/// Reads JSON from other programs without converting any values: the number 3 isn't accepted as a text, "3" isn't
/// accepted as a number, and true isn't accepted as 1. Throws std::runtime_error if a value is missing or has the wrong
/// type.
class StrictJson {
public:
    static const nlohmann::json& GetMember(const nlohmann::json& object, const char* key);
    static std::string GetText(const nlohmann::json& value);
    static int GetInteger(const nlohmann::json& value);
    static bool GetBool(const nlohmann::json& value);

    /// Returns a text unchanged, and any other value as JSON.
    static std::string ToText(const nlohmann::json& value);
    /// Returns a number, which can also be written as a text.
    template <class Number>
    static Number ToNumber(const nlohmann::json& value);

    /// Returns a JSON text for the log. Tokens, receipts and other secrets are replaced by "***", even if they are in a
    /// JSON text within the JSON.
    static std::string MaskSecrets(const std::string& jsonText);
    /// Does the same for a text that may be JSON or a plain message. Plain messages are returned unchanged.
    static std::string MaskSecretsIfJson(const std::string& text);
};

}  // namespace brawl
