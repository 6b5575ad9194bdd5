#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Text;
}

class UIExtension {
public:
    /// Sets the text of an element. Text that is longer than `uiLen` is cut off and ends with "...". A length of 0
    /// means the width of the element.
    static void SetTextAutoAdaptLength(Ref<engine::Text> text, const std::string& content, float uiLen = 0);
};

}  // namespace brawl
