#include "engine/canvas/Image.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

namespace {

// The part of a rectangle that an amount fills.
Rect Filled(Rect rect, Image::Fill fill, float amount) {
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

Image::~Image() { delete own.get(); }

void Image::ShowOwn(Ref<Sprite> made) {
    if (made == own) return;
    delete own.get();
    own = sprite = made;
}

void Image::SetNativeSize() {
    if (sprite)
        if (Ref<Rectangle> rectangle = get_rectangle()) rectangle->set_size(get_preferredSize());
}

Ref<Texture> Image::get_mainTexture() const { return sprite ? sprite->get_texture() : nullptr; }

Vector2 Image::get_preferredSize() const {
    if (!sprite) return {-1, -1};
    return {sprite->get_part().width, sprite->get_part().height};
}

void Image::Paint(const Sheet& sheet) const {
    float amount = Clamp01(fillAmount);
    if (fill != Fill::Whole && amount <= 0) return;
    Rect rect = sheet.rect;
    Look look{.color = sheet.Apply(color), .lowColor = lowColor.a > 0 ? sheet.Apply(lowColor) : Color(0, 0, 0, 0)};

    if (!sprite || !sprite->get_texture()) {
        float unit = sheet.get_unit();
        if (shadow > 0) {
            Frame below = sheet.ToFrame(rect);
            below.centre = below.centre - sheet.up * shadow;
            Color dark = sheet.Apply({0, 0, 0, 0.25f * color.a});
            sheet.painter.Box(below, corner * unit,
                              {.color = dark, .outlineColor = dark, .outline = outline * unit, .softness = 2});
        }
        look.outline = outline * unit;
        look.outlineColor = sheet.Apply(outlineColor);
        if (fill == Fill::Around && amount < 1) return PaintAround(sheet, rect);
        sheet.painter.Box(sheet.ToFrame(Filled(rect, fill, fill == Fill::Whole ? 1 : amount)), corner * unit, look);
        return;
    }

    const Texture& texture = *sprite->get_texture();
    Rect part = sprite->get_part();
    if (preserveAspect && part.width > 0 && part.height > 0) {
        float scale = std::min(rect.width / part.width, rect.height / part.height);
        Vector2 size(part.width * scale, part.height * scale);
        rect = {rect.x + (rect.width - size.x) / 2, rect.y + (rect.height - size.y) / 2, size.x, size.y};
    }
    if (fill == Fill::Around && amount < 1) return PaintAround(sheet, rect);
    if (sprite->border != Vector4() && fill == Fill::Whole) {
        Vector2 low = sheet.ToPixel({rect.x, rect.y});
        sheet.painter.NineSlice({low.x, low.y, rect.width * sheet.right.x, rect.height * sheet.up.y}, texture,
                                sprite->get_part(), sprite->border, sheet.get_unit(), look);
        return;
    }
    Rect fractions = sprite->get_fractions();
    if (fill != Fill::Whole) {
        rect = Filled(rect, fill, amount);
        fractions = Filled(fractions, fill, amount);
    }
    sheet.painter.Picture(sheet.ToFrame(rect), texture, fractions, look, corner * sheet.get_unit());
}

// A fan of triangles from the middle to the edge, clockwise from the top.
void Image::PaintAround(const Sheet& sheet, const Rect& rect) const {
    constexpr int kMost = 34;
    Painter::Corner corners[kMost];
    uint32_t triangles[kMost * 3];
    uint32_t count = 0, used = 0;
    Rect fractions = sprite ? sprite->get_fractions() : Rect(0, 0, 1, 1);
    uint32_t packed = Painter::Pack(sheet.Apply(color));
    auto add = [&](float x, float y) {  // from the middle, -1 to 1
        float u = (x + 1) / 2, v = (y + 1) / 2;
        corners[count++] = {sheet.ToPixel({rect.x + rect.width * u, rect.y + rect.height * v}),
                            {fractions.x + fractions.width * u, fractions.y + fractions.height * v},
                            packed};
    };
    add(0, 0);
    bool isRound = !sprite && corner * 2 >= std::min(rect.width, rect.height);
    float end = Clamp01(fillAmount) * 8;  // eighths, so that every corner of the rectangle gets a point
    for (int step = 0; step <= 32; ++step) {
        float angle = std::min(step / 4.f, end) * 45 / kDegrees;
        float x = std::sin(angle), y = std::cos(angle), reach = isRound ? 1 : std::max(std::abs(x), std::abs(y));
        add(x / reach, y / reach);
        if (step / 4.f >= end) break;
    }
    for (uint32_t i = 1; i + 1 < count; ++i)
        for (uint32_t corner : {0u, i, i + 1}) triangles[used++] = corner;
    sheet.painter.Triangles({corners, count}, {triangles, used},
                            sprite && sprite->get_texture() ? sprite->get_texture().get() : nullptr);
}

}  // namespace brawl::engine
