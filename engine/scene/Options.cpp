#include <fmt/format.h>

#include <cmath>
#include <stdexcept>

#include "engine/scene/Application.h"

namespace brawl::engine {
namespace {

struct Option {
    std::string_view name, value, help;  // value: what it wants, or empty
    void (*take)(Options& options, const std::string& value);
};

float Number(const std::string& text) {
    size_t read = 0;
    float value = NAN;
    try {
        value = std::stof(text, &read);
    } catch (const std::exception&) {
    }
    if (read != text.size() || !std::isfinite(value) || value < 0)
        throw std::invalid_argument("wants a number, not '" + text + "'");
    return value;
}

constexpr Option kOptions[] = {
    {"--scene", "NAME", "start in this scene of the content", [](Options& o, const std::string& v) { o.scene = v; }},
    {"--content", "DIR",
     "read content from this folder first, and again whenever it changes; of several, the last counts most",
     [](Options& o, const std::string& v) { o.content.push_back(v); }},
    {"--run", "FILE", "run a Lua file once the game has started; with result 1 when an error was logged",
     [](Options& o, const std::string& v) { o.run = v; }},
    {"--seed", "N", "make chance repeatable",
     [](Options& o, const std::string& v) { o.seed = static_cast<int>(Number(v)); }},
    {"--seconds", "N", "end after so much game time; with result 1 when an error was logged",
     [](Options& o, const std::string& v) { o.seconds = Number(v); }},
    {"--shot", "FILE@T", "save a picture at that game time; may be repeated",
     [](Options& o, const std::string& v) {
         size_t at = v.rfind('@');
         if (at == std::string::npos || at == 0) throw std::invalid_argument("wants FILE@SECONDS");
         o.shots.push_back({v.substr(0, at), Number(v.substr(at + 1))});
     }},
    {"--headless", "", "no window and no sound", [](Options& o, const std::string&) { o.headless = true; }},
    {"--fast", "", "as fast as the machine can, drawing only what is saved",
     [](Options& o, const std::string&) { o.fast = true; }},
    {"--fps", "N", "draw so often a second, not as the display does",
     [](Options& o, const std::string& v) { o.fps = Number(v); }},
    {"--help", "", "show this list", [](Options& o, const std::string&) { o.help = true; }},
};

}  // namespace

Options Options::Parse(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string name = arguments[i];
        auto known = std::find_if(std::begin(kOptions), std::end(kOptions), [&](auto& o) { return o.name == name; });
        if (known == std::end(kOptions)) throw std::invalid_argument("unknown option " + name + "; see --help");
        if (!known->value.empty() && ++i >= count) throw std::invalid_argument(name + " wants a value");
        try {
            known->take(options, known->value.empty() ? "" : arguments[i]);
        } catch (const std::exception& error) {
            throw std::invalid_argument(name + " " + error.what());
        }
    }
    return options;
}

std::string Options::Help() {
    std::string text;
    for (const Option& option : kOptions)
        text += fmt::format("  {:<16}  {}\n", fmt::format("{} {}", option.name, option.value), option.help);
    return text;
}

}  // namespace brawl::engine
