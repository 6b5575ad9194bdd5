#include "engine/render/Material.h"

#include <charconv>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <utility>

#include "engine/assets/Assets.h"
#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

Color ReadColor(const nlohmann::json& json) {
    Color color;
    if (json.is_string()) {
        if (!ParseColor(json.get<std::string>(), color))
            throw std::runtime_error("\"" + json.get<std::string>() + "\" is no colour");
        return color;
    }
    return {json.at(0), json.at(1), json.at(2), json.size() > 3 ? json[3].get<float>() : 1.f};
}

}  // namespace

bool ParseColor(std::string_view text, Color& color) {
    static constexpr std::pair<std::string_view, Color> kNames[] = {
        {"white", {1, 1, 1}}, {"black", {0, 0, 0}},   {"red", {1, 0, 0}},        {"green", {0, 0.5f, 0}},
        {"blue", {0, 0, 1}},  {"yellow", {1, 1, 0}},  {"orange", {1, 0.65f, 0}}, {"grey", {0.5f, 0.5f, 0.5f}},
        {"cyan", {0, 1, 1}},  {"magenta", {1, 0, 1}}, {"lime", {0, 1, 0}},       {"purple", {0.5f, 0, 0.5f}},
    };
    for (const auto& [name, value] : kNames)
        if (text == name) return color = value, true;
    if (text.size() != 7 && text.size() != 9) return false;
    uint32_t bits = 0;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), bits, 16);
    if (text[0] != '#' || error != std::errc() || end != text.data() + text.size()) return false;
    if (text.size() == 7) bits = bits << 8 | 0xff;
    color = {(bits >> 24) / 255.f, (bits >> 16 & 255) / 255.f, (bits >> 8 & 255) / 255.f, (bits & 255) / 255.f};
    return true;
}

void Material::Read(std::string_view bytes) {
    auto json = ReadJson(bytes);
    if (json.contains("color")) color = ReadColor(json["color"]);
    if (json.contains("outlineColor")) outlineColor = ReadColor(json["outlineColor"]);
    shader = json.value("shader", shader);
    if (json.contains("texture")) set_texture(Assets::Load<Texture>(json["texture"].get<std::string>()));
    if (json.contains("floats")) floats = json["floats"].get<std::map<std::string, float>>();
}

Material* Material::Copy() const {
    auto* copy = new Material(color);
    copy->set_name(get_name());
    copy->outlineColor = outlineColor;
    copy->shader = shader;
    copy->texture = texture;
    copy->textureOffset = textureOffset;
    copy->floats = floats;
    return copy;
}

void Material::set_texture(Ref<Texture> to) {
    texture = to;
    if (texture) texture->set_repeats(true);
}

float Material::GetFloat(const std::string& name) const {
    auto found = floats.find(name);
    return found == floats.end() ? 0 : found->second;
}

}  // namespace brawl::engine
