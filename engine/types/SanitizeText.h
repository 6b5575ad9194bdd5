#pragma once
#include <locale.h>
#include <wchar.h>
#include <wctype.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace brawl {

/// Returns a user's text in a form that is safe to show in one line on other players' screens:
///
/// - Bytes that aren't valid UTF-8 are removed.
/// - Control characters and blank characters, such as U+2003 and U+3164, become normal spaces.
/// - Surplus combining marks are removed, because many marks on one character can cover the lines above.
/// - The text is cut to `maxBytes` bytes, but not within a UTF-8 character.
/// - If only spaces remain, the result is empty.
inline std::string SanitizeText(const std::string& text, size_t maxBytes) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const locale_t previousLocale = uselocale(unicode);
    std::string result;
    // These characters are blank, although iswspace returns false for them.
    constexpr std::wstring_view kBlankCharacters = L"\u00a0\u00ad\u115f\u1160\u2007\u2800\u202f\u3164\uffa0";
    constexpr int kMaxMarks = 4;
    int marks = kMaxMarks;  // combining marks on this character; none are allowed before the first character
    for (size_t i = 0, bytes; i < text.size(); i += bytes) {
        wchar_t character = 0;
        mbstate_t state{};
        bytes = mbrtowc(&character, &text[i], text.size() - i, &state);
        if (bytes == 0) bytes = 1;  // a null character
        // The size is an error code if no valid character begins here. mbrtowc also accepts characters above U+10FFFF.
        if (bytes > text.size() || character > 0x10ffff) {
            bytes = 1;
            continue;
        }
        const bool isBlank =
            iswspace(character) || iswcntrl(character) || kBlankCharacters.find(character) != kBlankCharacters.npos;
        marks = isBlank ? kMaxMarks : wcwidth(character) == 0 ? marks + 1 : 0;
        const int allowedMarks = character < 0x370 ? 2 : kMaxMarks;  // other scripts also write vowels as marks
        if (isBlank)
            result += ' ';
        else if (marks <= allowedMarks)
            result.append(text, i, bytes);
    }
    uselocale(previousLocale);
    size_t end = std::min(result.size(), maxBytes);
    while (end < result.size() && end > 0 && (result[end] & 0xc0) == 0x80) --end;
    result.resize(end);
    return result.find_first_not_of(' ') == result.npos ? "" : result;
}

}  // namespace brawl
