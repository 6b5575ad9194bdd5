#pragma once
#include <string>

namespace brawl {

/// Finds offensive words in names and chat messages. The file content/sdk/words.txt contains these words.
class TextReview {
public:
    /// Returns JSON such as {"code": 100, "message": …}. The message is the text with asterisks instead of offensive
    /// words. The code is 100 if there are none, 300 if there are no other words, and otherwise 206.
    static std::string HideOffensiveWords(const std::string& text);
};

}  // namespace brawl
