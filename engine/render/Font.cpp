#include "engine/render/Font.h"

#include <epoxy/gl.h>
#include <ft2build.h>
#include <hb.h>

#include <cmath>
#include <stdexcept>
#include <string>

#include "engine/render/DistanceField.h"
#include "engine/render/Window.h"
#include "engine/types/Unicode.h"
#include FT_FREETYPE_H

namespace brawl::engine {

namespace {

constexpr int kRenderedFontSize = 48;  // font size in pixels at which characters are rendered
constexpr int kSpread = 8;             // distances up to this number of pixels from the edge are stored
constexpr float kLineHeight = 1.2f;    // multiple of the font size
constexpr int kTextureSize = 2048;     // width and height in pixels

FT_Library GetFreeType() {
    static FT_Library library = [] {
        FT_Library newLibrary = nullptr;
        if (FT_Init_FreeType(&newLibrary) != 0) throw std::runtime_error("can't start the font library FreeType");
        return newLibrary;
    }();
    return library;
}

// The first font is the default. The others contain the characters of more writing systems.
constexpr struct {
    const char* file;
    unsigned face;  // index of the font in its file, because some files contain several fonts
} kInstalled[] = {
    {"opentype/league-spartan/LeagueSpartan-ExtraBold.otf", 0},
    {"truetype/dejavu/DejaVuSans-Bold.ttf", 0},
    {"truetype/noto/NotoSansThai-Bold.ttf", 0},
    // This entry contains simplified Chinese characters. For other languages, the font itself chooses different forms.
    {"opentype/noto/NotoSansCJK-Bold.ttc", 2},
    {"truetype/ancient-scripts/Symbola_hint.ttf", 0},
    {"truetype/noto/NotoSansDevanagari-Bold.ttf", 0},
    {"truetype/noto/NotoSansBengali-Bold.ttf", 0},
    {"truetype/noto/NotoSansGujarati-Bold.ttf", 0},
    {"truetype/noto/NotoSansGurmukhi-Bold.ttf", 0},
    {"truetype/noto/NotoSansTamil-Bold.ttf", 0},
    {"truetype/noto/NotoSansTelugu-Bold.ttf", 0},
    {"truetype/noto/NotoSansKannada-Bold.ttf", 0},
    {"truetype/noto/NotoSansMalayalam-Bold.ttf", 0},
    {"truetype/noto/NotoSansOriya-Bold.ttf", 0},
    {"truetype/noto/NotoSansSinhala-Bold.ttf", 0},
    {"truetype/noto/NotoSansKhmer-Bold.ttf", 0},
    {"truetype/noto/NotoSansMyanmar-Bold.ttf", 0},
    {"truetype/noto/NotoSansEthiopic-Bold.ttf", 0},
};

constexpr size_t kBoxes = 1;  // index of a font that draws a box for unknown characters; the first font draws nothing

const hb_language_impl_t* language = nullptr;

}  // namespace

Font* Font::OpenInstalledFont(size_t listIndex) {
    static struct {
        Font* font = nullptr;  // never destroyed, because OpenGL may be closed earlier
        bool isTried = false;
    } fonts[std::size(kInstalled)];
    auto& [font, isTried] = fonts[listIndex];
    if (isTried) return font;
    isTried = true;
    // The file is mapped to memory instead of being read completely, so a large font opens as fast as a small one.
    std::string path = std::string("/usr/share/fonts/") + kInstalled[listIndex].file;
    hb_blob_t* file = hb_blob_create_from_file_or_fail(path.c_str());
    if (!file) return nullptr;
    font = new Font;
    font->set_name(kInstalled[listIndex].file);
    font->OpenFace(file, kInstalled[listIndex].face);
    return font;
}

Font::~Font() { ReleaseFontData(); }

void Font::ReleaseFontData() {
    if (shaper) hb_font_destroy(shaper);
    if (face) FT_Done_Face(face);
    if (data) hb_blob_destroy(data);
    if (!textures.empty() && Window::get_isOpen()) glDeleteTextures(static_cast<int>(textures.size()), textures.data());
    shaper = nullptr;
    face = nullptr;
    data = nullptr;
    textures.clear();
}

void Font::Read(std::string_view bytes) {
    OpenFace(
        hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr),
        0);
}

void Font::OpenFace(hb_blob_t* file, unsigned faceIndex) {
    unsigned length;
    const char* bytes = hb_blob_get_data(file, &length);
    FT_Face opened = nullptr;
    if (FT_New_Memory_Face(GetFreeType(), reinterpret_cast<const FT_Byte*>(bytes), length, faceIndex, &opened) != 0) {
        hb_blob_destroy(file);
        throw std::runtime_error("this is neither a TrueType nor an OpenType font");
    }
    ReleaseFontData();
    data = file;
    face = opened;
    FT_Set_Pixel_Sizes(face, 0, kRenderedFontSize);
    // Center capital letters vertically in the line. This way, text is centered on buttons, and different fonts can be
    // mixed in a line.
    float capitalHeight = 0.7f;
    if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) == 0 && face->glyph->metrics.height > 0)
        capitalHeight = static_cast<float>(face->glyph->metrics.horiBearingY) / face->units_per_EM;
    ascent = (kLineHeight + capitalHeight) / 2;
    glyphs.assign(face->num_glyphs, {});

    hb_face_t* shapingFace = hb_face_create(data, faceIndex);
    shaper = hb_font_create(shapingFace);
    hb_font_set_scale(shaper, 1 << 16, 1 << 16);
    hb_face_destroy(shapingFace);
}

size_t Font::get_bytes() const { return data ? hb_blob_get_length(data) : 0; }

Ref<Font> Font::get_default() {
    for (size_t i = 0; i < std::size(kInstalled); ++i)
        if (Font* font = OpenInstalledFont(i)) return font;
    throw std::runtime_error("can't find a font; install the package fonts-dejavu-core");
}

Ref<Font> Font::FindFontFor(std::u32string_view character) {
    if (ContainsCharacter(character)) return this;
    for (size_t i = 0; i < std::size(kInstalled); ++i)
        if (Font* font = OpenInstalledFont(i); font && font->ContainsCharacter(character)) return font;
    if (character.size() > 1) return FindFontFor(character.substr(0, 1));  // no font contains the accents, so omit them
    Font* boxes = OpenInstalledFont(kBoxes);
    return boxes ? boxes : this;
}

bool Font::ContainsCharacter(std::u32string_view character) const {
    if (!face || character.empty()) return false;
    hb_unicode_funcs_t* unicode = hb_unicode_funcs_get_default();
    hb_codepoint_t combined = character[0];
    for (hb_codepoint_t accent : character.substr(1)) {
        if (hb_codepoint_t composed; hb_unicode_compose(unicode, combined, accent, &composed))
            combined = composed;
        else if (!FT_Get_Char_Index(face, accent))
            return false;
    }
    return FT_Get_Char_Index(face, combined) != 0;
}

void Font::set_language(const std::string& tag) { language = hb_language_from_string(tag.c_str(), -1); }

const hb_language_impl_t* Font::get_language() { return language; }

int Font::GetCharacterWidth(int character, int fontSize) const {
    hb_codepoint_t glyph = 0;
    if (!shaper || !hb_font_get_nominal_glyph(shaper, static_cast<hb_codepoint_t>(character), &glyph)) return 0;
    return static_cast<int>(std::lround(hb_font_get_glyph_h_advance(shaper, glyph) / 65536.f * fontSize));
}

int Font::MeasureTextWidth(std::string_view text, int fontSize) {
    int width = 0;
    for (size_t index = 0; index < text.size();) {
        char32_t character = ReadUtf8Character(text, index);
        width += FindFontFor({&character, 1})->GetCharacterWidth(static_cast<int>(character), fontSize);
    }
    return width;
}

float Font::get_lineHeight() { return kLineHeight; }

float Font::get_distanceRange() { return 2.f * kSpread / kRenderedFontSize; }

const Font::Glyph& Font::GetGlyph(unsigned glyphIndex) {
    static const Glyph kNone;
    if (glyphIndex >= glyphs.size()) return kNone;
    Glyph& glyph = glyphs[glyphIndex];
    if (!glyph.isRendered) RenderGlyph(glyphIndex, glyph);
    return glyph;
}

void Font::RenderGlyph(unsigned glyphIndex, Glyph& glyph) {
    glyph.isRendered = true;
    if (FT_Load_Glyph(face, glyphIndex, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        face->glyph->outline.n_points == 0 || FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
        return;
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    // Don't use FreeType's own distance fields. They take twenty times as long, so that each new character would stop
    // the game for a moment.
    DistanceField field(bitmap.buffer, static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), bitmap.pitch,
                        kSpread);

    if (penX + field.width > kTextureSize) {
        penX = 0;
        penY += rowHeight;
        rowHeight = 0;
    }
    if (textures.empty() || penY + field.height > kTextureSize) {
        textures.push_back(0);
        penX = penY = rowHeight = 0;
        glGenTextures(1, &textures.back());
        glBindTexture(GL_TEXTURE_2D, textures.back());
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, kTextureSize, kTextureSize, 0, GL_RED, GL_UNSIGNED_BYTE, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    glBindTexture(GL_TEXTURE_2D, textures.back());
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, penX, penY, field.width, field.height, GL_RED, GL_UNSIGNED_BYTE,
                    field.values.data());

    // Leave out half a pixel on each side, because otherwise texture filtering could show parts of the neighboring
    // characters.
    constexpr float kFontSizePerPixel = 1.f / kRenderedFontSize, kTextureSizePerPixel = 1.f / kTextureSize,
                    kInset = 0.5f;
    float width = static_cast<float>(field.width) - 2 * kInset, height = static_cast<float>(field.height) - 2 * kInset;
    float left = static_cast<float>(face->glyph->bitmap_left - kSpread) + kInset;
    float low = static_cast<float>(face->glyph->bitmap_top - kSpread) - static_cast<float>(bitmap.rows) + kInset;
    glyph.bounds = {left * kFontSizePerPixel, low * kFontSizePerPixel, width * kFontSizePerPixel,
                    height * kFontSizePerPixel};
    glyph.textureArea = {(penX + kInset) * kTextureSizePerPixel, (penY + kInset) * kTextureSizePerPixel,
                         width * kTextureSizePerPixel, height * kTextureSizePerPixel};
    glyph.texture = textures.back();
    penX += field.width;
    rowHeight = std::max(rowHeight, field.height);
}

}  // namespace brawl::engine
