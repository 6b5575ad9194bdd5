/*
 * Gives a few weapons their own behavior: a bow that bends with its charge, a bomb with a
 * countdown, and an object that triggers an effect on touch. The bow follows the weapon's charge
 * like a damped spring, pulled in Update and slowed in FixedStep. The bomb copies the state of its
 * spawner in each frame, and uses the copy when it is destroyed. The touch effect is sent by name
 * to the object's own components.
 */
#include "game/arena/weapons/SpecialWeapons.h"

#include <fmt/format.h>

#include "engine/physics/Rigidbody.h"
#include "engine/render/TextRenderer.h"
#include "engine/scene/Message.h"
#include "game/arena/Damage.h"
#include "game/arena/shots/Spawners.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

// --- BowHandler

void BowHandler::Start() { weapon = GetComponentInParent<Weapon>(); }
// Slows the string in each physics step. Without this, it would swing around its target without
// settling.
void BowHandler::FixedStep() { drawVelocity *= 0.8f; }

void BowHandler::Update() {
    float drawAmount = weapon ? weapon->currentCharge / weapon->maxChargeTime : 0;
    // The pull grows with the distance from the target, up to a distance of 1, and points towards
    // it. The string can therefore overshoot a little before it rests.
    float dt = Time::get_deltaTime(), pull = dt * Clamp01(std::abs(drawAmount - currentDraw));
    drawVelocity += currentDraw < drawAmount ? pull : -pull;
    // Use the duration of the frame, so that the string stops while the game is paused.
    currentDraw += drawVelocity * velocityIncrease * dt / Time::get_fixedDeltaTime();

    // At half draw and a bendAmount of 20, the bend is 10 degrees. The upper parts then stand at
    // 115 and 25, the lower ones at -115 and -25, and the string is at z = 0.7.
    float bend = currentDraw * bendAmount;
    auto setAngle = [](const Ref<SceneObject>& part, float angle) {
        if (part) part->set_localEulerAngles({angle, 0, 0});
    };
    setAngle(top1, bend + 105);
    setAngle(top2, bend + 15);
    setAngle(bot1, -105 - bend);
    setAngle(bot2, -15 - bend);
    if (stringPos) stringPos->set_localPosition({0, 0, currentDraw * 0.8f + 0.3f});
}

// --- BombSpawn

void BombSpawn::Start() {
    text = GetComponentInChildren<engine::TextRenderer>();
    bombScipt = GetComponentInChildren<SpawnObjectAfterDelay>();
}

// Remembers the state while the spawner exists, because it may already be gone when Destroyed
// needs the time and the weapon.
void BombSpawn::LateUpdate() {
    if (!bombScipt) return;
    isTimeUp = bombScipt->secondsBeforeSpawn < 0;
    weaponId = bombScipt->fromWeaponId;
    if (text) text->text = fmt::format("{:.0f}", std::max(bombScipt->secondsBeforeSpawn, 0.0f));
}

void BombSpawn::Destroyed() {
    if (isTimeUp) Explode();
}

// The sign of z decides the half, and exactly 0 belongs to the half with negative z. A fighter
// counts by the position of the head, and one without a head is skipped.
void BombSpawn::Explode() {
    bool isLeftHalf = get_object()->get_position().z > 0;
    for (const Ref<HealthHandler>& fighter : Scene::FindAll<HealthHandler>()) {
        Ref<SceneObject> head = FindPart<Head>(fighter->get_object());
        if (!head || (head->get_position().z > 0) != isLeftHalf) continue;
        DealDamage(fighter, {.damage = 200, .weapon = weaponId, .cause = RecordAttack::explosion, .isFixed = true});
    }
}

// --- BluntCollision

void BluntCollision::ContactBegin(const Contact& contact) {
    if (!contact.rigidbody || specialEffect.empty()) return;
    Ref<Controller> fighter = contact.rigidbody->get_object()->get_root()->GetComponent<Controller>();
    Ref<TeamHolder> holder = GetComponent<TeamHolder>();
    // Without a TeamHolder on this object nothing happens, because the owner would be unknown and
    // could be hit by their own effect.
    if (fighter && holder && fighter->playerID != holder->team)
        engine::Message::Send(*get_object(), specialEffect, contact.rigidbody);
}

}  // namespace brawl
