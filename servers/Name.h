#pragma once
#include <algorithm>
#include <string>

namespace brawl {

/// Whether the character that begins here is drawn over the one before it: U+0300 to U+036F.
inline bool IsAccent(const std::string& text, size_t at) {
    const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0; };
    return (byte(at) == 0xcc && byte(at + 1) >= 0x80) ||
           (byte(at) == 0xcd && byte(at + 1) >= 0x80 && byte(at + 1) < 0xb0);
}

/// A name that a stranger chose, fit for one line of others' screens: without control characters and towers of accents,
/// and of at most `most` bytes, of which none belongs to half a character.
inline std::string TidyName(const std::string& chosen, size_t most) {
    std::string name;
    int accents = 0;  // of this letter
    for (size_t i = 0, bytes; i < chosen.size(); i += bytes) {
        accents = IsAccent(chosen, i) ? accents + 1 : 0;
        bytes = accents > 0 ? 2 : 1;
        if (accents <= 2) name.append(chosen, i, bytes);
    }
    for (char& letter : name)
        if (static_cast<unsigned char>(letter) < ' ' || letter == 127) letter = ' ';
    size_t end = std::min(name.size(), most);
    while (end < name.size() && end > 0 && (name[end] & 0xc0) == 0x80) --end;
    name.resize(end);
    return name;
}

}  // namespace brawl
