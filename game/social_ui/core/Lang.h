#pragma once
#include <cstdint>
#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/types/Script.h"

namespace brawl {

/// One message in all languages.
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

    /// By the column's name; English where there is no such text.
    const std::string& In(const std::string& column) const;
};

/// The built-in texts: "texts/social.json" of the content.
class Lang {
public:
    static std::map<int32_t, LangItem> Read();
};

/// Finds texts in the player's language: by key, and by the Chinese text that templates carry.
class UmboI18N {
public:
    UmboI18N();
    const std::string& get_Language() const;
    /// Takes effect with the next InitData or SetConfigData.
    void set_Language(const std::string& column);

    void InitData();
    void SetConfigData(const std::map<int32_t, LangItem>& data);

    /// The text itself when it isn't listed.
    std::string GetText(const std::string& origin) const;
    std::string GetTextFormat(const std::string& origin, const std::vector<std::string>& arguments) const;
    std::string GetTextFormatByKey(int32_t key, const std::vector<std::string>& arguments) const;

    /// The column of a language's number, from 1; English for all others.
    static std::string ColumnOf(int32_t index);

private:
    std::string lang_;
    std::unordered_map<std::string, std::string> trans_;  // by the Chinese text
    std::unordered_map<int32_t, std::string> keyTextMap;
};

}  // namespace brawl
