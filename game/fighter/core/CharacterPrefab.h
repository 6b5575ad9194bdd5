#pragma once
#include "game/Engine.h"

namespace brawl {

/// The one object tree that every fighter is copied from.
class SCRIPT CharacterPrefab {
public:
    SCRIPT static Ref<SceneObject> get_Prefab();
    /// Set once; later ones are ignored.
    SCRIPT static void set_Prefab(Ref<SceneObject> value);
};

}  // namespace brawl
