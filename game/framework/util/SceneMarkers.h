#pragma once
#include "game/Engine.h"

namespace brawl {

/// Destroys its object when the time has run out.
class SCRIPT RemoveAfterSeconds : public Component {
public:
    SCRIPT float time = 5;
    void Update() override;
};

/// Destroys its object once it has lived three seconds and left the play area.
class RemoveOffScreen : public Component {
public:
    float counter = 0;
    void Update() override;
};

// What follows only marks objects for others to find.

/// Goes when the level changes or the weapons are cleared.
class SCRIPT RemoveOnLevelChange : public Component {};
/// Goes when the projectile that carries it hits.
class RemoveParticles : public Component {};
/// A particle system that stays on its body when the others are released.
class RemovePart : public Component {};
/// Holds a fighter's visible parts.
class Renderers : public Component {};
class ResolutionSetting : public Component {};
class SetTargetFrameRate : public Component {};

}  // namespace brawl
