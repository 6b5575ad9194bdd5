/*
 * Loads the translated texts and looks them up in the player's language. Lang reads all columns
 * from the JSON file, and UmboI18N then picks one column and fills two maps from it, one by key
 * and one by Chinese text. Set the language before loading the data, because lookups read only
 * these maps.
 */
#include "game/social_ui/core/Lang.h"

#include <nlohmann/json.hpp>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/store/Json.h"
#include "game/lobby/UmboLogger.h"
#include "game/lobby/UmboText.h"

namespace brawl {

// Links a column name in the JSON file to the LangItem field that holds its text, so reading and
// lookup share one list.
struct Column {
    const char* name;
    std::string LangItem::*text;
};

/// The columns are in the order of the language numbers. The first column has the number 1.
static const Column kColumns[] = {
    {"en", &LangItem::en}, {"zh_Hans", &LangItem::zh_Hans}, {"zh_Hant", &LangItem::zh_Hant}, {"jp", &LangItem::jp},
    {"kr", &LangItem::kr}, {"fr", &LangItem::fr},           {"de", &LangItem::de},           {"ru", &LangItem::ru},
    {"pb", &LangItem::pb}, {"es", &LangItem::es},           {"th", &LangItem::th},           {"vn", &LangItem::vn},
};

// An empty text counts as missing. The English text is returned as it is, so the result can still
// be empty.
const std::string& LangItem::GetText(const std::string& column) const {
    for (const Column& known : kColumns)
        if (column == known.name && !(this->*known.text).empty()) return this->*known.text;
    return en;
}

std::map<int32_t, LangItem> Lang::ReadBuiltInTexts() {
    std::map<int32_t, LangItem> data;
    const std::string file = "texts/social.json";
    try {
        const nlohmann::json rows = engine::ReadJson(engine::Assets::Load<engine::TextAsset>(file)->get_text());
        for (const auto& [key, texts] : rows.items()) {
            // Keys are numbers written as text, so "17" becomes 17. std::stoi throws if a key
            // doesn't start with a number.
            LangItem& item = data[std::stoi(key)];
            item.key = std::stoi(key);
            // A column that is missing in the file becomes an empty text, which GetText later
            // replaces with the English one.
            for (const Column& column : kColumns) item.*column.text = texts.value(column.name, "");
        }
    } catch (const std::exception& error) {
        // Adds the file name to the error, since the original message wouldn't tell which file is
        // broken.
        throw std::runtime_error(file + ": " + engine::DescribeJsonError(error));
    }
    return data;
}

// The language is empty at first. No column has this name, so texts are English until set_Language
// is called.
UmboI18N::UmboI18N() = default;

const std::string& UmboI18N::get_Language() const { return lang_; }
void UmboI18N::set_Language(const std::string& column) { lang_ = column; }
void UmboI18N::InitData() { SetConfigData(Lang::ReadBuiltInTexts()); }

void UmboI18N::SetConfigData(const std::map<int32_t, LangItem>& data) {
    keyTextMap.clear();
    trans_.clear();
    for (const auto& [key, item] : data) {
        const std::string& text = item.GetText(lang_);
        keyTextMap[key] = text;
        // The map goes through the keys in ascending order and emplace keeps an existing entry. If
        // keys 5 and 9 share a Chinese text, the translation of 5 stays and 9 is logged, but 9 can
        // still be found by its key.
        if (!trans_.emplace(item.zh_Hans, text).second)
            UmboLogger::LogError("Umbo Language config has same key! key = " + item.zh_Hans);
    }
}

std::string UmboI18N::GetText(const std::string& origin) const {
    auto found = trans_.find(origin);
    return found == trans_.end() ? origin : found->second;
}

std::string UmboI18N::GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments) const {
    return UmboText::Format(GetText(origin), arguments);
}

std::string UmboI18N::GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments) const {
    auto found = keyTextMap.find(key);
    if (found != keyTextMap.end()) return UmboText::Format(found->second, arguments);
    UmboLogger::LogDebug("Can't find target text ! System Language is : " + lang_ +
                         "  Origin text is : " + std::to_string(key));
    // An unknown key gives an empty text, unlike GetText, which returns its input.
    return {};
}

std::string UmboI18N::GetColumnName(int32_t languageNumber) {
    bool isKnown = languageNumber >= 1 && languageNumber <= static_cast<int32_t>(std::size(kColumns));
    // Number 4 reads index 3, "jp". Numbers such as 0 or 13 are outside 1 to 12 and read index 0,
    // "en".
    return kColumns[isKnown ? languageNumber - 1 : 0].name;
}

}  // namespace brawl
