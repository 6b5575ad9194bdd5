#pragma once
#include "game/Engine.h"

namespace brawl {

/// The template that is copied to create a fighter.
class SCRIPT CharacterPrefab {
public:
    SCRIPT static Ref<SceneObject> get_Prefab();
    /// Sets the template. Does nothing if there already is one.
    SCRIPT static void set_Prefab(Ref<SceneObject> value);
};

}  // namespace brawl
