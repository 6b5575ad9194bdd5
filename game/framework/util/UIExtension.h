#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Text;
}

class UIExtension {
public:
    /// Writes as much of the text as fits into the length, and "..." for what doesn't; 0 = the element's width.
    static void SetTextAutoAdaptLength(Ref<engine::Text> text, const std::string& content, float uiLen = 0);
};

}  // namespace brawl
