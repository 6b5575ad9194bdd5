#include "engine/store/Json.h"

#include <nlohmann/json.hpp>

namespace brawl::engine {
namespace {

/// A mistake in a JSON text. It is derived from the exception class of the JSON library, so that callers can catch both
/// together.
class JsonMistake : public nlohmann::json::exception {
public:
    explicit JsonMistake(const std::string& text) : exception(101, text.c_str()) {}
};

/// Turns an error message of the JSON library into a shorter one that suggests a correction. The original looks like
/// this: "[…] parse error at line 6, column 18: syntax error while parsing object - unexpected string literal; expected
/// '}'". Mostly, a comma is missing or too many.
std::string Explain(std::string_view problem) {
    const size_t place = problem.find("parse error at"), details = problem.find(": syntax error"),
                 reason = problem.find(" - ", details);
    if (place == problem.npos || details == problem.npos || reason == problem.npos) return std::string(problem);
    std::string_view what = problem.substr(reason + 3);
    constexpr std::string_view kMet = "unexpected ";
    if (what.starts_with(kMet)) {
        const std::string_view met = what.substr(kMet.size(), 3);  // a character in quotes, or the beginning of a word
        const bool isBehindValue = met == "'}'" || met == "']'" || met == "','";
        if (isBehindValue && what.ends_with("literal"))
            what = "is there a comma too many before this?";
        else if (!isBehindValue && met != "':'" && met != "end" && (what.ends_with("'}'") || what.ends_with("']'")))
            what = "is a comma missing before this?";
    }
    return std::string(problem.substr(place, details - place)) + ": " + std::string(what);
}

/// Throws if the value has too many nested levels. Copying such a value later would overflow the stack, and the text
/// may come from an untrusted sender. This check runs after parsing, because a check by the parser would read a list
/// again for each object in it.
void RefuseDepth(const nlohmann::json& value, int depth = 0) {
    constexpr int kDeepest = 500;
    if (!value.is_structured()) return;
    if (depth > kDeepest) throw JsonMistake("there are too many levels");
    for (const nlohmann::json& part : value) RefuseDepth(part, depth + 1);
}

}  // namespace

nlohmann::json ReadJson(std::string_view text, bool mayHaveComments) {
    try {
        nlohmann::json json = nlohmann::json::parse(text, nullptr, true, mayHaveComments);
        RefuseDepth(json);
        return json;
    } catch (const nlohmann::json::parse_error& error) {
        throw JsonMistake(Explain(error.what()));
    }
}

}  // namespace brawl::engine
