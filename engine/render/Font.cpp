#include "engine/render/Font.h"

#include <epoxy/gl.h>
#include <ft2build.h>
#include <hb.h>

#include <cmath>
#include <filesystem>
#include <stdexcept>

#include "engine/assets/ContentSource.h"
#include "engine/render/Window.h"
#include FT_FREETYPE_H
#include FT_MODULE_H

namespace brawl::engine {

namespace {

constexpr int kDrawnSize = 48;       // pixels
constexpr int kSpread = 8;           // pixels around the edge whose distance is kept
constexpr float kLineHeight = 1.2f;  // of the size
constexpr int kTextureSize = 2048;   // room for some thousand characters

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("No font library");
        for (const char* module : {"sdf", "bsdf"}) FT_Property_Set(made, module, "spread", &kSpread);
        return made;
    }();
    return library;
}

// The first one gives the look; the others know more scripts.
const std::vector<Font*>& SystemFonts() {
    static const std::vector<Font*>& fonts = *[] {  // never destroyed: the device may be gone by then
        auto& found = *new std::vector<Font*>;
        for (const char* name : {"opentype/league-spartan/LeagueSpartan-ExtraBold.otf",
                                 "truetype/dejavu/DejaVuSans-Bold.ttf", "truetype/droid/DroidSansFallbackFull.ttf"}) {
            std::filesystem::path file = std::filesystem::path("/usr/share/fonts") / name;
            if (!std::filesystem::exists(file)) continue;
            found.push_back(new Font);
            found.back()->set_name(name);
            found.back()->Read(ReadFile(file));
        }
        if (found.empty()) throw std::runtime_error("No font: install fonts-dejavu-core");
        return &found;
    }();
    return fonts;
}

}  // namespace

Font::~Font() { Release(); }

void Font::Release() {
    if (shaper) hb_font_destroy(shaper);
    if (face) FT_Done_Face(face);
    if (texture && Window::get_open()) glDeleteTextures(1, &texture);
    shaper = nullptr;
    face = nullptr;
    texture = 0;
    penX = penY = rowHeight = 0;
}

void Font::Read(std::string_view bytes) {
    std::string next(bytes);
    FT_Face opened = nullptr;
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(next.data()), static_cast<FT_Long>(next.size()),
                           0, &opened) != 0)
        throw std::runtime_error("not a font");
    FT_Done_Face(opened);

    Release();
    data = std::move(next);
    FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(data.data()), static_cast<FT_Long>(data.size()), 0,
                       &face);
    FT_Set_Pixel_Sizes(face, 0, kDrawnSize);
    // Capitals stand in the middle of a line, in whatever font: words then sit well on buttons, and fonts can be mixed.
    float capitals = 0.7f;
    if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) == 0 && face->glyph->metrics.height > 0)
        capitals = static_cast<float>(face->glyph->metrics.horiBearingY) / face->units_per_EM;
    ascent = (kLineHeight + capitals) / 2;
    glyphs.assign(face->num_glyphs, {});

    hb_blob_t* blob =
        hb_blob_create(data.data(), static_cast<unsigned>(data.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* shapes = hb_face_create(blob, 0);
    shaper = hb_font_create(shapes);
    hb_font_set_scale(shaper, 1 << 16, 1 << 16);
    hb_face_destroy(shapes);
    hb_blob_destroy(blob);
}

Ref<Font> Font::get_default() { return SystemFonts().front(); }

Ref<Font> Font::FindFor(uint32_t character) {
    if (Has(character)) return this;
    for (Font* font : SystemFonts())
        if (font->Has(character)) return font;
    return this;
}

bool Font::Has(uint32_t character) const { return face && FT_Get_Char_Index(face, character) != 0; }

int Font::GetAdvance(int character, int size) const {
    hb_codepoint_t glyph = 0;
    if (!shaper || !hb_font_get_nominal_glyph(shaper, static_cast<hb_codepoint_t>(character), &glyph)) return 0;
    return static_cast<int>(std::lround(hb_font_get_glyph_h_advance(shaper, glyph) / 65536.f * size));
}

float Font::get_lineHeight() { return kLineHeight; }

float Font::get_range() { return 2.f * kSpread / kDrawnSize; }

const Font::Glyph& Font::GetGlyph(unsigned index) {
    static const Glyph kNone;
    if (index >= glyphs.size()) return kNone;
    Glyph& glyph = glyphs[index];
    if (!glyph.drawn) Draw(index, glyph);
    return glyph;
}

void Font::Draw(unsigned index, Glyph& glyph) {
    glyph.drawn = true;
    // By way of a common picture: the distances from an outline go wrong where its parts overlap.
    if (FT_Load_Glyph(face, index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 || face->glyph->outline.n_points == 0 ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0 ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_SDF) != 0)
        return;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);

    if (!texture) {
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        std::vector<uint8_t> empty(size_t(kTextureSize) * kTextureSize);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, kTextureSize, kTextureSize, 0, GL_RED, GL_UNSIGNED_BYTE, empty.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    if (penX + width + 1 > kTextureSize) {
        penX = 0;
        penY += rowHeight + 1;
        rowHeight = 0;
    }
    if (penY + height + 1 > kTextureSize) {
        // Full: begin again. Whatever is on the screen is drawn anew from the next frame on.
        for (Glyph& other : glyphs) other.drawn = false;
        glyph.drawn = true;
        penX = penY = rowHeight = 0;
    }
    std::vector<uint8_t> rows(size_t(width) * height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) rows[size_t(height - 1 - y) * width + x] = bitmap.buffer[y * bitmap.pitch + x];
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, penX, penY, width, height, GL_RED, GL_UNSIGNED_BYTE, rows.data());

    constexpr float kOne = 1.f / kDrawnSize, kPart = 1.f / kTextureSize;
    glyph.box = {face->glyph->bitmap_left * kOne, (face->glyph->bitmap_top - height) * kOne, width * kOne,
                 height * kOne};
    glyph.part = {penX * kPart, penY * kPart, width * kPart, height * kPart};
    penX += width + 1;
    rowHeight = std::max(rowHeight, height);
}

}  // namespace brawl::engine
