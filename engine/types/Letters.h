#pragma once
#include <string_view>

namespace brawl::engine {

/// The character at `index`, which moves behind it. Text is UTF-8; a damaged byte counts as a character.
char32_t TakeCharacter(std::string_view text, size_t& index);

// What a reader takes for one letter may be several characters: with accents, a flag, a family of joined pictures.

/// Where the letter that begins at `index` ends.
size_t EndOfLetter(std::string_view text, size_t index);
/// Where the letter that ends at `index` begins.
size_t BeginOfLetter(std::string_view text, size_t index);

}  // namespace brawl::engine
