#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>

namespace brawl {

/// Reads JSON that comes from outside as what it is: 3 is no text, "3" no number, true no 1. Everything throws
/// std::runtime_error when the value is missing or of another kind.
class StrictJson {
public:
    static const nlohmann::json& Need(const nlohmann::json& object, const char* key);
    static std::string Text(const nlohmann::json& value);
    static int Whole(const nlohmann::json& value);
    static bool Truth(const nlohmann::json& value);

    /// A text as it is, anything else written out.
    static std::string Written(const nlohmann::json& value);

    /// JSON text fit for a log: whatever proves an identity or a payment is hidden, also in JSON inside its texts.
    static std::string Masked(const std::string& json);
    /// The same for a text that may be JSON or a plain message.
    static std::string Loggable(const std::string& text);
};

}  // namespace brawl
