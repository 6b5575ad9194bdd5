// Checks the translations of the social panels, the menus, and the signs in the arenas. The texts of the panels and
// signs must exist in all languages. All translations must contain the same placeholders as the original text.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <regex>

#include "engine/render/TextLayout.h"

namespace brawl::engine {
namespace {

const char* const kLanguages[] = {"en", "zh_Hans", "zh_Hant", "jp", "kr", "fr", "de", "ru", "pb", "es", "th", "vn"};
const std::vector<std::string> kUntranslatedRows = {"4", "95"};  // rows with the same text in all languages

std::map<std::string, std::map<std::string, std::string>> ReadTranslations() {
    std::ifstream file("content/texts/social.json");
    return nlohmann::json::parse(file).get<std::map<std::string, std::map<std::string, std::string>>>();
}

bool IsSameInAllLanguages(const std::string& rowNumber) {
    return std::find(kUntranslatedRows.begin(), kUntranslatedRows.end(), rowNumber) != kUntranslatedRows.end();
}

std::u32string DecodeUtf8(const std::string& text) {
    std::u32string decoded;
    for (unsigned char byte : text) {
        if (byte >= 0xc0)
            decoded += byte & (byte < 0xe0 ? 31 : byte < 0xf0 ? 15 : 7);
        else if (byte >= 0x80)
            decoded.back() = decoded.back() << 6 | (byte & 63);
        else
            decoded += byte;
    }
    return decoded;
}

/// Returns all placeholders and color tags of a text, in sorted order.
std::vector<std::string> FindPlaceholders(const std::string& text) {
    static const std::regex kPattern(R"(\{\w\}|%s|<[^>]*>)");
    std::vector<std::string> placeholders;
    for (std::sregex_iterator at(text.begin(), text.end(), kPattern), end; at != end; ++at)
        placeholders.push_back(at->str());
    std::sort(placeholders.begin(), placeholders.end());
    return placeholders;
}

TEST(TextsTest, EveryTextIsTranslatedAndKeepsItsPlaceholders) {
    auto rows = ReadTranslations();
    EXPECT_EQ(rows.size(), 107u);
    for (const auto& [number, row] : rows)
        for (const char* language : kLanguages) {
            ASSERT_TRUE(row.contains(language)) << number << " " << language;
            // The English version of text 24 has no placeholder for the game's name.
            if (number == "24" && std::string(language) == "en") continue;
            EXPECT_EQ(FindPlaceholders(row.at(language)), FindPlaceholders(row.at("zh_Hans")))
                << number << " " << language;
        }
}

TEST(TextsTest, LanguagesUseTheirOwnLettersAndDiffer) {
    struct {
        const char* language;
        char32_t first, last;  // the range of letters that every text of this language must use
    } const scripts[] = {{"zh_Hans", 0x4e00, 0x9fff}, {"zh_Hant", 0x4e00, 0x9fff}, {"jp", 0x3040, 0x9fff},
                         {"kr", 0xac00, 0xd7a3},      {"ru", 0x400, 0x4ff},        {"th", 0xe00, 0xe7f}};
    auto rows = ReadTranslations();
    for (const auto& [number, row] : rows)
        for (const auto& [language, first, last] : scripts) {
            if (IsSameInAllLanguages(number)) continue;
            std::u32string text = DecodeUtf8(row.at(language));
            EXPECT_TRUE(std::any_of(text.begin(), text.end(), [&](char32_t c) { return c >= first && c <= last; }))
                << number << " " << language << ": " << row.at(language);
        }
    for (const char* one : kLanguages)
        for (const char* other : kLanguages) {
            if (std::string(one) >= other) continue;
            auto isSame = [&](const auto& row) { return row.second.at(one) == row.second.at(other); };
            EXPECT_LT(std::count_if(rows.begin(), rows.end(), isSame), 30) << one << " and " << other;
        }
}

void ExpectFontsContain(const std::string& text) {
    for (char32_t letter : DecodeUtf8(text)) {
        if (letter < 0x80 || letter == 0x200b) continue;
        std::u32string_view one(&letter, 1);
        EXPECT_TRUE(Font::get_default()->FindFontFor(one)->ContainsCharacter(one)) << text;
    }
}

TEST(TextsTest, FontsContainAllUsedCharacters) {
    for (const auto& [number, row] : ReadTranslations())
        for (const auto& [language, text] : row) ExpectFontsContain(text);
}

// Menus may lack translations, because the game shows the English text instead.
TEST(TextsTest, MenuTranslationsKeepTheirPlaceholders) {
    std::ifstream file("content/texts/menus.json");
    for (const auto& row : nlohmann::json::parse(file).get<std::vector<std::map<std::string, std::string>>>())
        for (const auto& [language, text] : row) {
            EXPECT_EQ(FindPlaceholders(text), FindPlaceholders(row.at("en"))) << text;
            ExpectFontsContain(text);
        }
}

struct Sign {
    std::string text;
    float fontSize;
    bool isTranslated;
    std::vector<float> area;  // width and height of the area for the text; empty: no limit
};

/// Adds the signs in a scene or template, and in all objects below it.
void FindSigns(const nlohmann::json& part, std::vector<Sign>& signs) {
    if (!part.is_structured()) return;
    for (const auto& child : part) FindSigns(child, signs);
    if (!part.is_object() || !part.contains("components")) return;
    const nlohmann::json *text = nullptr, *translator = nullptr;
    for (const auto& component : part["components"]) {
        if (component.value("type", "") == "TextRenderer") text = &component;
        if (component.value("type", "") == "LanguageTextComponent") translator = &component;
    }
    if (!text || text->value("text", "").empty()) return;
    signs.push_back({(*text)["text"], text->value("size", 1.0f), translator != nullptr,
                     translator ? translator->value("signSize", std::vector<float>()) : std::vector<float>()});
}

/// Returns the factor by which the game must reduce the text, so that it fits on the sign.
float CalculateScale(const Sign& sign, const std::string& translation) {
    if (sign.area.empty()) return 1;
    TextStyle style;
    style.size = sign.fontSize;
    TextLayout layout;
    layout.SetText(translation, style);
    return std::min({1.0f, sign.area[0] / layout.get_size().x, sign.area[1] / layout.get_size().y});
}

TEST(TextsTest, SignsAreTranslatedAndReadable) {
    std::map<std::string, std::map<std::string, std::string>> translations;
    for (const auto& row : nlohmann::json::parse(std::ifstream("content/texts/menus.json")))
        translations[row["en"]] = row;
    std::vector<Sign> signs;
    for (const auto& file : std::filesystem::recursive_directory_iterator("content"))
        if (file.path().extension() == ".json") FindSigns(nlohmann::json::parse(std::ifstream(file.path())), signs);
    EXPECT_GT(signs.size(), 40u);
    for (const Sign& sign : signs) {
        bool isWord = std::regex_search(sign.text, std::regex("[A-Za-z]{2}"));
        bool isGameName = std::regex_replace(sign.text, std::regex("<[^>]*>"), "") == "BRAWLWEAVE";
        if (!isWord || isGameName) continue;
        EXPECT_TRUE(sign.isTranslated) << sign.text << " needs the component LanguageTextComponent";
        // The font size of a sign may be too large for the English text, so that shorter translations use the space.
        const float englishScale = CalculateScale(sign, sign.text);
        EXPECT_GE(englishScale, 0.75f) << sign.text;
        for (const char* language : kLanguages) {
            const std::string& translation = translations[sign.text][language];
            EXPECT_FALSE(translation.empty()) << sign.text << " " << language;
            EXPECT_GE(CalculateScale(sign, translation), 0.75f * englishScale)
                << sign.text << " " << language << ": " << translation;
        }
    }
}

}  // namespace
}  // namespace brawl::engine
