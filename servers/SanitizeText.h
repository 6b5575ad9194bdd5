#pragma once
#include <locale.h>
#include <wchar.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace brawl {

/// Returns a user's text in a form that is safe to show in one line on other players' screens:
///
/// - Bytes that aren't valid UTF-8 are removed.
/// - ASCII control characters and some characters that show nothing, such as U+3164, become spaces.
/// - Surplus combining marks are removed, because many marks on one character can cover the lines above.
/// - The text is cut to `maxBytes` bytes, but not within a UTF-8 character.
/// - If only spaces remain, the result is empty.
inline std::string SanitizeText(const std::string& text, size_t maxBytes) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const locale_t previousLocale = uselocale(unicode);
    std::string result;
    const std::wstring_view blankCharacters = L" \u115f\u1160\u2800\u3164\uffa0";  // take up space, but show nothing
    constexpr int maxMarks = 4;
    int marks = maxMarks;  // combining marks on this character; none are allowed before the first character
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
        const bool isBlank = blankCharacters.find(character) != blankCharacters.npos;
        marks = isBlank ? maxMarks : character != 0 && wcwidth(character) == 0 ? marks + 1 : 0;
        const int allowedMarks = character < 0x370 ? 2 : maxMarks;  // other scripts also write vowels as marks
        if (isBlank)
            result += ' ';
        else if (marks <= allowedMarks)
            result.append(text, i, bytes);
    }
    uselocale(previousLocale);
    for (char& character : result)
        if (static_cast<unsigned char>(character) < ' ' || character == 127) character = ' ';
    size_t end = std::min(result.size(), maxBytes);
    while (end < result.size() && end > 0 && (result[end] & 0xc0) == 0x80) --end;
    result.resize(end);
    return result.find_first_not_of(' ') == result.npos ? "" : result;
}

}  // namespace brawl
