#pragma once
#include "game/Engine.h"
#include "game/framework/boot/EventManager.h"

namespace brawl {

class CharacterInformation;
class HealthHandler;

/// Follows the colour of the fighter that it belongs to.
class PlayerColor : public Component {
public:
    void Start() override;
    void Destroyed() override;

protected:
    /// The fighter has got another colour, or its first one.
    virtual void Paint(Material& material) = 0;
    Ref<Material> get_fighterMaterial();

    Ref<CharacterInformation> char_info_;

private:
    void OnCharacterMaterialChange(Ref<Object> sender, EventArguments arguments);

    EventHandler handler;
};

/// Paints a sprite or mesh, and flashes when the fighter is hurt.
class SetColorWhenDamaged : public PlayerColor {
public:
    Ref<Material> red;

    void Start() override;
    void Update() override;

protected:
    void Paint(Material& material) override;

private:
    bool ishealth = true;  // the usual look is shown
    Color startColor;
    Ref<Material> startMat;
    Ref<engine::SpriteRenderer> sprite;
    Ref<engine::MeshRenderer> meshRend;
    Ref<HealthHandler> health;
};

/// An interface image in the fighter's colour.
class SetImageColor : public PlayerColor {
protected:
    void Paint(Material& material) override;
};

/// Image and text, if there are any.
class SetImageColorByID : public PlayerColor {
protected:
    void Paint(Material& material) override;
};

class SetParticleColor : public PlayerColor {
public:
    bool setMaterialInstead = false;

    void Start() override;

protected:
    void Paint(Material& material) override;

private:
    void UpdateColor();

    Ref<ParticleSystem> particle_system_;
};

/// Draws a line through parts of the body: this is what one sees of a fighter.
class SetLinePositions : public PlayerColor {
public:
    std::vector<Ref<SceneObject>> transforms;
    Ref<Material> dmgMat;

    void Start() override;
    void Update() override;

protected:
    void Paint(Material& material) override;

private:
    bool ishealth = true;
    Ref<LineRenderer> line;
    Ref<HealthHandler> health;
};

}  // namespace brawl
