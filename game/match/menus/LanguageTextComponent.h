#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Font;
class Text;
}  // namespace brawl::engine

namespace brawl {

/// What a text is for; it decides the font.
enum class SCRIPT TextType { None, Title, Button, Text, TextBold };

/// Shows its label in the player's language. What the template wrote there is looked up in the scripts' table
/// "Language"; what turns out too long gets a second line, or becomes smaller. A sign in the arena is translated when
/// it comes.
class SCRIPT LanguageTextComponent : public Component {
public:
    TextType text_type = TextType::Text;
    Ref<engine::Text> content_;
    bool is_load_start = false;
    bool auto_handler_size = true;

    void Start() override;
    void Enabled() override;

    /// Whoever wrote another text into the label since gets that one translated.
    SCRIPT void DoLanguageChange();
    /// Another text than the label's own. With a callback, that one writes the label.
    SCRIPT void SetLanguageChangeFormat(const std::string& text, Callback<Ref<engine::Text>, std::string> callback);
    /// The player chose another language.
    SCRIPT static void ChangeAll();
    /// Each text of a file in English, followed by the one in another language, or the same where there is none.
    SCRIPT static std::vector<std::string> ReadTexts(const std::string& asset, const std::string& language);
    /// What the player reads for it; the same when nobody has translated it.
    static std::string Translate(const std::string& text);

private:
    void TakeLabel();
    void ChooseFont();
    void HandleTextSize();

    std::string authored, written;  ///< in the template's language, and as the label shows it
    std::string translation;
    Ref<engine::Font> ownFont;
};

}  // namespace brawl
