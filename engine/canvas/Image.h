#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/render/Texture.h"

namespace brawl::engine {

/// A picture, or a plain plate with round corners when it has none. A sprite with a border keeps its edges at their
/// size.
class SCRIPT Image : public Graphic, public Sized {
public:
    enum class Fill { Whole, Right, Up, Left, Down, Around };

    SCRIPT Ref<Sprite> sprite;
    SCRIPT bool preserveAspect = false;
    Fill fill = Fill::Whole;  ///< the way in which `fillAmount` grows; Around: clockwise from the top
    SCRIPT float fillAmount = 1;

    // --- Of the plain plate, in canvas units
    float corner = 0;
    SCRIPT Color lowColor{0, 0, 0, 0};  ///< at the lower edge; transparent: the same
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;
    float shadow = 0;  ///< how far below it falls

    ~Image() override;
    /// Shows a sprite that was made for this place alone. It goes when another one takes its place, or the image goes.
    SCRIPT void ShowOwn(Ref<Sprite> made);
    /// The element takes the picture's size.
    SCRIPT void SetNativeSize();
    Ref<Texture> get_mainTexture() const override;
    Vector2 get_preferredSize() const override;
    void Paint(const Sheet& sheet) const override;

private:
    void PaintAround(const Sheet& sheet, const Rect& rect) const;

    Ref<Sprite> own;  // others may destroy it before
};

}  // namespace brawl::engine
