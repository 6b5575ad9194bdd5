#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/types/Script.h"

namespace brawl {

/// One text in all languages.
struct SCRIPT LangItem {
    SCRIPT int32_t key = 0;
    SCRIPT std::string zh_Hans;
    SCRIPT std::string zh_Hant;
    SCRIPT std::string en;
    SCRIPT std::string jp;
    SCRIPT std::string kr;
    SCRIPT std::string fr;
    SCRIPT std::string de;
    SCRIPT std::string pb;  ///< Portuguese
    SCRIPT std::string ru;
    SCRIPT std::string es;
    SCRIPT std::string th;
    SCRIPT std::string vn;

    /// Returns the text of this column, or the English text if the column is unknown or empty.
    const std::string& GetText(const std::string& column) const;
};

/// Reads the built-in texts from "texts/social.json" in the content.
class Lang {
public:
    static std::map<int32_t, LangItem> ReadBuiltInTexts();
};

/// Translates texts into the player's language. A text is found by its key, or by the Chinese text that a template
/// contains.
class UmboI18N {
public:
    UmboI18N();
    const std::string& get_Language() const;
    /// Sets the name of the column with the player's language. Takes effect at the next InitData or SetConfigData.
    void set_Language(const std::string& column);

    void InitData();
    void SetConfigData(const std::map<int32_t, LangItem>& data);

    /// Returns the translation of a Chinese text, or the text itself if there is no translation.
    std::string GetText(const std::string& origin) const;
    std::string GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments) const;
    std::string GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments) const;

    /// Returns the column name for the number of a language (from 1), or English for an unknown number.
    static std::string GetColumnName(int32_t languageNumber);

private:
    std::string lang_;
    std::unordered_map<std::string, std::string> trans_;  // translations, by Chinese text
    std::unordered_map<int32_t, std::string> keyTextMap;
};

}  // namespace brawl
