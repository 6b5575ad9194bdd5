/*
 * Copies the isActive flag of a weapon to an object, to particle systems or to another component.
 * The weapon is searched among the parents, and the flag is read again in each update, so the
 * weapon doesn't need to know these effects.
 */
#include "game/arena/weapons/EnergyWeaponEffects.h"

#include "engine/render/ParticleSystem.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void EnableObjectIfActive::Start() { CheckVisualable(); }
void EnableObjectIfActive::Update() { CheckVisualable(); }

// Looks for the weapon again while it is missing, because Weapon::Enabled can call this before
// Start has run.
void EnableObjectIfActive::CheckVisualable() {
    if (!weapon) weapon = GetComponentInParent<Weapon>();
    if (weapon && obj) obj->SetActive(weapon->isActive);
}

void EnableParticleIfActive::Start() {
    weapon = GetComponentInParent<Weapon>();
    Ref<SceneObject> root = get_object()->get_root();
    if (!root->GetComponent<Controller>()) return;
    // Makes room for indexes 1 to 3 and leaves element 0 alone. The first pass puts "Particle
    // System (4)" into index 1, and the last puts the name without a suffix into index 3. Objects
    // that aren't found become null, which SetEmission skips.
    parts.resize(std::max<size_t>(parts.size(), 4));
    constexpr const char* kSuffixes[] = {"(4)", "(1)", ""};
    for (size_t i = 0; i < 3; ++i) {
        std::string name = std::string("Particle System") + (*kSuffixes[i] ? " " : "") + kSuffixes[i];
        Ref<SceneObject> particles = root->Find("Effects/MagmaParts/" + name);
        parts[i + 1] = particles ? particles->GetComponent<ParticleSystem>() : nullptr;
    }
}

void EnableParticleIfActive::SetEmission(bool isEmitting) {
    for (const Ref<ParticleSystem>& part : parts)
        if (part) part->emission = isEmitting;
}

void EnableParticleIfActive::Update() { SetEmission(weapon && weapon->isActive); }
// Updates stop while the component is disabled, so the particles must be switched off here or they
// would go on.
void EnableParticleIfActive::Disabled() { SetEmission(false); }

void EnableScriptIfActive::Start() { weapon = GetComponentInParent<Weapon>(); }

void EnableScriptIfActive::Update() {
    if (scriptToEnable) scriptToEnable->set_enabled(weapon && weapon->isActive);
}

}  // namespace brawl
