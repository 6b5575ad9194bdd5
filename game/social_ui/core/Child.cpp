/*
 * Connects a button below a component with a callback, which is registered under its owner and a
 * listener name.
 */
#include "game/social_ui/core/Child.h"

#include <utility>

#include "engine/canvas/Button.h"

namespace brawl {

void HearClicks(const Component& owner, std::string_view path, const char* listenerName,
                std::function<void()> onClick) {
    Child<engine::Button>(owner.get_object(), path)->onClick.AddListener({&owner, listenerName, std::move(onClick)});
}

}  // namespace brawl
