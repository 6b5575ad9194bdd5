#pragma once
#include "game/Engine.h"

namespace brawl {

/// Small pictures of things, for lists in which one chooses among them.
class SCRIPT Thumbnail {
public:
    /// The object as it looks from the side, without a background. It may be part of a template.
    SCRIPT static Ref<engine::Sprite> Take(Ref<SceneObject> original, int width, int height);
};

}  // namespace brawl
