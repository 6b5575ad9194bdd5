#pragma once
#include <string>

namespace brawl {

/// Looks for words that don't belong into names and chats; the list stands in content/sdk/words.txt.
class TextReview {
public:
    /// JSON: {"code": 100, "message": …} for a text that is fine, 206 with such words covered, 300 for nothing else.
    static std::string Review(const std::string& text);
};

}  // namespace brawl
