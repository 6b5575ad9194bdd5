#pragma once
#include <string_view>

namespace brawl::engine {

/// Decodes the UTF-8 character at `index`, and moves `index` to the next character. Returns an invalid byte unchanged.
char32_t ReadUtf8Character(std::string_view text, size_t& index);

// A grapheme is what a reader sees as one letter. It can consist of several Unicode characters, for example a letter
// with accents, a flag, or a family emoji.

/// Returns the end of the grapheme that starts at `index`.
size_t FindGraphemeEnd(std::string_view text, size_t index);
/// Returns the start of the grapheme that ends at `index`.
size_t FindGraphemeStart(std::string_view text, size_t index);

}  // namespace brawl::engine
