#pragma once
#include "game/Engine.h"

namespace brawl {

class Weapon;

// What goes on while an energy weapon is switched on.

/// Shows an object.
class EnableObjectIfActive : public Component {
public:
    Ref<SceneObject> obj;

    void Start() override;
    void Update() override;
    void CheckVisualable();

private:
    Ref<Weapon> weapon;
};

/// Lets particles flow. Beside the first system of the list, the holder's own magma flows along.
class EnableParticleIfActive : public Component {
public:
    std::vector<Ref<ParticleSystem>> parts;

    void Start() override;
    void Update() override;
    void Disabled() override;

private:
    void Flow(bool on);

    Ref<Weapon> weapon;
};

/// Runs a component.
class EnableScriptIfActive : public Component {
public:
    Ref<Component> scriptToEnable;

    void Start() override;
    void Update() override;

private:
    Ref<Weapon> weapon;
};

}  // namespace brawl
