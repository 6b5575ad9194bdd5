#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace brawl::engine {

/// A typeface. Each character is drawn once, as distances from its edge, and then serves every size and outline.
/// Measures are fractions of the text's size.
class SCRIPT Font : public Asset {
public:
    SCRIPT Font() = default;
    ~Font() override;

    /// TrueType or OpenType.
    void Read(std::string_view bytes) override;
    size_t get_bytes() const override { return data.size(); }

    /// Of text that names none.
    static Ref<Font> get_default();
    /// This one, or the first of the machine's fonts that has the character.
    Ref<Font> FindFor(uint32_t character);

    float get_ascent() const { return ascent; }
    static float get_lineHeight();
    bool Has(uint32_t character) const;
    /// Whole pixels to the next character at a text size.
    SCRIPT int GetAdvance(int character, int size) const;

    struct Glyph {
        Rect box;   ///< around the pen's place, in fractions of the size
        Rect part;  ///< in the texture
        bool drawn = false;
    };
    const Glyph& GetGlyph(unsigned index);
    unsigned get_texture() const { return texture; }
    /// How much of the text's size the texture's values span.
    static float get_range();
    hb_font_t* get_shaper() const { return shaper; }

private:
    void Draw(unsigned index, Glyph& glyph);
    void Release();

    std::string data;
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaper = nullptr;
    float ascent = 0;
    std::vector<Glyph> glyphs;
    unsigned texture = 0;
    int penX = 0, penY = 0, rowHeight = 0;  // where the next character goes in the texture
};

}  // namespace brawl::engine
