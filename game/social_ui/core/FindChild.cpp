#include "game/social_ui/core/FindChild.h"

#include <utility>

#include "engine/canvas/Button.h"
#include "engine/canvas/EventSystem.h"

namespace brawl {

void AddClickListener(const Component& owner, std::string_view path, const char* listenerName,
                      std::function<void()> onClick) {
    FindChild<engine::Button>(owner.get_object(), path)
        ->onClick.AddListener({&owner, listenerName, std::move(onClick)});
}

void AddOutsideClickListener(const Component& owner, std::string_view path, const char* listenerName,
                             std::function<void()> onClick) {
    AddClickListener(owner, path, listenerName, [onClick = std::move(onClick)] {
        // Don't treat the next click as the second one of a double-click, which can't press another control.
        if (Ref<engine::EventSystem> events = engine::EventSystem::get_current())
            events->get_pointer()->lastClickTime = -1;
        onClick();
    });
}

}  // namespace brawl
