#pragma once
#include <map>
#include <string>

#include "engine/render/Texture.h"

namespace brawl::engine {

/// How a surface looks. Shared by everything that points to it: who changes it, changes all of them.
///
///     {"color": "#e8352b", "shader": "Default", "texture": "effects/smoke", "floats": {"glow": 0.5}}
///
/// The drawing knows the floats "glow" (0 covers, 1 adds light), "shade" (0 to 1, darker towards the lower edge) and
/// "tile" (world units that the texture covers before it repeats; 0: all of the thing); any other name is kept for
/// whoever asks.
class SCRIPT Material : public Asset {
public:
    SCRIPT Material() = default;
    explicit Material(Color color) : color(color) {}

    void Read(std::string_view bytes) override;
    /// A copy that nobody else points to.
    Material* Copy() const;

    SCRIPT Color get_color() const { return color; }
    SCRIPT void set_color(Color to) { color = to; }
    SCRIPT const std::string& get_shader() const { return shader; }
    SCRIPT void set_shader(std::string to) { shader = std::move(to); }
    SCRIPT Ref<Texture> get_texture() const { return texture; }
    SCRIPT void set_texture(Ref<Texture> to);
    /// In fractions of the texture.
    SCRIPT Vector2 get_textureOffset() const { return textureOffset; }
    SCRIPT void set_textureOffset(Vector2 to) { textureOffset = to; }
    /// 0 when it was never set.
    SCRIPT float GetFloat(const std::string& name) const;
    SCRIPT void SetFloat(const std::string& name, float to) { floats[name] = to; }

    Color outlineColor{0, 0, 0, 1};

private:
    Color color;
    std::string shader = "Default";
    Ref<Texture> texture;
    Vector2 textureOffset;
    std::map<std::string, float> floats;
};

}  // namespace brawl::engine
