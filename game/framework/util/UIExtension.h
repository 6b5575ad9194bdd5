#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Text;
}

class UIExtension {
public:
    /// Sets the text of an element. Text that is wider than `maxWidth` is cut off and ends with "...". A width of 0
    /// means the width of the element.
    static void SetTextAutoAdaptLength(Ref<engine::Text> text, const std::string& content, float maxWidth = 0);
};

}  // namespace brawl
