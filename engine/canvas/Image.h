#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/render/Texture.h"

namespace brawl::engine {

/// Shows a sprite. If the sprite has a border, only its inner part is stretched. Without a sprite, the image is a
/// rectangle with rounded corners.
class SCRIPT Image : public Graphic, public Sized {
public:
    enum class Fill { Whole, Right, Up, Left, Down, Around };

    SCRIPT Ref<Sprite> sprite;
    SCRIPT bool preserveAspect = false;
    Fill fill = Fill::Whole;  ///< the direction in which `fillAmount` reveals the image; Around: clockwise from the top
    SCRIPT float fillAmount = 1;  ///< the visible part of the image, from 0 to 1

    // --- Lengths are in canvas units. The outline and the shadow are only drawn if the image has no sprite.
    float corner = 0;  ///< the radius of the corners
    /// The color at the lower edge, which creates a gradient. If this color is transparent, there is no gradient.
    SCRIPT Color lowColor{0, 0, 0, 0};
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;  ///< the width of the outline
    float shadow = 0;   ///< how far below the rectangle its shadow appears

    ~Image() override;
    /// Shows a sprite that belongs to this image. The image destroys the sprite when it gets another one, or when the
    /// image itself is destroyed.
    SCRIPT void SetOwnedSprite(Ref<Sprite> newSprite);
    /// Makes the element as large as its sprite, with one canvas unit per pixel.
    SCRIPT void ResizeToSprite();
    Ref<Texture> get_mainTexture() const override;
    Vector2 get_preferredSize() const override;
    void Paint(const PaintContext& context) const override;

private:
    void PaintRadialFill(const PaintContext& context, const Rect& rect) const;

    Ref<Sprite> ownedSprite;  // belongs to this image, but other code may destroy it earlier
};

}  // namespace brawl::engine
