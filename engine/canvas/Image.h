#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/render/Texture.h"

namespace brawl::engine {

/// Shows a sprite, or a rectangle with rounded corners if it has none. If the sprite has a border, only its inner part
/// is stretched.
class SCRIPT Image : public Graphic, public Sized {
public:
    enum class Fill { Whole, Right, Up, Left, Down, Around };

    SCRIPT Ref<Sprite> sprite;
    SCRIPT bool preserveAspect = false;
    Fill fill = Fill::Whole;  ///< the direction in which `fillAmount` reveals the image; Around: clockwise from the top
    SCRIPT float fillAmount = 1;

    // --- Only for images without a sprite, in canvas units
    float corner = 0;
    /// The color at the lower edge, for a gradient; if it is transparent, there is no gradient.
    SCRIPT Color lowColor{0, 0, 0, 0};
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;
    float shadow = 0;  ///< how far below the rectangle its shadow appears

    ~Image() override;
    /// Shows a sprite that only this image uses. The image destroys it when it gets another one, or when it is
    /// destroyed itself.
    SCRIPT void SetOwnedSprite(Ref<Sprite> made);
    /// Gives the element the size of the sprite in pixels.
    SCRIPT void SetNativeSize();
    Ref<Texture> get_mainTexture() const override;
    Vector2 get_preferredSize() const override;
    void Paint(const PaintContext& context) const override;

private:
    void PaintRadialFill(const PaintContext& context, const Rect& rect) const;

    Ref<Sprite> ownedSprite;  // created for this image only. Other code may destroy it earlier
};

}  // namespace brawl::engine
