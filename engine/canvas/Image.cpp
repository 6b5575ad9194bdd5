/*
 * Draws an image either from a sprite or, without a sprite or texture, as a box with rounded
 * corners, an outline and a shadow. `Paint` settles the rectangle and colors first, then hands
 * over to one painter call: a box, a nine-slice, a picture, or the triangles of `PaintRadialFill`.
 * Straight fills go through `GetFilledPart`, which crops the rectangle. Only sprites passed to
 * `SetOwnedSprite` are deleted here; one assigned directly to `sprite` is just shown.
 */
#include "engine/canvas/Image.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

namespace {

// Returns the part of a rectangle that is visible with this fill amount.
Rect GetFilledPart(Rect rect, Image::Fill fill, float amount) {
    // Left and Down first move the start of the rectangle, then fall through to shrink it, so the
    // far end stays in place. With x = 0, width = 100 and amount = 0.25, Left gives x = 75 and
    // width = 25, while Right keeps x = 0.
    switch (fill) {
        case Image::Fill::Left: rect.x += rect.width * (1 - amount); [[fallthrough]];
        case Image::Fill::Right: rect.width *= amount; break;
        case Image::Fill::Down: rect.y += rect.height * (1 - amount); [[fallthrough]];
        case Image::Fill::Up: rect.height *= amount; break;
        default: break;
    }
    return rect;
}

}  // namespace

Image::~Image() { delete ownedSprite.get(); }

void Image::SetOwnedSprite(Ref<Sprite> newSprite) {
    // Without this check, passing the current sprite again would delete it and then go on showing
    // it.
    if (newSprite == ownedSprite) return;
    delete ownedSprite.get();
    ownedSprite = sprite = newSprite;
}

void Image::ResizeToSprite() {
    if (sprite)
        if (Ref<Rectangle> rectangle = get_rectangle()) rectangle->set_size(get_preferredSize());
}

Ref<Texture> Image::get_mainTexture() const { return sprite ? sprite->get_texture() : nullptr; }

Vector2 Image::get_preferredSize() const {
    if (!sprite) return {-1, -1};
    return {sprite->get_part().width, sprite->get_part().height};
}

void Image::Paint(const PaintContext& context) const {
    float amount = Clamp01(fillAmount);
    // `fillAmount` has no effect on a Whole image, so that one is drawn even at 0.
    if (fill != Fill::Whole && amount <= 0) return;
    Rect rect = context.rect;
    ShapeStyle style{.color = context.Apply(color),
                     .lowColor = lowColor.a > 0 ? context.Apply(lowColor) : Color(0, 0, 0, 0)};

    if (!sprite || !sprite->get_texture()) {
        float unit = context.get_unit();
        // The shadow is painted first, so that the box covers it. Its offset follows `up` and
        // therefore turns with the element.
        if (shadow > 0) {
            RotatedRect shadowRect = context.ToPixelRectangle(rect);
            shadowRect.center = shadowRect.center - context.up * shadow;
            Color shadowColor = context.Apply({0, 0, 0, 0.25f * color.a});
            context.painter.DrawBox(
                shadowRect, corner * unit,
                {.color = shadowColor, .outlineColor = shadowColor, .outline = outline * unit, .softness = 2});
        }
        style.outline = outline * unit;
        style.outlineColor = context.Apply(outlineColor);
        // At a full amount, Around continues to the normal box, which has the outline and rounded
        // corners.
        if (fill == Fill::Around && amount < 1) return PaintRadialFill(context, rect);
        context.painter.DrawBox(context.ToPixelRectangle(GetFilledPart(rect, fill, fill == Fill::Whole ? 1 : amount)),
                                corner * unit, style);
        return;
    }

    const Texture& texture = *sprite->get_texture();
    Rect spritePart = sprite->get_part();
    // Fits the sprite into the rectangle and centers it. A 50 x 50 sprite in a 200 x 100 rectangle
    // gets scale min(4, 2) = 2, so it becomes 100 x 100 and moves 50 to the right. The size check
    // prevents a division by zero.
    if (preserveAspect && spritePart.width > 0 && spritePart.height > 0) {
        float scale = std::min(rect.width / spritePart.width, rect.height / spritePart.height);
        Vector2 size(spritePart.width * scale, spritePart.height * scale);
        rect = {rect.x + (rect.width - size.x) / 2, rect.y + (rect.height - size.y) / 2, size.x, size.y};
    }
    if (fill == Fill::Around && amount < 1) return PaintRadialFill(context, rect);
    // Only a Whole image keeps its border unstretched. A partly filled one is cropped as a plain
    // picture below.
    if (sprite->border != Vector4() && fill == Fill::Whole) {
        Vector2 low = context.ToPixelPosition({rect.x, rect.y});
        context.painter.DrawNineSlice({low.x, low.y, rect.width * context.right.x, rect.height * context.up.y}, texture,
                                      sprite->get_part(), sprite->border, context.get_unit(), style);
        return;
    }
    Rect textureArea = sprite->get_textureArea();
    // Both rectangles lose the same fraction, so the picture is cut off and not squashed.
    if (fill != Fill::Whole) {
        rect = GetFilledPart(rect, fill, amount);
        textureArea = GetFilledPart(textureArea, fill, amount);
    }
    context.painter.DrawPicture(context.ToPixelRectangle(rect), texture, textureArea, style,
                                corner * context.get_unit());
}

// Draws the visible part of an image with `Fill::Around`. It consists of triangles around the center, clockwise from
// the top.
void Image::PaintRadialFill(const PaintContext& context, const Rect& rect) const {
    // The center plus at most 33 points on the edge, for steps 0 to 32.
    constexpr int kMaxCorners = 34;
    Painter::Corner corners[kMaxCorners];
    Vector2 positions[kMaxCorners];
    uint32_t triangles[kMaxCorners * 3];
    uint32_t cornerCount = 0, indexCount = 0;
    Rect textureArea = sprite ? sprite->get_textureArea() : Rect(0, 0, 1, 1);
    uint32_t packedColor = Painter::Pack(context.Apply(color));
    auto addCorner = [&](float x, float y) {  // relative to the center, from -1 to 1
        float u = (x + 1) / 2, v = (y + 1) / 2;
        Vector2 position = context.ToPixelPosition({rect.x + rect.width * u, rect.y + rect.height * v});
        positions[cornerCount] = position;
        corners[cornerCount++] = {
            position, {textureArea.x + textureArea.width * u, textureArea.y + textureArea.height * v}, packedColor};
    };
    addCorner(0, 0);
    // Without a sprite, a radius of at least half the shorter side makes the outline an ellipse.
    // Otherwise the points lie on the edge of the rectangle.
    bool isRound = !sprite && corner * 2 >= std::min(rect.width, rect.height);
    float end = Clamp01(fillAmount) * 8;  // in eighths of a circle, so that every corner of the rectangle gets a vertex
    for (int step = 0; step <= 32; ++step) {
        float angle = std::min(step / 4.f, end) * 45 / kDegrees;
        // Sine for x and cosine for y start at the top and run clockwise. Dividing by the larger
        // coordinate pushes a point out to the edge: at 45 degrees, (0.71, 0.71) becomes the
        // corner (1, 1).
        float x = std::sin(angle), y = std::cos(angle), edgeDistance = isRound ? 1 : std::max(std::abs(x), std::abs(y));
        addCorner(x / edgeDistance, y / edgeDistance);
        // The last point lies exactly at `end`. For a fill of 0.3, `end` is 2.4, so step 10 (2.5)
        // is limited to 2.4, or 108 degrees, and the loop stops.
        if (step / 4.f >= end) break;
    }
    // Neighboring points on the edge form a triangle with the center, which is corner 0.
    for (uint32_t i = 1; i + 1 < cornerCount; ++i)
        for (uint32_t corner : {0u, i, i + 1}) triangles[indexCount++] = corner;
    if (sprite && sprite->get_texture())
        context.painter.DrawTriangles({corners, cornerCount}, {triangles, indexCount}, sprite->get_texture().get());
    else  // DrawPolygon also smooths the edges
        context.painter.DrawPolygon({positions, cornerCount}, {triangles, indexCount}, {.color = context.Apply(color)});
}

}  // namespace brawl::engine
