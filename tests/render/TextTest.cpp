/*
 * Lays out short texts and compares widths, line counts, cursor positions and the order of letters
 * with what a reader expects. The fixture's `layout` holds the text of the latest GetTextSize
 * call, so measuring another text replaces what cursor queries refer to. Other tests look at glyph
 * textures, the choice of a fallback font and a drawn frame. The last ones compare a distance
 * field with exact distances and check how pictures are encoded, decoded and saved.
 */
#include "engine/render/TextLayout.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <utility>

#include "engine/render/DistanceField.h"
#include "engine/render/TextRenderer.h"
#include "engine/scene/Application.h"
#include "tests/render/PictureTest.h"

namespace brawl::engine {
namespace {

class TextTest : public PictureTest {
protected:
    // The font is static, so the tests share it, and the file is read once as long as Read leaves
    // a byte count above 0.
    static Ref<Font> GetTestFont() {
        static Font font;
        if (font.get_bytes() == 0) {
            std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", std::ios::binary);
            font.Read(std::string(std::istreambuf_iterator<char>(file), {}));
        }
        return &font;
    }
    // Lays out `text` at size 20; a `maxWidth` of 0 means that lines are not wrapped. The result
    // stays in `layout` for later queries.
    Vector2 GetTextSize(const std::string& text, float maxWidth = 0, bool supportsTags = true) {
        TextStyle style;
        style.font = GetTestFont();
        style.size = 20;
        style.width = maxWidth;
        style.supportsTags = supportsTags;
        layout.SetText(text, style);
        return layout.get_size();
    }
    TextLayout layout;
};

TEST_F(TextTest, ValidTagsTakeNoSpaceAndInvalidTagsAreShown) {
    float plain = GetTextSize("Hello you").x;
    EXPECT_FLOAT_EQ(GetTextSize("Hello <color=#ff0000>you</color>").x, plain);
    EXPECT_FLOAT_EQ(GetTextSize("<b>Hello</b> <i>you</i>").x, plain);
    EXPECT_GT(GetTextSize("Hello <size=40>you</size>").x, plain * 1.2f);
    // With tags switched off, the text is measured as it is written. Equal widths therefore show
    // that the faulty tag is displayed and not swallowed.
    for (const char* text :
         {"Hello you<3", "Hello you<color=#zz>", "Hello you</b>", "Hello <wave>you", "a < b > c and more"})
        EXPECT_FLOAT_EQ(GetTextSize(text).x, GetTextSize(text, 0, false).x) << text;
}

TEST_F(TextTest, LinesAreWrappedAtSpacesToFit) {
    struct Case {
        const char* text;
        float width;
        int lines;
    } cases[] = {
        {"", 0, 1},
        {"one two three four", 0, 1},
        {"one\ntwo", 0, 2},
        {"one two three four", 150, 2},
        {"one\n\ntwo", 0, 3},
        {"Unbreakablelongword", 100, 3},
        {"一二三四五六七八", 0, 1},
        {"no\u200bspaces\u200bat\u200ball", 120, 2},
        {"가나다 라마바 사아자", 100, 3},
    };
    for (const Case& now : cases) {
        Vector2 size = GetTextSize(now.text, now.width);
        EXPECT_EQ(layout.get_lineCount(), now.lines) << now.text;
        if (now.width > 0) {
            EXPECT_LE(size.x, now.width) << now.text;
        }
    }
}

TEST_F(TextTest, FrenchPunctuationStaysBesideItsWord) {
    for (const char* text : {"Hello you ?", "Hello you »", "Hello « you"}) {
        // Cuts the text at its last space: "Hello you ?" becomes "Hello you", and "Hello « you"
        // becomes "Hello «".
        const std::string beginning(text, std::string_view(text).rfind(' '));
        const float width = GetTextSize(beginning).x;
        // The limit has room for `beginning` but not for the rest. A break at the last space would
        // give a line as wide as `width`, so a smaller result means that the break came after
        // "Hello".
        EXPECT_LT(GetTextSize(text, width + 1).x, width) << text << " must be wrapped after the first word";
    }
}

TEST_F(TextTest, AlignmentSetsTheStartOfLines) {
    TextStyle style;
    style.font = GetTestFont();
    style.width = 200;
    struct Case {
        TextAlignment alignment;
        float room;  // the part of the free space that is on the left of the text
    } cases[] = {{TextAlignment::Left, 0}, {TextAlignment::Center, 0.5f}, {TextAlignment::Right, 1}};
    for (const Case& now : cases) {
        style.alignment = now.alignment;
        layout.SetText("Hi", style);
        // "Hi" has two bytes, so indices 0 and 2 are its ends. If it were 30 wide, 170 of the 200
        // would be free and the centered text would start at 85.
        float written = layout.GetCursorPosition(2).x - layout.GetCursorPosition(0).x;
        EXPECT_NEAR(layout.GetCursorPosition(0).x, now.room * (style.width - written), 0.5f) << now.room;
    }
}

TEST_F(TextTest, TheTextCursorStandsAtItsCharacter) {
    GetTextSize("Grüße");
    EXPECT_EQ(layout.FindCursorIndex(layout.GetCursorPosition(0)), 0u);
    // ü takes bytes 2 and 3 and ß takes 4 and 5, so index 4 lies between them and index 7 is the
    // end of the text.
    EXPECT_EQ(layout.FindCursorIndex(layout.GetCursorPosition(4)), 4u)
        << "the cursor must stand after the ü, which has two bytes";
    EXPECT_FLOAT_EQ(layout.GetCursorPosition(7).x, layout.get_size().x);
}

// The first letter decides the direction of its paragraph, and "\n" begins a new one. "ab CD 12:30
// E!" runs from left to right, so its Hebrew part is reversed as a whole while 12:30 keeps the
// order of its digits.
TEST_F(TextTest, ArabicAndHebrewWordsFollowEachOtherFromRightToLeft) {
    // Capital letters stand for Hebrew letters, because most editors would display the real ones in another order.
    struct Case {
        const char* text;
        float width;
        const char* displayed;  // the same characters from left to right, with "|" between lines
    } cases[] = {
        {"ab cd!", 0, "ab cd!"},
        {"AB CD!", 0, "!DC BA"},
        {"AB cd!", 0, "!cd BA"},
        {"ab CD 12:30 E!", 0, "ab E 12:30 DC!"},
        {"AB [cd] 1.5", 0, "1.5 ]cd[ BA"},  // the font mirrors these brackets
        {"AB <b>CD</b> ef", 0, "ef DC BA"},
        {"A B\nab C", 0, "B A|ab C"},
        {"ab CD EF GH", 80, "ab DC |HG FE"},
        {"AB CD ef gh", 80, " DC BA|ef gh"},
        {"ab\u202e cd A", 0, "ab cd A"},  // contains a character that would reverse the following words
    };
    for (const Case& now : cases) {
        std::string text, letters;  // `letters` contains the letter of the table for each byte of `text`
        for (char letter : std::string_view(now.text)) {
            const bool isHebrew = letter >= 'A' && letter <= 'Z';
            // Builds the UTF-8 form of a Hebrew letter: A becomes the bytes d7 90 and C becomes d7
            // 92. `letters` grows along with `text`, so one byte index works for both.
            text += isHebrew ? std::string{'\xd7', static_cast<char>('\x90' + letter - 'A')} : std::string{letter};
            letters.resize(text.size(), letter);
        }
        GetTextSize(text, now.width);
        std::map<std::pair<float, float>, char> places;  // sorted by line, then from left to right
        // Bytes with an empty range, such as those of tags, are skipped. If both bytes of a Hebrew
        // letter give the same place, the second one overwrites the entry with the same letter.
        for (size_t i = 0; i < text.size(); ++i)
            if (auto [left, right] = layout.GetHorizontalRange(i, i + 1); left < right)
                places[{-layout.GetCursorPosition(i).y, left}] = letters[i];
        std::string displayed;
        // The first line lies at y = 0; with another starting value, a "|" would be put before it.
        float line = 0;
        for (const auto& [place, letter] : places) {
            if (std::exchange(line, place.first) != place.first) displayed += '|';
            displayed += letter;
        }
        EXPECT_EQ(displayed, now.displayed);
    }

    GetTextSize("אב גד Ef");  // each Hebrew letter has two bytes
    auto getX = [&](size_t byteIndex) { return layout.GetCursorPosition(byteIndex).x; };
    // The words begin at bytes 0, 5 and 10. The line starts with Hebrew and so runs from right to
    // left, but positions inside "Ef" still grow from left to right.
    EXPECT_GT(getX(0), getX(5)) << "the first word is on the right of the second one";
    EXPECT_GT(getX(5), getX(10));
    EXPECT_LT(getX(10), getX(11)) << "the letters of the English word are read from left to right";
    EXPECT_EQ(layout.FindCursorIndex(layout.GetCursorPosition(12)), 12u);

    GetTextSize("ab גד");
    // The last letter of the Hebrew word is on its left side. The place nearest to the click would
    // be the start of that word at byte 3, yet the end of the text at byte 7 is wanted.
    EXPECT_EQ(layout.FindCursorIndex({layout.get_size().x + 9, 0}), 7u) << "a click behind the text must find its end";

    GetTextSize("אב ");
    EXPECT_FLOAT_EQ(getX(5), 0) << "the text cursor must not leave a text field after a space";
    GetTextSize("אב גד", 40);
    EXPECT_FLOAT_EQ(getX(4), 0) << "the space at the end of a wrapped line must not indent the line";
}

TEST_F(TextTest, ManyCharactersUseSeveralTexturesWithoutOverlap) {
    struct Place {
        unsigned texture;
        Rect part;
    };
    std::vector<Place> places;
    for (unsigned i = 0; i < 3000; ++i)
        if (const Font::Glyph& glyph = GetTestFont()->GetGlyph(i); glyph.texture)
            places.push_back({glyph.texture, glyph.textureArea});
    ASSERT_GT(places.size(), 2500u);
    EXPECT_NE(places.front().texture, places.back().texture) << "this test needs enough characters for two textures";
    int overlaps = 0;
    // Compares each pair once, since k stays below i. The comparisons are strict, so areas may
    // touch.
    for (size_t i = 0; i < places.size(); ++i)
        for (size_t k = 0; k < i; ++k) {
            const Rect &a = places[i].part, &b = places[k].part;
            overlaps += places[i].texture == places[k].texture && a.x < b.x + b.width && b.x < a.x + a.width &&
                        a.y < b.y + b.height && b.y < a.y + a.height;
        }
    EXPECT_EQ(overlaps, 0);
}

TEST_F(TextTest, OneFontDrawsACharacterWithItsAccents) {
    Ref<Font> first = Font::get_default();
    // The accent U+0301 joins the e into é. The arrow U+20D7 above an x needs another font, which
    // must contain both characters so that the letter and its accent match.
    EXPECT_EQ(first->FindFontFor(U"e\u0301"), first) << "the default font contains é";
    EXPECT_NE(first->FindFontFor(U"x\u20d7"), first);
    EXPECT_TRUE(first->FindFontFor(U"x\u20d7")->ContainsCharacter(U"x\u20d7"));
    EXPECT_TRUE(first->FindFontFor(U"\U0010fffd")) << "some font must draw a box for unknown characters";
}

TEST_F(TextTest, BoldKoreanCharactersKeepTheirGaps) {
    Ref<TextRenderer> text = AddObject("text", {})->AddComponent<TextRenderer>();
    text->text = "<b>롤</b>";  // has seven horizontal strokes
    text->size = 9;
    text->color = {0, 0, 0};
    Loop::RunFrame();
    const Picture picture = TakePicture();
    int strokeCount = 0;
    // Counts changes from light to dark along one column, so a thick stroke counts once. Each ㄹ
    // has three horizontal strokes and ㅗ has one; if bold text filled a gap, two strokes would
    // merge and the count would be lower.
    for (int y = 1; y < kHeight; ++y) {
        auto isDark = [&](int row) { return picture.GetPixel(kWidth / 2 + 15, row).g < 0.5f; };
        strokeCount += isDark(y) && !isDark(y - 1);
    }
    EXPECT_EQ(strokeCount, 7);
}

TEST_F(TextTest, InstalledFontsContainTheWritingSystemsOfPlayers) {
    for (char32_t letter : std::u32string_view(U"Яλאبกनবગਗதతಕമସආកမሰ中あ한"))
        EXPECT_TRUE(Font::get_default()->FindFontFor({&letter, 1})->ContainsCharacter({&letter, 1}))
            << "U+" << std::hex << static_cast<uint32_t>(letter);
}

TEST(DistanceField, KeepsSlantedEdgesStraight) {
    constexpr int kSize = 40, kSpread = 8;
    for (float angle : {0.f, 7.f, 20.f, 45.f, 111.f}) {
        Vector2 out(std::cos(angle / kDegrees), std::sin(angle / kDegrees));
        // Signed distance from a straight edge through (20.4, 19.6), negative inside the shape.
        auto away = [&](float x, float y) { return (x - kSize * 0.51f) * out.x + (y - kSize * 0.49f) * out.y; };
        std::vector<uint8_t> cover(kSize * kSize);
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x) {
                int inside = 0;
                // Samples the pixel at 16 × 16 points. With 128 points inside, the cover is 128 *
                // 255 / 256 = 127.
                for (int part = 0; part < 256; ++part)
                    inside += away(x + (part % 16 + 0.5f) / 16, y + (part / 16 + 0.5f) / 16) < 0;
                // `cover` begins with the top row while y grows upwards, so the rows are written
                // in reverse.
                cover[(kSize - 1 - y) * kSize + x] = static_cast<uint8_t>(inside * 255 / 256);
            }
        DistanceField field(cover.data(), kSize, kSize, kSize, kSpread);
        // Keeps 12 pixels away from the border, where the end of the picture cuts the shape off.
        // That cut acts as a second edge and must stay beyond the spread of 8.
        for (int y = 12; y < kSize - 12; ++y)
            for (int x = 12; x < kSize - 12; ++x) {
                float wanted = -away(x + 0.5f, y + 0.5f);
                // The field has a margin of kSpread pixels, hence the shifted index. The value 128
                // marks the edge: 192 gives (192 - 128) * 8 / 128 = 4 pixels inside.
                float found = (field.values[(y + kSpread) * field.width + x + kSpread] - 128) * kSpread / 128.f;
                // Distances close to the spread are skipped, because a byte ends at 255, which is
                // 7.94 pixels.
                if (std::abs(wanted) > kSpread - 1) continue;
                ASSERT_NEAR(found, wanted, 0.15f) << angle << "° " << x << " " << y;
            }
    }
}

TEST(Picture, StaysTheSameAfterSavingAndLoading) {
    Picture picture(3, 2);
    picture.SetPixel(0, 0, {1, 0, 0});
    picture.SetPixel(2, 1, {0, 0, 1, 0.5f});
    Picture read = Picture::Decode(picture.EncodePng());
    ASSERT_EQ(read.get_width(), 3);
    ASSERT_EQ(read.get_height(), 2);
    EXPECT_EQ(read.GetPixel(0, 0), Color(1, 0, 0));
    EXPECT_NEAR(read.GetPixel(2, 1).a, 0.5f, 0.01f);
    EXPECT_THROW(Picture::Decode("no picture"), std::runtime_error);
}

TEST(Picture, DecodingLimitsTheSizeAndMemoryOfUntrustedFiles) {
    EXPECT_THROW(Picture::Decode(Picture(2049, 1).EncodePng()), std::runtime_error);
    EXPECT_EQ(Sprite::FromPicture(Picture(2048, 2).EncodePng())->get_texture()->get_width(), 2048);
    // The header of this file claims that the picture has a single pixel, but the data contains twelve megabytes.
    std::string small = Picture(1, 1).EncodePng(), large = Picture(2000, 1500).EncodePng();
    // The first 33 bytes of a PNG are its signature (8) and its header chunk (25). The stated size
    // passes the limit here, so decoding must also fail on data that exceeds this size.
    EXPECT_THROW(Picture::Decode(small.substr(0, 33) + large.substr(33)), std::runtime_error);
}

TEST(Picture, CanOnlyBeSavedInThePlayersFolder) {
    Picture picture(3, 2);
    std::string own = Application::get_persistentPath() + "/shots/now.png";
    picture.Save("shots/now.png");
    EXPECT_TRUE(std::filesystem::exists(own));
    picture.Save(own);
    // "shots/../../now.png" begins inside the folder but leaves it, and settings.json is refused
    // although it would stay inside.
    for (const char* name : {"/tmp/now.png", "../now.png", "shots/../../now.png", "settings.json", ""})
        EXPECT_THROW(picture.Save(name), std::runtime_error) << name;
}

}  // namespace
}  // namespace brawl::engine
