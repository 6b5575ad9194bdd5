/*
 * Translates the text of a label, chooses the font for the language, and fits the result into the
 * label's width. Three texts keep track of this: "authored" is the source text, "translation" its
 * last translation, and "written" what was last put on the label, line breaks included.
 * DoLanguageChange treats a text that differs from "written" as a new source text.
 */
#include "game/match/menus/LanguageTextComponent.h"

#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/canvas/Text.h"
#include "engine/render/TextRenderer.h"
#include "engine/store/Json.h"
#include "engine/types/Unicode.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/LuaServiceInterfaces.h"
#include "game/framework/resources/ResourceComponent.h"

namespace brawl {

using engine::Font;

void LanguageTextComponent::InitializeLabel() {
    // A second call must not add another listener or store a language's font as ownFont.
    if (content_) return;
    content_ = GetComponent<engine::Text>();
    if (!content_) return;
    ownFont = content_->font;
    content_->onLayoutChanged.Add({this, "Speak", [this] { DoLanguageChange(); }});
}

void LanguageTextComponent::Start() {
    InitializeLabel();
    // A TextRenderer is translated once, here; DoLanguageChange ignores it, because content_ is
    // empty.
    Ref<engine::TextRenderer> sign = content_ ? nullptr : GetComponent<engine::TextRenderer>();
    if (sign) sign->text = Translate(sign->text);
    DoLanguageChange();
}

/// Translates the text again, because the language may have changed while the text was hidden.
void LanguageTextComponent::Enabled() {
    if (content_) DoLanguageChange();
}

void LanguageTextComponent::TranslateAllLabels() {
    for (const Ref<LanguageTextComponent>& label : Scene::FindAll<LanguageTextComponent>()) label->DoLanguageChange();
}

// The result is a flat list of pairs: English text, translation, English text, and so on. If a row
// lacks the language, the English text fills both places.
std::vector<std::string> LanguageTextComponent::ReadTranslations(const std::string& assetName,
                                                                 const std::string& language) {
    std::vector<std::string> texts;
    try {
        for (const auto& row : engine::ReadJson(engine::Assets::Load<engine::TextAsset>(assetName)->get_text(), true)) {
            const std::string english = row.at("en");
            texts.insert(texts.end(), {english, row.value(language, english)});
        }
    } catch (const std::exception& error) {
        throw std::runtime_error(assetName + ".json: " + error.what());
    }
    return texts;
}

std::string LanguageTextComponent::Translate(const std::string& text) {
    std::string translated = Corvale::ILanguage::Get().GetLanguageContent(text);
    return translated.empty() ? text : translated;
}

void LanguageTextComponent::DoLanguageChange() {
    if (!content_ || content_->text.empty() || is_load_start) return;
    if (content_->text != written) {
        authored = content_->text;
        translation.clear();
    }
    std::string now = Translate(authored);
    // A layout change caused by this method itself ends here, because the text still equals
    // "written" and its translation hasn't changed.
    if (now == translation) return;
    SetFontForLanguage();
    if (!content_) return;
    translation = content_->text = now;
    HandleTextSize();
    // Must follow HandleTextSize: if "written" lacked the line break added there, the broken text
    // would pass for a new source text.
    written = content_->text;
}

void LanguageTextComponent::SetLanguageChangeFormat(const std::string& text,
                                                    Callback<Ref<engine::Text>, std::string> callback) {
    InitializeLabel();
    if (!content_ || text.empty() || is_load_start) return;
    std::string now = Translate(text);
    SetFontForLanguage();
    if (callback)
        callback(content_, now);
    else
        content_->text = now;
    HandleTextSize();
    // With these three values stored, the next layout change finds nothing new and leaves the
    // callback's wording in place.
    written = content_->text;
    authored = text;
    translation = now;
}

/// Sets the font for the player's language. If the language has no font of its own, the font of the template is used.
void LanguageTextComponent::SetFontForLanguage() {
    std::string name = Corvale::ILanguage::Get().GetLanguageResName(static_cast<int>(text_type));
    // Set first, so that the template's font remains if the asset can't be used as a font.
    content_->font = ownFont;
    if (name.empty()) return;
    // While this is true, DoLanguageChange and SetLanguageChangeFormat return early, so calls made
    // during loading don't start another load.
    is_load_start = true;
    Ref<Object> loaded = GameEntry::Resource->LoadAssetSynch("Assets/game/artist/ui/" + name);
    is_load_start = false;
    if (auto* font = dynamic_cast<Font*>(loaded.get()); font && content_) content_->font = font;
}

static float Measure(const engine::Text& label, const std::string& word) {
    Ref<Font> font = label.font ? label.font : Font::get_default();
    return static_cast<float>(font->MeasureText(word, static_cast<int>(label.fontSize)));
}

void LanguageTextComponent::HandleTextSize() {
    Ref<engine::Rectangle> place = GetComponent<engine::Rectangle>();
    // If "shrinksToFit" is true, the label itself reduces the size of long texts.
    if (!auto_handler_size || !place || content_->shrinksToFit) return;
    auto setScale = [this](float to) { get_object()->set_localScale({to, to, get_object()->get_localScale().z}); };
    // Removes an earlier reduction, so that a shorter text gets its full size back.
    setScale(1);
    const std::string text = content_->text;
    float room = place->get_width(), space = Measure(*content_, " "), total = 0;
    std::vector<std::string> words;
    // Double spaces give empty words, which keep the count of spaces right and restore them when
    // the words are joined.
    for (size_t begin = 0; begin <= text.size();) {
        size_t end = std::min(text.find(' ', begin), text.size());
        words.push_back(text.substr(begin, end - begin));
        total += Measure(*content_, words.back());
        begin = end + 1;
    }
    total += space * static_cast<float>(words.size() - 1);
    if (room <= 0 || total <= room) return;

    // Split the text into two lines of similar length.
    size_t last = 0;
    float first = Measure(*content_, words[0]);
    // With words 40, 30 and 50 wide and spaces of 10, total is 140. The first line takes 40 + 30 =
    // 70, exactly half, so the break follows the second word. In a room of 56, the scale becomes
    // 56 / 70 = 0.8.
    while (last + 1 < words.size()) {
        float next = Measure(*content_, words[last + 1]);
        if (first + next > total / 2) break;
        first += next;
        ++last;
    }
    if (last + 1 == words.size()) last = 0;  // the text consists mostly of spaces
    std::string broken;
    for (size_t i = 0; i < words.size(); ++i) {
        broken += words[i];
        if (i + 1 < words.size()) broken += i == last ? "\n" : " ";
    }
    content_->text = broken;
    // A single word can't be broken, so its whole width counts.
    float longer = words.size() > 1 ? std::max(first, total - first) : total;
    if (longer > room) setScale(room / longer);
}

}  // namespace brawl
