#pragma once
#include "game/Engine.h"

namespace brawl {

/// Creates small pictures of objects, for example for a list of weapons.
class SCRIPT Thumbnail {
public:
    /// Returns a side view of the object with a transparent background. The object can be part of a template.
    SCRIPT static Ref<engine::Sprite> Take(Ref<SceneObject> original, int width, int height);
};

}  // namespace brawl
