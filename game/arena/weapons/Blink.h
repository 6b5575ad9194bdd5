#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class Controller;

/// Teleports a fighter. A fading image of the fighter stays behind.
class SCRIPT Blink : public Component {
public:
    /// Teleports the fighter who holds this object by 3 units in the direction of their aim.
    SCRIPT void DoBlink();
    /// Teleports a fighter to the position of this object, unless the object is outside of the arena.
    SCRIPT void Go(Ref<Controller> controller);
    /// Creates the fading image at the current position of a fighter.
    SCRIPT void LeaveTrail(Ref<SceneObject> owner);
};

/// Fades out everything that is drawn on its object, and then hides the object.
class FadeSprite : public Component {
public:
    void Update() override;

private:
    std::vector<Ref<engine::Visual>> visuals;
};

/// Shows and hides an object alternately.
class BlinkObject : public Component {
public:
    Ref<SceneObject> obj;
    float timeOn = 0;
    float timeOff = 0;

    void Update() override;

private:
    float counter = 0;
    bool isOn = false;
};

}  // namespace brawl
