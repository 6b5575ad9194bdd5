#pragma once
#include <map>
#include <string>

#include "engine/render/Texture.h"

namespace brawl::engine {

/// The color, texture and other visual properties of a surface. Several objects can share a material; a change then
/// affects all of them. Example of a material file:
///
///     {"color": "#e8352b", "shader": "Default", "texture": "effects/smoke", "floats": {"glow": 0.5}}
///
/// The renderer ignores "shader", which is only a name that scripts can read. It uses these values in "floats", to
/// which scripts can add others:
/// - "glow": 0 covers the background, 1 only adds light to it.
/// - "shade": darkens the color towards the lower edge, from 0 to 1.
/// - "tile": size of one repetition of the texture, in world units. 0 stretches the texture over the whole object.
class SCRIPT Material : public Asset {
public:
    SCRIPT Material() = default;
    explicit Material(Color color) : color(color) {}

    void Read(std::string_view bytes) override;
    /// Creates a copy, which the caller owns.
    Material* CreateCopy() const;

    SCRIPT Color get_color() const { return color; }
    SCRIPT void set_color(Color newColor) { color = newColor; }
    SCRIPT const std::string& get_shader() const { return shader; }
    SCRIPT void set_shader(std::string to) { shader = std::move(to); }
    SCRIPT Ref<Texture> get_texture() const { return texture; }
    SCRIPT void set_texture(Ref<Texture> to);
    /// Returns the offset of the texture, in fractions of its size.
    SCRIPT Vector2 get_textureOffset() const { return textureOffset; }
    SCRIPT void set_textureOffset(Vector2 to) { textureOffset = to; }
    /// Returns a value from "floats", or 0 if it was never set.
    SCRIPT float GetFloat(const std::string& valueName) const;
    SCRIPT void SetFloat(const std::string& valueName, float value) { floats[valueName] = value; }

private:
    Color color;
    std::string shader = "Default";
    Ref<Texture> texture;
    Vector2 textureOffset;
    std::map<std::string, float> floats;
};

}  // namespace brawl::engine
