#pragma once
#include "engine/render/Picture.h"
#include "engine/scene/Object.h"

namespace brawl::engine {

/// A picture that can be drawn.
class SCRIPT Texture : public Asset {
public:
    SCRIPT Texture() = default;
    explicit Texture(Picture picture) { set_picture(std::move(picture)); }
    ~Texture() override;

    /// PNG or JPEG. The texture takes the picture's size.
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return size_t(get_width()) * get_height() * 4; }

    SCRIPT int get_width() const { return picture.get_width(); }
    SCRIPT int get_height() const { return picture.get_height(); }
    SCRIPT const Picture& get_picture() const { return picture; }
    SCRIPT void set_picture(Picture to);
    /// Hard pixels instead of soft ones.
    SCRIPT void set_pointFiltered(bool to);

    /// Instead of stretching its last pixels beyond its edge.
    SCRIPT void set_repeats(bool to);

    /// OpenGL's name of it; reaches the graphics memory at first use.
    unsigned get_handle() const;

private:
    Picture picture;
    bool pointFiltered = false, repeats = false;
    mutable unsigned handle = 0;
    mutable bool fresh = false;
};

/// A part of a texture with what is needed to place it. Read from a picture, or from a small JSON file beside one:
/// {"texture": "ui/frames", "part": [0, 0, 32, 32], "border": [8, 8, 8, 8]}, all in pixels from the lower left corner.
class SCRIPT Sprite : public Asset {
public:
    SCRIPT Sprite() = default;
    explicit Sprite(Ref<Texture> texture) { set_texture(texture); }
    /// A part in pixels from the lower left corner.
    Sprite(Ref<Texture> texture, Rect part) : texture(texture), part(part) {}
    ~Sprite() override;
    /// A new one from the bytes of a PNG or JPEG, which may come from anybody. It lasts until `Scene.Destroy`.
    SCRIPT static Ref<Sprite> FromPicture(std::string_view bytes, int largest = Picture::kLargestOfStrangers);

    void Read(std::string_view bytes) override;

    SCRIPT Ref<Texture> get_texture() const { return texture; }
    /// Covers all of it.
    SCRIPT void set_texture(Ref<Texture> to);
    Rect get_part() const { return part; }
    /// As fractions, for drawing.
    Rect get_fractions() const;

    Vector4 border;  ///< left, lower, right, upper edge that nine-slices keep
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

private:
    Ref<Texture> texture;
    Ref<Texture> own;  // when read from a picture; others may destroy it before
    Rect part;
};

}  // namespace brawl::engine
