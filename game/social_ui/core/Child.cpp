#include "game/social_ui/core/Child.h"

#include <utility>

#include "engine/canvas/Button.h"

namespace brawl {

void HearClicks(const Component& owner, std::string_view path, const char* key, std::function<void()> clicked) {
    Child<engine::Button>(owner.get_object(), path)->onClick.AddListener({&owner, key, std::move(clicked)});
}

}  // namespace brawl
