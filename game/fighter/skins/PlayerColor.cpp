/*
 * Keeps sprites, meshes, images, particles and lines in the color of their fighter.
 * PlayerColor::Start finds the fighter's CharacterInformation, applies the current material and
 * subscribes to later changes; both paths end in the ApplyFighterMaterial of the subclass.
 * Subclasses that need components must therefore look them up before they call the Start of the
 * base class. Two of them also flash after a hit: they poll HealthHandler each frame and use
 * ishealth to remember which of the two looks is shown.
 */
#include "game/fighter/skins/PlayerColor.h"

#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"

namespace brawl {

using GameRuntime::CharacterMaterialChangeEventArgs;

/// Returns whether the fighter flashes because it was hit. The flashing stops while the game is paused.
static bool IsFlashing(const HealthHandler& health) {
    constexpr float kFlashSeconds = 0.1f;
    return health.sinceDamage < kFlashSeconds && Time::get_frameHasFixedStep();
}

void PlayerColor::Start() {
    char_info_ = get_object()->get_root()->GetComponent<CharacterInformation>();
    // An object whose root has no CharacterInformation keeps its own color and needs no events.
    if (!char_info_) return;
    if (Ref<Material> material = get_fighterMaterial()) ApplyFighterMaterial(*material);
    if (!GameEntry::Event) return;
    handler = EventHandler(this, "PlayerColor", [this](Ref<Object> sender, EventArguments arguments) {
        OnCharacterMaterialChange(sender, arguments);
    });
    GameEntry::Event->Subscribe(CharacterMaterialChangeEventArgs::get_EventID(), handler);
}

void PlayerColor::OnCharacterMaterialChange(Ref<Object> sender, EventArguments) {
    Ref<Material> material = get_fighterMaterial();
    // The event can come from another fighter, so the sender decides whether it concerns this one.
    if (sender == char_info_ && material) ApplyFighterMaterial(*material);
}

void PlayerColor::Destroyed() {
    // The handler is empty if Start returned before it subscribed.
    if (handler && GameEntry::Event)
        GameEntry::Event->Unsubscribe(CharacterMaterialChangeEventArgs::get_EventID(), handler);
}

Ref<Material> PlayerColor::get_fighterMaterial() { return char_info_ ? char_info_->GetCharMaterial() : nullptr; }

// --- SetColorWhenDamaged

void SetColorWhenDamaged::Start() {
    sprite = GetComponent<engine::SpriteRenderer>();
    meshRend = GetComponent<engine::MeshRenderer>();
    health = GetComponentInParent<HealthHandler>();
    PlayerColor::Start();
}

void SetColorWhenDamaged::ApplyFighterMaterial(Material& material) {
    if (sprite) sprite->color = material.get_color();
    if (meshRend) meshRend->sharedMaterial = &material;
}

void SetColorWhenDamaged::Update() {
    if (!health) return;
    bool isFlashing = IsFlashing(*health);
    // During a flash, each call changes the look. If the flash ends on red, ishealth is still
    // false, and one more pass restores the normal look.
    if (!isFlashing && ishealth) return;
    ishealth = !ishealth;  // alternates between red and the normal color
    Ref<Material> fighterMaterial = get_fighterMaterial();
    if (ishealth) {
        if (fighterMaterial) return ApplyFighterMaterial(*fighterMaterial);
        if (sprite) sprite->color = startColor;
        if (meshRend) meshRend->sharedMaterial = startMat;
        return;
    }
    // Must run before red is applied, or red would be stored as the normal look. With a fighter
    // material nothing is stored, because that material is fetched again when red ends.
    if (!fighterMaterial) {
        if (sprite) startColor = sprite->color;
        if (meshRend) startMat = meshRend->sharedMaterial;
    }
    if (sprite) sprite->color = {1, 0, 0, 1};
    if (meshRend) meshRend->sharedMaterial = red;
}

// --- SetImageColor

static void SetGraphicsColor(const Component& component, Color color, bool includeText) {
    if (Ref<engine::Image> image = component.GetComponent<engine::Image>()) image->color = color;
    if (Ref<engine::Text> text = includeText ? component.GetComponent<engine::Text>() : nullptr) text->color = color;
}

void SetImageColor::ApplyFighterMaterial(Material& material) { SetGraphicsColor(*this, material.get_color(), false); }
void SetImageColorByID::ApplyFighterMaterial(Material& material) {
    SetGraphicsColor(*this, material.get_color(), true);
}

// --- SetParticleColor

void SetParticleColor::Start() {
    particle_system_ = GetComponent<ParticleSystem>();
    PlayerColor::Start();
    // PlayerColor::Start applies nothing without a material, so this call gives the particles the
    // color of a line.
    if (!get_fighterMaterial()) UpdateColor();
}

void SetParticleColor::ApplyFighterMaterial(Material&) { UpdateColor(); }

/// Sets the color of the particles. If the fighter has no color yet, the color of its lines is used.
void SetParticleColor::UpdateColor() {
    if (!particle_system_) return;
    Ref<Material> material = get_fighterMaterial();
    // In this mode, the lines are no substitute: without a fighter material, the particles keep
    // their own.
    if (setMaterialInstead) {
        if (material) particle_system_->sharedMaterial = material;
        return;
    }
    Ref<LineRenderer> line = get_object()->get_root()->GetComponentInChildren<LineRenderer>();
    if (!material && line) material = line->sharedMaterial;
    if (material) particle_system_->startColor = material->get_color();
}

// --- SetLinePositions

void SetLinePositions::Start() {
    line = GetComponent<LineRenderer>();
    health = get_object()->get_root()->GetComponent<HealthHandler>();
    line->set_positionCount(static_cast<int>(transforms.size()));
    PlayerColor::Start();
}

void SetLinePositions::ApplyFighterMaterial(Material& material) { line->sharedMaterial = &material; }

void SetLinePositions::LateUpdate() {
    for (size_t i = 0; i < transforms.size(); ++i) {
        Vector3 position = transforms[i]->get_position();
        // The x coordinate is fixed at 0, so the line stays flat even if a body part leaves that
        // plane.
        line->SetPosition(static_cast<int>(i), {0, position.y, position.z});
    }
    line->set_enabled(true);
    if (!health) return;
    bool isFlashing = IsFlashing(*health);
    // Alternates as in SetColorWhenDamaged::Update, including the extra pass after a flash that
    // ends on dmgMat.
    if (!isFlashing && ishealth) return;
    ishealth = !ishealth;
    if (!ishealth)
        line->sharedMaterial = dmgMat;
    else if (Ref<Material> fighterMaterial = get_fighterMaterial())
        ApplyFighterMaterial(*fighterMaterial);
}

}  // namespace brawl
