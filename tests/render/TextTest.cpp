#include "engine/render/TextLayout.h"

#include <fstream>
#include <iterator>

#include "tests/render/Stage.h"

namespace brawl::engine {
namespace {

class TextTest : public Stage {
protected:
    static Ref<Font> Plain() {
        static Font font;
        if (font.get_bytes() == 0) {
            std::ifstream file("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf", std::ios::binary);
            font.Read(std::string(std::istreambuf_iterator<char>(file), {}));
        }
        return &font;
    }
    Vector2 Measure(const std::string& text, float width = 0, bool rich = true) {
        TextStyle style;
        style.font = Plain();
        style.size = 20;
        style.width = width;
        style.rich = rich;
        layout.Set(text, style);
        return layout.get_size();
    }
    TextLayout layout;
};

TEST_F(TextTest, TagsTakeNoRoomUnlessTheyAreNone) {
    float plain = Measure("Hello you").x;
    EXPECT_FLOAT_EQ(Measure("Hello <color=#ff0000>you</color>").x, plain);
    EXPECT_FLOAT_EQ(Measure("<b>Hello</b> <i>you</i>").x, plain);
    EXPECT_GT(Measure("Hello <size=40>you</size>").x, plain * 1.2f);
    for (const char* text :
         {"Hello you<3", "Hello you<color=#zz>", "Hello you</b>", "Hello <wave>you", "a < b > c and more"})
        EXPECT_FLOAT_EQ(Measure(text).x, Measure(text, 0, false).x) << text;
}

TEST_F(TextTest, LinesBreakAtSpacesAndFit) {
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
    };
    for (const Case& now : cases) {
        Vector2 size = Measure(now.text, now.width);
        EXPECT_EQ(layout.get_lineCount(), now.lines) << now.text;
        if (now.width > 0) {
            EXPECT_LE(size.x, now.width) << now.text;
        }
    }
}

TEST_F(TextTest, TheMarkStandsWhereTheCharacterIs) {
    Measure("Grüße");
    EXPECT_EQ(layout.FindCharacter(layout.GetCaret(0)), 0u);
    EXPECT_EQ(layout.FindCharacter(layout.GetCaret(4)), 4u) << "after the ü, which has two bytes";
    EXPECT_FLOAT_EQ(layout.GetCaret(7).x, layout.get_size().x);
}

TEST(Picture, SurvivesItsFile) {
    Picture picture(3, 2);
    picture.SetPixel(0, 0, {1, 0, 0});
    picture.SetPixel(2, 1, {0, 0, 1, 0.5f});
    Picture read = Picture::Decode(picture.EncodePng());
    ASSERT_EQ(read.get_width(), 3);
    ASSERT_EQ(read.get_height(), 2);
    EXPECT_EQ(read.GetPixel(0, 0), Color(1, 0, 0));
    EXPECT_NEAR(read.GetPixel(2, 1).a, 0.5f, 0.01f);
    EXPECT_THROW(Picture::Decode("no picture"), std::runtime_error);
    EXPECT_THROW(picture.Save("/nowhere/at/all.png"), std::runtime_error);
}

}  // namespace
}  // namespace brawl::engine
