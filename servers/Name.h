#pragma once
#include <locale.h>
#include <wchar.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace brawl {

/// A text that a stranger chose, fit for one line of others' screens: without control characters, letters that nobody
/// sees, and towers of signs that are drawn over the letter before them, and of at most `most` bytes, of which none
/// belongs to half a character. Empty when nobody would see anything of it.
inline std::string TidyName(const std::string& chosen, size_t most) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const locale_t before = uselocale(unicode);
    std::string name;
    const std::wstring_view unseen = L" \u115f\u1160\u2800\u3164\uffa0";  // as wide as a letter, and empty
    constexpr int tower = 4;
    int signs = tower;  // on this letter; none stands alone
    for (size_t i = 0, bytes; i < chosen.size(); i += bytes) {
        wchar_t letter = 0;
        mbstate_t state{};
        bytes = mbrtowc(&letter, &chosen[i], chosen.size() - i, &state);
        if (bytes == 0 || bytes > chosen.size()) bytes = 1;
        const bool isUnseen = unseen.find(letter) != unseen.npos;
        signs = isUnseen ? tower : letter != 0 && wcwidth(letter) == 0 ? signs + 1 : 0;
        const int usual = letter < 0x370 ? 2 : tower;  // some scripts write their vowels so
        if (isUnseen)
            name += ' ';
        else if (signs <= usual)
            name.append(chosen, i, bytes);
    }
    uselocale(before);
    for (char& letter : name)
        if (static_cast<unsigned char>(letter) < ' ' || letter == 127) letter = ' ';
    size_t end = std::min(name.size(), most);
    while (end < name.size() && end > 0 && (name[end] & 0xc0) == 0x80) --end;
    name.resize(end);
    return name.find_first_not_of(' ') == name.npos ? "" : name;
}

}  // namespace brawl
