#pragma once
#include "engine/render/Picture.h"
#include "engine/scene/Object.h"

namespace brawl::engine {

/// A picture that the renderer can draw.
class SCRIPT Texture : public Asset {
public:
    SCRIPT Texture() = default;
    explicit Texture(Picture picture) { set_picture(std::move(picture)); }
    ~Texture() override;

    /// Loads a PNG or JPEG file.
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return size_t(get_width()) * get_height() * 4; }

    SCRIPT int get_width() const { return picture.get_width(); }
    SCRIPT int get_height() const { return picture.get_height(); }
    SCRIPT const Picture& get_picture() const { return picture; }
    SCRIPT void set_picture(Picture newPicture);
    /// If true, the pixels of an enlarged texture have hard edges. Otherwise the texture is smoothed.
    SCRIPT void set_pointFiltered(bool isEnabled);

    /// If true, the texture is repeated beyond its edges. Otherwise its outermost pixels are stretched.
    SCRIPT void set_repeats(bool isEnabled);

    /// Returns the OpenGL name of the texture. Copies the picture to the graphics memory if it has changed.
    unsigned get_handle() const;

private:
    Picture picture;
    bool pointFiltered = false, repeats = false;
    mutable unsigned handle = 0;
    mutable bool isUploaded = false;
};

/// A part of a texture with its borders, its pivot and its scale. Loaded from a picture, or from a JSON file such as
///
///     {"texture": "ui/frames", "part": [0, 0, 32, 32], "border": [8, 8, 8, 8]}
///
/// "part" is in pixels from the lower left corner of the texture. "border" contains the widths of the left, lower,
/// right and upper border in pixels.
class SCRIPT Sprite : public Asset {
public:
    SCRIPT Sprite() = default;
    explicit Sprite(Ref<Texture> texture) { set_texture(texture); }
    /// Creates a sprite from a part of a texture. The part is in pixels from the lower left corner of the texture.
    Sprite(Ref<Texture> texture, Rect part) : texture(texture), part(part) {}
    ~Sprite() override;
    /// Creates a sprite from the bytes of a PNG or JPEG file. The bytes may come from an untrusted source. Throws an
    /// exception if they are invalid, or if the picture is wider or higher than `maxSidePixels`. The caller must
    /// destroy the sprite with `Scene.Destroy`.
    SCRIPT static Ref<Sprite> FromPicture(std::string_view pictureBytes,
                                          int maxSidePixels = Picture::kMaxUntrustedSize);

    void Read(std::string_view bytes) override;

    SCRIPT Ref<Texture> get_texture() const { return texture; }
    /// Sets the texture. The sprite then shows the whole texture.
    SCRIPT void set_texture(Ref<Texture> to);
    Rect get_part() const { return part; }
    /// Returns the area of the texture that the sprite shows, in fractions of the texture's size.
    Rect get_textureArea() const;

    Vector4 border;  ///< widths of the left, lower, right and upper border, which aren't stretched
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

private:
    Ref<Texture> texture;
    Ref<Texture> ownTexture;  // texture that is destroyed together with this sprite, or empty
    Rect part;
};

}  // namespace brawl::engine
