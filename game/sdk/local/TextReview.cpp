#include "game/sdk/local/TextReview.h"

#include <cctype>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"

namespace brawl {

namespace {

std::set<std::string> ReadOffensiveWords() {
    std::istringstream text(engine::Assets::Load<engine::TextAsset>("sdk/words.txt")->get_text());
    std::set<std::string> offensiveWords;
    for (std::string word; text >> word;) offensiveWords.insert(word);
    return offensiveWords;
}

bool IsLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || (letter & 0x80); }

}  // namespace

std::string TextReview::HideOffensiveWords(const std::string& text) {
    const std::set<std::string> offensiveWords = ReadOffensiveWords();
    std::string result = text;
    bool hasOffensiveWords = false, hasOtherWords = false;
    for (size_t start = 0; start < text.size();) {
        size_t end = start;
        std::string word;
        for (; end < text.size() && IsLetter(text[end]); ++end)
            word += static_cast<char>(std::tolower(static_cast<unsigned char>(text[end])));
        if (offensiveWords.contains(word)) {
            result.replace(start, word.size(), word.size(), '*');
            hasOffensiveWords = true;
        } else {
            hasOtherWords |= !word.empty();
        }
        start = std::max(end, start + 1);
    }
    return nlohmann::json{{"code", !hasOffensiveWords ? 100 : hasOtherWords ? 206 : 300}, {"message", result}}.dump();
}

}  // namespace brawl
