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

/// A typeface. Each character is drawn once, as distances from its edge, and then serves every size and outline.
/// Measures are fractions of the text's size.
class SCRIPT Font : public Asset {
public:
    SCRIPT Font() = default;
    ~Font() override;

    /// TrueType or OpenType.
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override;

    /// Of text that names none.
    static Ref<Font> get_default();
    /// This one, or the first of the machine's fonts that has a letter with all its accents. What no font has is drawn
    /// as a box.
    Ref<Font> FindFor(std::u32string_view letter);

    /// What players read, as "ja" or "zh-Hant": Chinese, Japanese and Korean share characters, but write them
    /// differently.
    SCRIPT static void set_language(const std::string& tag);
    static const hb_language_impl_t* get_language();

    float get_ascent() const { return ascent; }
    static float get_lineHeight();
    bool Has(std::u32string_view letter) const;
    /// Whole pixels to the next character at a text size.
    SCRIPT int GetAdvance(int character, int size) const;
    /// The same for a whole line, with other fonts for what this one lacks.
    SCRIPT int MeasureText(std::string_view text, int size);

    struct Glyph {
        Rect box;              ///< around the pen's place, in fractions of the size
        Rect part;             ///< in the texture
        unsigned texture = 0;  ///< 0 = there is nothing to see
        bool drawn = false;
    };
    const Glyph& GetGlyph(unsigned index);
    /// How much of the text's size the texture's values span.
    static float get_range();
    hb_font_t* get_shaper() const { return shaper; }

private:
    /// None when the machine doesn't have it.
    static Font* OpenInstalled(size_t index);
    void Open(hb_blob_t* file, unsigned face);
    void Draw(unsigned index, Glyph& glyph);
    void Release();

    hb_blob_t* data = nullptr;
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaper = nullptr;
    float ascent = 0;
    std::vector<Glyph> glyphs;
    std::vector<unsigned> textures;         // when one is full, another one follows
    int penX = 0, penY = 0, rowHeight = 0;  // where the next character goes in the last texture
};

}  // namespace brawl::engine
