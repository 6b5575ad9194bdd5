#include "engine/types/Unicode.h"

#include <hb.h>

#include <algorithm>

namespace brawl::engine {

namespace {

constexpr char32_t kJoiner = 0x200d;

bool IsFlagHalf(char32_t character) { return character >= 0x1f1e6 && character <= 0x1f1ff; }

// Returns whether a character always belongs to the same grapheme as the character before it.
bool ExtendsGrapheme(char32_t character) {
    if (character == kJoiner || character == 0x200c) return true;
    if (character >= 0x1f3fb && character <= 0x1f3ff) return true;  // skin tones of emoji
    if (character >= 0xe0020 && character <= 0xe007f) return true;  // region codes in flags
    if (character >= 0x1160 && character <= 0x11ff) return true;    // Korean vowels and final consonants
    switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
        case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
        case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK: return true;
        default: return false;
    }
}

}  // namespace

char32_t ReadUtf8Character(std::string_view text, size_t& index) {
    auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    char32_t first = byte(index++);
    int more = first < 0xc2 ? 0 : first < 0xe0 ? 1 : first < 0xf0 ? 2 : first < 0xf5 ? 3 : 0;
    char32_t character = more ? first & (0x3f >> more) : first;
    size_t end = index;
    for (int i = 0; i < more; ++i, ++end) {
        if (end >= text.size() || (byte(end) & 0xc0) != 0x80) return first;
        character = character << 6 | (byte(end) & 0x3f);
    }
    index = end;
    return character;
}

size_t FindGraphemeEnd(std::string_view text, size_t index) {
    if (index >= text.size()) return text.size();
    char32_t last = ReadUtf8Character(text, index);
    bool isHalf = IsFlagHalf(last);
    while (index < text.size() && last >= ' ') {
        size_t behind = index;
        char32_t next = ReadUtf8Character(text, behind);
        bool isOtherHalf = isHalf && IsFlagHalf(next);
        // A joiner combines emoji into one grapheme, but not Arabic letters.
        bool isJoined = last == kJoiner && next >= 0x2190;
        if (!isOtherHalf && !isJoined && !ExtendsGrapheme(next)) break;
        isHalf = false;
        last = next;
        index = behind;
    }
    return index;
}

size_t FindGraphemeStart(std::string_view text, size_t index) {
    size_t begin = 0;  // start at the beginning, because the two characters of a flag can only be paired from there
    for (size_t end = 0; end < index && end < text.size();) {
        begin = end;
        end = FindGraphemeEnd(text, end);
    }
    return begin;
}

}  // namespace brawl::engine
