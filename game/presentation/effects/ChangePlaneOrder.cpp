/*
 * Uses "run" as a trigger: the next Update clears it and applies the sorting settings once to the
 * Visual, which must exist on the same object.
 */
#include "game/presentation/effects/ChangePlaneOrder.h"

#include "engine/console/Log.h"
#include "engine/render/Visual.h"

namespace brawl {

void ChangePlaneOrder::Update() {
    if (!run) return;
    run = false;
    Ref<engine::Visual> visual = GetComponent<engine::Visual>();
    visual->sortingLayerName = orderName;
    visual->sortingOrder = orderLayer;
    engine::Log::Info("改变成功");
}

}  // namespace brawl
