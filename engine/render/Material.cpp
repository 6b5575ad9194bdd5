/*
 * Reads materials from JSON, copies them and looks up their values. Both reading and scripts set
 * the texture through set_texture.
 */
#include "engine/render/Material.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/assets/Assets.h"
#include "engine/store/Json.h"

namespace brawl::engine {

namespace {

// Accepts a string or an array: [1, 0.5, 0] gets alpha 1, and fewer than three numbers throw an
// exception.
Color ReadColor(const nlohmann::json& json) {
    Color color;
    if (json.is_string()) {
        if (!ParseColor(json.get<std::string>(), color))
            throw std::runtime_error("\"" + json.get<std::string>() + "\" is not a color like \"#ff8800\"");
        return color;
    }
    return {json.at(0), json.at(1), json.at(2), json.size() > 3 ? json[3].get<float>() : 1.f};
}

}  // namespace

void Material::Read(std::string_view bytes) {
    auto json = ReadJson(bytes);
    // Missing keys reset their value to the default, but `textureOffset` isn't read from the file
    // and stays as it is.
    color = json.contains("color") ? ReadColor(json["color"]) : Color();
    shader = json.value("shader", "Default");
    set_texture(json.contains("texture") ? Assets::Load<Texture>(json["texture"].get<std::string>()) : nullptr);
    floats = json.value("floats", std::map<std::string, float>());
}

Material* Material::CreateCopy() const {
    auto* copy = new Material(color);
    copy->set_name(get_name());
    copy->shader = shader;
    copy->texture = texture;
    copy->textureOffset = textureOffset;
    copy->floats = floats;
    return copy;
}

void Material::set_texture(Ref<Texture> to) {
    texture = to;
    // This changes the texture itself, so that offsets and tiles can go beyond its edge.
    if (texture) texture->set_repeats(true);
}

float Material::GetFloat(const std::string& valueName) const {
    auto found = floats.find(valueName);
    return found == floats.end() ? 0 : found->second;
}

}  // namespace brawl::engine
