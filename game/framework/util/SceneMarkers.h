#pragma once
#include "game/Engine.h"

namespace brawl {

/// Destroys its object when `time`, in seconds, has passed.
class SCRIPT RemoveAfterSeconds : public Component {
public:
    SCRIPT float time = 5;
    float shrinkSeconds = 0;  ///< has no effect; templates of mods may contain it
    void Update() override;
};

/// Destroys its object if it is outside of the arena, but not in the first three seconds.
class RemoveOffScreen : public Component {
public:
    float counter = 0;
    void Update() override;
};

// The following components mark objects, so that other code can find or recognize them.

/// Marks an object that is destroyed when the level changes or when all weapons are removed.
class SCRIPT RemoveOnLevelChange : public Component {
public:
    static void DestroyMarkedObjects();
};
/// Marks an effect that is destroyed when its projectile hits something.
class RemoveParticles : public Component {};
/// Marks a particle system that stays attached to its object when the others are detached.
class RemovePart : public Component {};
/// Marks the object that contains the visible parts of a fighter.
class Renderers : public Component {};
/// Has no effect. Scenes may contain this component.
class ResolutionSetting : public Component {};
/// Has no effect. Scenes may contain this component.
class SetTargetFrameRate : public Component {};

}  // namespace brawl
