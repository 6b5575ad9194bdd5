#pragma once
#include "game/Engine.h"

namespace brawl::engine {
class Visual;
}

namespace brawl {

class Controller;

/// Puts a fighter somewhere else at once, and leaves a fading picture of him behind.
class SCRIPT Blink : public Component {
public:
    /// Moves what carries this a little way along its aim.
    SCRIPT void DoBlink();
    /// Moves a fighter here, if this lies inside the arena.
    SCRIPT void Go(Ref<Controller> controller);
    SCRIPT void LeaveTrail(Ref<SceneObject> owner);
};

/// Fades what is drawn on its object, and then hides it.
class FadeSprite : public Component {
public:
    void Update() override;

private:
    std::vector<Ref<engine::Visual>> visuals;
};

/// Shows and hides an object, again and again.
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
