#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Font;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// The purpose of a text, which determines its font.
enum class SCRIPT TextType { None, Title, Button, Text, TextBold };

/// Shows a text in the player's language. The translation comes from the scripts' table "Language". If it is too long,
/// it is split into two lines or made smaller.
///
/// Signs in the arena are translated only once, when they appear.
class SCRIPT LanguageTextComponent : public Component {
public:
    TextType text_type = TextType::Text;
    Ref<engine::Text> content_;
    bool is_load_start = false;
    bool auto_handler_size = true;

    void Start() override;
    void Enabled() override;

    /// Translates the text of the label. If other code has changed that text, this translates the new one.
    SCRIPT void DoLanguageChange();
    /// Shows the translation of the given text instead of the label's own. If there is a callback, it gets the
    /// translation and has to write it to the label.
    SCRIPT void SetLanguageChangeFormat(const std::string& text, Callback<Ref<engine::Text>, std::string> callback);
    /// Translates all labels again. Call this after a change of the language.
    SCRIPT static void TranslateAll();
    /// Reads a file with translations. The result contains each English text, followed by its translation, or by the
    /// English text again if there is no translation.
    SCRIPT static std::vector<std::string> ReadTexts(const std::string& asset, const std::string& language);
    /// Returns the translation of a text, or the text itself if there is none.
    static std::string Translate(const std::string& text);

private:
    void FindLabel();
    void ChooseFont();
    void HandleTextSize();

    std::string authored, written;  ///< the original text, and the text that the label shows
    std::string translation;
    Ref<engine::Font> ownFont;
};

}  // namespace brawl
