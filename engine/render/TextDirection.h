#pragma once
#include <string_view>
#include <vector>

namespace brawl::engine {

/// Returns the level of each character according to the Unicode Bidirectional Algorithm. Characters with an even level
/// are read from left to right, and those with an odd level from right to left, such as Arabic and Hebrew letters. A
/// part with a higher level lies within a part with a lower one: the English word in a Hebrew sentence has level 2.
std::vector<int> FindDirectionLevels(std::u32string_view text);

inline bool IsRightToLeft(int directionLevel) { return directionLevel % 2 == 1; }

}  // namespace brawl::engine
