/*
 * Turns the command line into an `Options` object. The table `kOptions` holds the name, help text
 * and a function for each option, and both `Parse` and `GetHelpText` work from it, so a new option
 * needs only one new entry there. Invalid input ends in an exception whose text names the option.
 */
#include <fmt/format.h>

#include <cmath>
#include <stdexcept>

#include "engine/scene/Application.h"
#include "engine/types/NameSuggestion.h"

namespace brawl::engine {
namespace {

struct Option {
    // `value` is the placeholder for a value in the help text, for example "FILE". It is empty if the option has no
    // value.
    std::string_view name, value, help;
    // Stores the value in `options`. It may throw an exception with a text that continues the
    // option's name, because `Parse` puts the name in front.
    void (*take)(Options& options, const std::string& value);
};

// Accepts only a complete, finite number that isn't negative.
float ParseNumber(const std::string& text) {
    size_t read = 0;
    float value = NAN;
    try {
        value = std::stof(text, &read);
    } catch (const std::exception&) {
    }
    // `stof` stops at the first character that doesn't fit: for "12px" it reads 2 of 4 characters,
    // so the text is rejected. For an empty text, `read` and the size are both 0, and only the
    // initial NAN makes the check fail.
    if (read != text.size() || !std::isfinite(value) || value < 0)
        throw std::invalid_argument("must be a number of at least 0, not \"" + text + "\"");
    return value;
}

constexpr Option kOptions[] = {
    {"--scene", "NAME", "start with this scene", [](Options& o, const std::string& v) { o.scene = v; }},
    {"--content", "DIR",
     "use the content files in this folder instead of the built-in ones, and reload them when they change; can be "
     "repeated",
     [](Options& o, const std::string& v) { o.content.push_back(v); }},
    {"--run", "FILE", "run a Lua file after the start; the exit code is 1 if an error was logged",
     [](Options& o, const std::string& v) { o.run = v; }},
    {"--seed", "N", "start value of the random numbers, to repeat a run exactly",
     [](Options& o, const std::string& v) { o.seed = static_cast<int>(ParseNumber(v)); }},
    {"--seconds", "N", "end after this game time; the exit code is 1 if an error was logged",
     [](Options& o, const std::string& v) { o.seconds = ParseNumber(v); }},
    {"--shot", "FILE@T", "save a screenshot at this game time; can be repeated",
     [](Options& o, const std::string& v) {
         size_t at = v.rfind('@');
         if (at == std::string::npos || at == 0)
             throw std::invalid_argument("needs a file and a game time, for example fight.png@7.5");
         o.shots.push_back({v.substr(0, at), ParseNumber(v.substr(at + 1))});
     }},
    {"--headless", "", "run without window and sound", [](Options& o, const std::string&) { o.headless = true; }},
    {"--fast", "", "run as fast as possible, and draw only screenshots",
     [](Options& o, const std::string&) { o.fast = true; }},
    {"--fps", "N", "draw this many pictures per second, instead of the display's frame rate",
     [](Options& o, const std::string& v) { o.fps = ParseNumber(v); }},
    {"--help", "", "show this list", [](Options& o, const std::string&) { o.help = true; }},
};

}  // namespace

Options Options::Parse(int count, char** arguments) {
    Options options;
    // Starts at 1, because the first argument is the name of the program.
    for (int i = 1; i < count; ++i) {
        std::string name = arguments[i];
        auto known = std::find_if(std::begin(kOptions), std::end(kOptions), [&](auto& o) { return o.name == name; });
        if (known == std::end(kOptions)) {
            NameSuggestion suggestion(name);
            for (const Option& option : kOptions) suggestion.AddCandidate(option.name);
            throw std::invalid_argument("unknown option " + name +
                                        (suggestion.HasMatch() ? suggestion.get_hint() : "; see --help"));
        }
        // Moves on to the value only if the option takes one. Whatever follows is used as the
        // value, even if it looks like an option.
        if (!known->value.empty() && ++i >= count) throw std::invalid_argument(name + " needs a value");
        try {
            known->take(options, known->value.empty() ? "" : arguments[i]);
        } catch (const std::exception& error) {
            // For "--fps abc" the text becomes: --fps must be a number of at least 0, not "abc".
            throw std::invalid_argument(name + " " + error.what());
        }
    }
    return options;
}

std::string Options::GetHelpText() {
    std::string text;
    // Name and placeholder are joined first and then padded together, so that the help texts line
    // up. "--scene NAME" has 12 characters and gets 4 spaces to fill the column of 16.
    for (const Option& option : kOptions)
        text += fmt::format("  {:<16}  {}\n", fmt::format("{} {}", option.name, option.value), option.help);
    return text;
}

}  // namespace brawl::engine
