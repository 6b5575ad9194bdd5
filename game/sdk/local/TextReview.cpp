#include "game/sdk/local/TextReview.h"

#include <cctype>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"

namespace brawl {

namespace {

std::set<std::string> ReadWords() {
    std::istringstream text(engine::Assets::Load<engine::TextAsset>("sdk/words.txt")->get_text());
    std::set<std::string> words;
    for (std::string word; text >> word;) words.insert(word);
    return words;
}

bool IsLetter(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || (letter & 0x80); }

}  // namespace

std::string TextReview::Review(const std::string& text) {
    const std::set<std::string> words = ReadWords();
    std::string shown = text;
    bool isCovered = false, hasOthers = false;
    for (size_t start = 0; start < text.size();) {
        size_t end = start;
        std::string word;
        for (; end < text.size() && IsLetter(text[end]); ++end)
            word += static_cast<char>(std::tolower(static_cast<unsigned char>(text[end])));
        if (words.contains(word)) {
            shown.replace(start, word.size(), word.size(), '*');
            isCovered = true;
        } else {
            hasOthers |= !word.empty();
        }
        start = std::max(end, start + 1);
    }
    return nlohmann::json{{"code", !isCovered ? 100 : hasOthers ? 206 : 300}, {"message", shown}}.dump();
}

}  // namespace brawl
