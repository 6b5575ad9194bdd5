/*
 * Finds a button by its path below a component and registers a callback there, together with owner
 * and listener name.
 */
#include "game/social_ui/core/FindChild.h"

#include <utility>

#include "engine/canvas/Button.h"

namespace brawl {

void AddClickListener(const Component& owner, std::string_view path, const char* listenerName,
                      std::function<void()> onClick) {
    FindChild<engine::Button>(owner.get_object(), path)
        ->onClick.AddListener({&owner, listenerName, std::move(onClick)});
}

}  // namespace brawl
