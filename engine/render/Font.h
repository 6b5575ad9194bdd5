#pragma once
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

struct FT_FaceRec_;
struct hb_blob_t;
struct hb_font_t;
struct hb_language_impl_t;

namespace brawl::engine {

/// A font. Each character is rendered once into a texture that contains the distances from its edge, see
/// `DistanceField`. It can then be drawn in any size and with an outline. Measurements are fractions of the font size,
/// unless they are in pixels.
class SCRIPT Font : public Asset {
public:
    SCRIPT Font() = default;
    ~Font() override;

    /// Loads a TrueType or OpenType file.
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override;

    /// Returns the font for texts that don't specify one. Throws an exception if no suitable font is installed.
    static Ref<Font> get_default();
    /// Returns this font if it contains the character with all its accents. Otherwise returns the first installed font
    /// that does. Characters that no font contains are drawn as a box.
    Ref<Font> FindFontFor(std::u32string_view character);

    /// Sets the language of the displayed texts, for example "ja" or "zh-Hant". Chinese, Japanese and Korean share
    /// characters, but write them differently.
    SCRIPT static void set_language(const std::string& tag);
    static const hb_language_impl_t* get_language();

    float get_ascent() const { return ascent; }
    static float get_lineHeight();
    bool ContainsCharacter(std::u32string_view character) const;
    /// Returns the width of a character in whole pixels, including the space before the next character. Returns 0 if
    /// the font doesn't contain the character.
    SCRIPT int GetCharacterWidth(int character, int fontSize) const;
    /// Returns the width of a line of text in pixels. Characters that this font doesn't contain are measured in another
    /// font.
    SCRIPT int MeasureTextWidth(std::string_view text, int fontSize);

    struct Glyph {
        Rect bounds;           ///< position relative to the pen, and size, in fractions of the font size
        Rect textureArea;      ///< position and size in the texture, from 0 to 1
        unsigned texture = 0;  ///< 0: the character is invisible, for example a space
        bool isRendered = false;
    };
    const Glyph& GetGlyph(unsigned glyphIndex);
    /// Returns the range of distances that a texture can contain, as a fraction of the font size.
    static float get_distanceRange();
    hb_font_t* get_shaper() const { return shaper; }

private:
    /// Opens a font from the list `kInstalled`. Returns null if it isn't installed.
    static Font* OpenInstalledFont(size_t listIndex);
    void OpenFace(hb_blob_t* file, unsigned faceIndex);
    void RenderGlyph(unsigned glyphIndex, Glyph& glyph);
    void ReleaseFontData();

    hb_blob_t* data = nullptr;
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaper = nullptr;
    float ascent = 0;
    std::vector<Glyph> glyphs;
    std::vector<unsigned> textures;  // new characters go into the last texture; if it is full, another one is created
    int penX = 0, penY = 0, rowHeight = 0;  // position of the next character in the last texture
};

}  // namespace brawl::engine
