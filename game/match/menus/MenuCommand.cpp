/*
 * Adds the configured call on the root object to the button's click event.
 */
#include "game/match/menus/MenuCommand.h"

#include "engine/canvas/Button.h"

namespace brawl {

void MenuCommand::Start() {
    GetComponent<engine::Button>()->onClick.calls.push_back({get_object()->get_root(), call, argument});
}

}  // namespace brawl
