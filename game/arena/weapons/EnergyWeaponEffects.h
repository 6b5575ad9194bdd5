#pragma once
#include "game/Engine.h"

namespace brawl {

class Weapon;

// Components that work while an energy weapon is active, such as a flamethrower.

/// Shows an object while the weapon is active.
class EnableObjectIfActive : public Component {
public:
    Ref<SceneObject> obj;

    void Start() override;
    void Update() override;
    void CheckVisualable();

private:
    Ref<Weapon> weapon;
};

/// Emits particles while the weapon is active. If a fighter holds the weapon, the second to fourth element of "parts"
/// are replaced by the fighter's magma particles.
class EnableParticleIfActive : public Component {
public:
    std::vector<Ref<ParticleSystem>> parts;

    void Start() override;
    void Update() override;
    void Disabled() override;

private:
    void SetEmission(bool isEmitting);

    Ref<Weapon> weapon;
};

/// Enables a component while the weapon is active.
class EnableScriptIfActive : public Component {
public:
    Ref<Component> scriptToEnable;

    void Start() override;
    void Update() override;

private:
    Ref<Weapon> weapon;
};

}  // namespace brawl
