#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Font;
class Text;
class TextRenderer;
}  // namespace brawl::engine

namespace brawl {

/// The purpose of a text. It determines the font.
enum class SCRIPT TextType { None, Title, Button, Text, TextBold };

/// Shows a text in the player's language. The translation comes from the Lua table "Language". If the translation is
/// too long, it is split into two lines or made smaller.
///
/// The text is either a label in a menu (`Text`) or a sign in the scene (`TextRenderer`).
class SCRIPT LanguageTextComponent : public Component {
public:
    TextType text_type = TextType::Text;
    Ref<engine::Text> content_;
    bool is_load_start = false;     ///< true while the font is being loaded; the text isn't translated then
    bool auto_handler_size = true;  ///< true: long translations are split or made smaller
    /// The width and height of the area for the text of a sign, in world units. Larger translations are made smaller.
    /// [0, 0]: no limit
    Vector2 signSize;

    void Start() override;
    void Enabled() override;

    /// Translates the label's text. If the game has changed the text since the last call, the new text is translated.
    SCRIPT void DoLanguageChange();
    /// Shows the translation of "text" in the label. If there is a callback, it receives the translation, and must
    /// write it to the label itself. It is called again when the language changes.
    SCRIPT void SetLanguageChangeFormat(const std::string& text, Callback<Ref<engine::Text>, std::string> callback);
    /// Translates all labels again. Call this after the language has changed.
    SCRIPT static void TranslateAllLabels();
    /// Reads a file with translations. Returns a list in which each English text is followed by its translation. If a
    /// translation is missing, the English text is repeated.
    SCRIPT static std::vector<std::string> ReadTranslations(const std::string& assetName, const std::string& language);
    /// Returns the translation of a text, or the text itself if there is none.
    static std::string Translate(const std::string& text);

private:
    void InitializeLabel();
    void ShowTranslation(const std::string& translation);
    void TranslateSign();
    void SetFontForLanguage();
    void HandleTextSize();

    std::string originalText, shownText;  ///< the original text, and the text that the label shows
    std::string lastTranslation;
    /// Writes the translation to the label. If this callback is empty, the label shows the translation unchanged.
    Callback<Ref<engine::Text>, std::string> format;
    Ref<engine::Font> templateFont;
    Ref<engine::TextRenderer> sign;
    float originalSize = 0;  ///< font size of the sign, before it is reduced for a long translation
};

}  // namespace brawl
