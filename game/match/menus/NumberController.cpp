/*
 * Rewrites the label from the number on every frame, with a separator before each group of three
 * digits.
 */
#include "game/match/menus/NumberController.h"

#include "engine/canvas/Text.h"

namespace brawl {

void NumberController::Update() {
    if (!textComponent) textComponent = GetComponent<engine::Text>();
    if (!textComponent) return;
    std::string text = std::to_string(number);
    // Works from the right and doesn't count the minus sign: -100 stays whole, and -1000 becomes
    // -1,000.
    for (size_t at = text.size(), first = number < 0 ? 1 : 0; at > first + 3;) text.insert(at -= 3, split);
    textComponent->text = text;
}

}  // namespace brawl
