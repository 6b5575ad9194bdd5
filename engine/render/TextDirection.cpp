/*
 * Splits a text at its line breaks and lets FriBidi find the levels of each paragraph separately,
 * so that the direction of one doesn't influence the next.
 */
#include "engine/render/TextDirection.h"

#include <fribidi.h>

#include <algorithm>

namespace brawl::engine {

std::vector<int> FindDirectionLevels(std::u32string_view text) {
    std::vector<int> levels;
    levels.reserve(text.size() + 1);
    // The number of levels found so far is also the index at which the next paragraph begins.
    while (levels.size() < text.size()) {
        const std::u32string_view rest = text.substr(levels.size());
        const std::u32string_view paragraph = rest.substr(0, rest.find(U'\n'));
        const std::vector<FriBidiChar> characters(paragraph.begin(), paragraph.end());
        const int length = static_cast<int>(characters.size());
        std::vector<FriBidiCharType> types(length);
        std::vector<FriBidiBracketType> brackets(length);
        std::vector<FriBidiLevel> paragraphLevels(length);
        fribidi_get_bidi_types(characters.data(), length, types.data());
        fribidi_get_bracket_types(characters.data(), length, types.data(), brackets.data());
        // Set again for each paragraph, because the call replaces it with the direction it found.
        FriBidiParType direction = FRIBIDI_PAR_ON;  // determined by the first letter
        if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction,
                                                paragraphLevels.data()) == 0)
            std::ranges::fill(paragraphLevels, 0);  // not enough memory
        levels.insert(levels.end(), paragraphLevels.begin(), paragraphLevels.end());
        levels.push_back(0);  // the line break
    }
    // Removes the level added for a line break that the last paragraph doesn't have: "ab\ncd"
    // gives 6 levels for 5 characters.
    levels.resize(text.size());
    return levels;
}

}  // namespace brawl::engine
