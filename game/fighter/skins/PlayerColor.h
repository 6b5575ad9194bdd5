#pragma once
#include "game/Engine.h"
#include "game/framework/boot/EventManager.h"

namespace brawl {

class CharacterInformation;
class HealthHandler;

/// Base class for components that show the color of their fighter.
class PlayerColor : public Component {
public:
    void Start() override;
    void Destroyed() override;

protected:
    /// Called when the fighter's color is set or changed. Subclasses apply the color to their object.
    virtual void ApplyFighterMaterial(Material& material) = 0;
    Ref<Material> get_fighterMaterial();

    Ref<CharacterInformation> char_info_;

private:
    void OnCharacterMaterialChange(Ref<Object> sender, EventArguments arguments);

    EventHandler handler;
};

/// Gives a sprite or mesh the fighter's color, and lets it flash red when the fighter is hurt.
class SetColorWhenDamaged : public PlayerColor {
public:
    Ref<Material> red;  ///< used for meshes; sprites only change their color

    void Start() override;
    void Update() override;

protected:
    void ApplyFighterMaterial(Material& material) override;

private:
    bool ishealth = true;  // true while the normal color is shown
    Color startColor;
    Ref<Material> startMat;
    Ref<engine::SpriteRenderer> sprite;
    Ref<engine::MeshRenderer> meshRend;
    Ref<HealthHandler> health;
};

/// Gives an image in the menus the fighter's color.
class SetImageColor : public PlayerColor {
protected:
    void ApplyFighterMaterial(Material& material) override;
};

/// Shows the image and the text on the same object in the fighter's color.
class SetImageColorByID : public PlayerColor {
protected:
    void ApplyFighterMaterial(Material& material) override;
};

/// Gives particles the fighter's color.
class SetParticleColor : public PlayerColor {
public:
    bool setMaterialInstead = false;  ///< true: uses the fighter's material instead of only its color

    void Start() override;

protected:
    void ApplyFighterMaterial(Material& material) override;

private:
    void UpdateColor();

    Ref<ParticleSystem> particle_system_;
};

/// Draws a line through several body parts. A fighter's visible body consists of such lines.
class SetLinePositions : public PlayerColor {
public:
    std::vector<Ref<SceneObject>> transforms;
    Ref<Material> dmgMat;  ///< used while the line flashes because the fighter was hurt

    void Start() override;
    /// Moves the line after all scripts have run. Otherwise, the body would stay behind for one frame when a script
    /// moves the fighter.
    void LateUpdate() override;

protected:
    void ApplyFighterMaterial(Material& material) override;

private:
    bool ishealth = true;
    Ref<LineRenderer> line;
    Ref<HealthHandler> health;
};

}  // namespace brawl
