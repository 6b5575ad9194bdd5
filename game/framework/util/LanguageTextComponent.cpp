/*
 * Keeps a label or a sign in the player's language by remembering the original text next to the
 * text last shown. If the component holds something else than the text last shown, the game has
 * set a new text, which becomes the original. A label's translation passes through the font
 * choice, the optional callback and the fitting to the width, in that order. A sign just gets a
 * smaller font size if necessary, and isn't translated before `Start` has found it.
 */
#include "game/framework/util/LanguageTextComponent.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/canvas/Text.h"
#include "engine/render/TextRenderer.h"
#include "engine/scene/Loop.h"
#include "engine/store/Json.h"
#include "engine/types/Unicode.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaBehaviour.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl {

using engine::Font;

// Runs from both `Start` and `SetLanguageChangeFormat`, whichever comes first; the early return
// keeps the layout handler from being added twice. The template font must be saved here, before a
// language font replaces it.
void LanguageTextComponent::InitializeLabel() {
    if (content_) return;
    content_ = GetComponent<engine::Text>();
    if (!content_) return;
    templateFont = content_->font;
    content_->onLayoutChanged.Add({this, "Translate", [this] { DoLanguageChange(); }});
}

void LanguageTextComponent::Start() {
    InitializeLabel();
    if (!content_) sign = GetComponent<engine::TextRenderer>();
    if (sign) originalSize = sign->size;
    DoLanguageChange();
}

/// Translates the text again, because the language may have changed while the text was hidden.
void LanguageTextComponent::Enabled() { DoLanguageChange(); }

void LanguageTextComponent::TranslateAllLabels() {
    for (const Ref<LanguageTextComponent>& label : Scene::FindAll<LanguageTextComponent>())
        engine::Loop::CallAndLogErrors(*label, "DoLanguageChange", [&] { label->DoLanguageChange(); });
}

std::vector<std::string> LanguageTextComponent::ReadTranslations(const std::string& assetName,
                                                                 const std::string& language) {
    std::vector<std::string> texts;
    int textNumber = 0;
    try {
        for (const auto& row : engine::ReadJson(engine::Assets::Load<engine::TextAsset>(assetName)->get_text(), true)) {
            // Counting before the row is read makes the numbers in error messages start at 1: a
            // third row without `en` is reported as text 3. At 0, the file itself couldn't be
            // loaded or parsed.
            ++textNumber;
            const std::string english = row.at("en");
            texts.insert(texts.end(), {english, row.value(language, english)});
        }
    } catch (const std::exception& error) {
        const std::string position = textNumber > 0 ? ", text " + std::to_string(textNumber) : "";
        throw std::runtime_error(assetName + ".json" + position + ": " + engine::DescribeJsonError(error));
    }
    return texts;
}

std::string LanguageTextComponent::Translate(const std::string& text) {
    std::string translated = Corvale::ILanguage::Get().GetLanguageContent(text);
    return translated.empty() ? text : translated;
}

void LanguageTextComponent::DoLanguageChange() {
    if (!LuaBehaviour::GetLuaEnv()) return;  // a scene without the framework, whose scripts know the translations
    if (sign) return TranslateSign();
    if (!content_ || content_->text.empty() || is_load_start) return;
    // If `Play` is shown as `Spielen`, the next call finds the text unchanged and still translates
    // `Play`. If the game writes `Quit`, that becomes the original, and the callback set for the
    // old text is dropped.
    if (content_->text != shownText) {
        originalText = content_->text;
        format = {};
        lastTranslation.clear();
    }
    std::string translation = Translate(originalText);
    if (translation != lastTranslation) ShowTranslation(translation);
}

void LanguageTextComponent::ShowTranslation(const std::string& translation) {
    SetFontForLanguage();
    if (!content_) return;
    if (format)
        format(content_, translation);
    else
        content_->text = translation;
    HandleTextSize();
    lastTranslation = translation;
    // Read back from the label, because the callback or a line break can make it differ from the
    // translation. Otherwise the next `DoLanguageChange` would take the split text for a new
    // original.
    shownText = content_->text;
}

void LanguageTextComponent::TranslateSign() {
    if (sign->text != shownText) originalText = sign->text;
    sign->text = shownText = Translate(originalText);
    // Start from the full size again, or the reductions of successive translations would add up.
    sign->size = originalSize;
    const Vector2 textSize = sign->get_textSize();
    // A limit of 4 by 1 and a text of 8 by 1 give the factors 0.5 and 1, so the size is halved.
    // The 1.0 keeps short texts from growing.
    if (signSize.x > 0 && textSize.x > 0)
        sign->size *= std::min({1.0f, signSize.x / textSize.x, signSize.y / textSize.y});
}

void LanguageTextComponent::SetLanguageChangeFormat(const std::string& text,
                                                    Callback<Ref<engine::Text>, std::string> callback) {
    InitializeLabel();
    if (!content_ || text.empty() || is_load_start) return;
    originalText = text;
    format = callback;
    ShowTranslation(Translate(text));
}

/// Sets the font for the player's language. If the language has no font of its own, the font of the template is used.
void LanguageTextComponent::SetFontForLanguage() {
    std::string name = Corvale::ILanguage::Get().GetLanguageResName(static_cast<int>(text_type));
    // The template font goes in first and stays if the language names no font, the load fails or
    // the asset isn't a font.
    content_->font = templateFont;
    if (name.empty()) return;
    is_load_start = true;
    Ref<Object> loaded;
    engine::Loop::CallAndLogErrors(*this, "SetFontForLanguage", [&] {
        loaded = GameEntry::Resource->LoadAssetSynch("Assets/game/artist/ui/" + name);
    });
    is_load_start = false;
    if (auto* font = dynamic_cast<Font*>(loaded.get()); font && content_) content_->font = font;
}

static float MeasureWidth(const engine::Text& label, const std::string& text) {
    Ref<Font> font = label.font ? label.font : Font::get_default();
    return static_cast<float>(font->MeasureTextWidth(text, static_cast<int>(label.fontSize)));
}

void LanguageTextComponent::HandleTextSize() {
    Ref<engine::Rectangle> rectangle = GetComponent<engine::Rectangle>();
    // If "shrinksToFit" is true, the label itself reduces the size of long texts.
    if (!auto_handler_size || !rectangle || content_->shrinksToFit) return;
    auto setScale = [this](float to) { get_object()->set_localScale({to, to, get_object()->get_localScale().z}); };
    // Undo the scale of an earlier translation, which may have been longer.
    setScale(1);
    const std::string text = content_->text;
    float availableWidth = rectangle->get_width(), spaceWidth = MeasureWidth(*content_, " "), totalWidth = 0;
    std::vector<std::string> words;
    // The `<=` makes an empty text yield one empty word, so `words[0]` exists and `words.size() -
    // 1` can't wrap around.
    for (size_t begin = 0; begin <= text.size();) {
        size_t end = std::min(text.find(' ', begin), text.size());
        words.push_back(text.substr(begin, end - begin));
        totalWidth += MeasureWidth(*content_, words.back());
        begin = end + 1;
    }
    totalWidth += spaceWidth * static_cast<float>(words.size() - 1);
    if (availableWidth <= 0 || totalWidth <= availableWidth) return;

    // Split the text into two lines of similar length.
    size_t lastWordOfFirstLine = 0;
    float firstLineWidth = MeasureWidth(*content_, words[0]);
    // With words 30, 40 and 30 wide and spaces of 5, the total is 110. Adding the second word
    // would give 70, more than 55, so the first line keeps one word.
    while (lastWordOfFirstLine + 1 < words.size()) {
        float nextWordWidth = MeasureWidth(*content_, words[lastWordOfFirstLine + 1]);
        if (firstLineWidth + nextWordWidth > totalWidth / 2) break;
        firstLineWidth += nextWordWidth;
        ++lastWordOfFirstLine;
    }
    if (lastWordOfFirstLine + 1 == words.size()) lastWordOfFirstLine = 0;  // the text consists mostly of spaces
    std::string twoLines;
    for (size_t i = 0; i < words.size(); ++i) {
        twoLines += words[i];
        if (i + 1 < words.size()) twoLines += i == lastWordOfFirstLine ? "\n" : " ";
    }
    content_->text = twoLines;
    // The second line counts as the rest of the total, 110 - 30 = 80 in the same example, so an
    // available width of 60 gives a scale of 0.75. A single word can't be split and counts in
    // full.
    float longerLineWidth = words.size() > 1 ? std::max(firstLineWidth, totalWidth - firstLineWidth) : totalWidth;
    if (longerLineWidth > availableWidth) setScale(availableWidth / longerLineWidth);
}

}  // namespace brawl
