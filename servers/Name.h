#pragma once
#include <algorithm>
#include <string>

namespace brawl {

/// A name that a stranger chose, fit for one line of others' screens: without control characters, and of at most `most`
/// bytes, of which none belongs to half a character.
inline std::string TidyName(std::string name, size_t most) {
    for (char& letter : name)
        if (static_cast<unsigned char>(letter) < ' ' || letter == 127) letter = ' ';
    size_t end = std::min(name.size(), most);
    while (end < name.size() && end > 0 && (name[end] & 0xc0) == 0x80) --end;
    name.resize(end);
    return name;
}

}  // namespace brawl
