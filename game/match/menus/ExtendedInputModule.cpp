/*
 * Gives static access to the pointer states of the input module created last; while there is none,
 * the result is null.
 */
#include "game/match/menus/ExtendedInputModule.h"

namespace brawl {

using engine::PointerEventRef;

static Ref<ExtendedInputModule> inputModule;

void ExtendedInputModule::Created() { inputModule = this; }

PointerEventRef ExtendedInputModule::GetPointerEventData(int pointerId) {
    return inputModule ? inputModule->GetPointerState(pointerId) : nullptr;
}

}  // namespace brawl
