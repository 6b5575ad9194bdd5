#include <charconv>
#include <cmath>
#include <stdexcept>

#include "engine/scene/Application.h"

namespace brawl::engine {

static float Number(const std::string& option, const std::string& text) {
    size_t read = 0;
    float value = NAN;
    try {
        value = std::stof(text, &read);
    } catch (const std::exception&) {
    }
    if (read != text.size() || !std::isfinite(value) || value < 0)
        throw std::invalid_argument(option + " wants a number, not '" + text + "'");
    return value;
}

Options Options::Parse(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string option = arguments[i];
        auto value = [&]() -> std::string {
            if (++i >= count) throw std::invalid_argument(option + " wants a value");
            return arguments[i];
        };
        if (option == "--headless") {
            options.headless = true;
        } else if (option == "--fast") {
            options.fast = true;
        } else if (option == "--seconds") {
            options.seconds = Number(option, value());
        } else if (option == "--fps") {
            options.fps = Number(option, value());
        } else if (option == "--seed") {
            options.seed = static_cast<int>(Number(option, value()));
        } else if (option == "--content") {
            options.content = value();
        } else if (option == "--scene") {
            options.scene = value();
        } else if (option == "--run") {
            options.run = value();
        } else if (option == "--shot") {
            std::string shot = value();
            size_t at = shot.rfind('@');
            if (at == std::string::npos || at == 0) throw std::invalid_argument("--shot wants FILE@SECONDS");
            options.shots.push_back({shot.substr(0, at), Number(option, shot.substr(at + 1))});
        } else {
            throw std::invalid_argument("unknown option " + option);
        }
    }
    return options;
}

}  // namespace brawl::engine
