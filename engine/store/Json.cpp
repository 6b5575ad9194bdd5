#include "engine/store/Json.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace brawl::engine {
namespace {

/// A mistake in a JSON text. It is derived from the exception class of the JSON library, so that callers can catch both
/// together.
class JsonError : public nlohmann::json::exception {
public:
    explicit JsonError(const std::string& text) : exception(101, text.c_str()) {}
};

/// Describes where the parser has stopped. The library counts bytes instead of characters, so its columns are too high
/// after letters such as "ä" or "я".
std::string DescribePosition(std::string_view text, size_t readBytes) {
    std::string_view read = text.substr(0, readBytes);
    if (read.ends_with('\n')) read.remove_suffix(1);  // a missing quotation mark belongs to the line before the break
    const std::string_view line = read.substr(read.rfind('\n') + 1);
    auto beginsCharacter = [](char byte) { return (byte & 0xc0) != 0x80; };
    return "line " + std::to_string(std::ranges::count(read, '\n') + 1) + ", column " +
           std::to_string(std::ranges::count_if(line, beginsCharacter));
}

/// Turns an error message of the JSON library into a shorter one that suggests a correction. The original looks like
/// this: "[…] parse error at line 6, column 18: syntax error while parsing object - unexpected string literal; expected
/// '}'". Mostly, a comma is missing or too many.
std::string SimplifyParseError(std::string_view message) {
    const size_t details = message.find(": syntax error"), reason = message.find(" - ", details);
    if (details == message.npos || reason == message.npos) return std::string(message);
    std::string_view explanation = message.substr(reason + 3);
    constexpr std::string_view kUnexpected = "unexpected ";
    if (explanation.starts_with("invalid string: control character U+000A") ||  // a line break
        explanation.starts_with("invalid string: control character U+000D")) {
        explanation = "is a quotation mark missing before this?";
    } else if (explanation.starts_with("invalid string: ill-formed UTF-8")) {
        explanation = "this character isn't encoded in UTF-8; save the file as UTF-8";
    } else if (explanation.starts_with("invalid literal") &&
               (explanation.find("'; expected ") != explanation.npos || explanation[explanation.size() - 2] & 0x80)) {
        // There are other characters after a value or in place of a name, or a value begins with a typographic
        // quotation mark.
        explanation = "unexpected character; check it and the quotation marks before it";
    } else if (explanation.starts_with("invalid literal")) {  // for example True instead of true
        explanation = "expected a text in quotation marks (\"), a number, true or false";
    } else if (explanation == "unexpected number literal; expected string literal") {
        explanation = "write 0.5 instead of 0,5, and a list of numbers as [1, 2]";
    } else if (explanation.starts_with(kUnexpected)) {
        const std::string_view unexpected =
            explanation.substr(kUnexpected.size(), 3);  // a character in quotes, or the beginning of a word
        const bool isAfterValue = unexpected == "'}'" || unexpected == "']'" || unexpected == "','";
        if (unexpected != "']'" && isAfterValue && explanation.ends_with("or a literal"))
            explanation = "is a value missing or a comma too many before this?";
        else if (isAfterValue && explanation.ends_with("literal"))
            explanation = "is there a comma too many before this?";
        else if (!isAfterValue && unexpected != "':'" && unexpected != "end" &&
                 (explanation.ends_with("'}'") || explanation.ends_with("']'")))
            explanation = "is a comma missing before this?";
    }
    return std::string(explanation);
}

/// Throws if the value has too many nested levels. Copying such a value later would overflow the stack, and the text
/// may come from an untrusted sender. The value is checked after parsing, because the parser's own check is very slow
/// for long lists.
void ThrowIfTooDeep(const nlohmann::json& value, int depth = 0) {
    constexpr int kMaxDepth = 500;
    if (!value.is_structured()) return;
    if (depth > kMaxDepth) throw JsonError("there are too many levels");
    for (const nlohmann::json& child : value) ThrowIfTooDeep(child, depth + 1);
}

/// Returns the name of a JSON type with its article, for error messages.
std::string DescribeType(std::string_view typeName) {
    if (typeName == "string") return "a text";
    if (typeName == "object") return "an object in braces";
    if (typeName == "array") return "a list in brackets";
    if (typeName == "boolean") return "true or false";
    return typeName == "number" ? "a number" : std::string(typeName);
}

}  // namespace

std::string DescribeJsonError(const std::exception& error) {
    std::string_view message = error.what();
    if (!dynamic_cast<const nlohmann::json::exception*>(&error) || !message.starts_with("[json.exception."))
        return std::string(message);
    message.remove_prefix(message.find("] ") + 2);
    auto skip = [&message](std::string_view beginning) {
        if (!message.starts_with(beginning)) return false;
        message.remove_prefix(beginning.size());
        return true;
    };
    constexpr std::string_view kButIs = ", but is ", kNotFound = " not found";
    if (skip("type must be ")) {
        const size_t end = message.find(kButIs);
        if (end == message.npos) return "expected " + std::string(message);
        return "expected " + DescribeType(message.substr(0, end)) + ", not " +
               DescribeType(message.substr(end + kButIs.size()));
    }
    if (skip("cannot use value() with ")) return "expected an object in braces, not " + DescribeType(message);
    if (skip("cannot use at() with ")) return "expected an object or a list, not " + DescribeType(message);
    if (message.starts_with("key '") && message.ends_with(kNotFound))
        return '"' + std::string(message.substr(5, message.size() - 6 - kNotFound.size())) + "\" is missing";
    if (message.starts_with("array index ")) return "the list has too few values";
    return std::string(message);
}

nlohmann::json ReadJson(std::string_view text, bool mayHaveComments) {
    try {
        nlohmann::json json = nlohmann::json::parse(text, nullptr, true, mayHaveComments);
        ThrowIfTooDeep(json);
        return json;
    } catch (const nlohmann::json::parse_error& error) {
        throw JsonError("parse error at " + DescribePosition(text, error.byte) + ": " +
                        SimplifyParseError(error.what()));
    }
}

}  // namespace brawl::engine
