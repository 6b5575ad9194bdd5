/*
 * Lowers a target height while a fighter stands on the pillar, and lets a Mover follow it like a
 * spring. Only the target height is synchronized; each device calculates the movement itself.
 */
#include "game/arena/movers/PillarHandler.h"

#include <cstring>

#include "engine/physics/Rigidbody.h"
#include "game/arena/movers/Mover.h"
#include "game/fighter/body/BodyPart.h"

namespace brawl {

void PillarHandler::Start() { startPosition = get_object()->get_position().y; }

void PillarHandler::Update() {
    MoveTowardsValue();
    sinceStoodOn += Time::get_deltaTime();
    if (isBeingStoodOn) sinceStoodOn = 0;
    // The pillar sinks by 1.5 units/s at multiplier 1. The 0.1 seconds bridge short gaps between
    // contacts.
    if (sinceStoodOn < 0.1f) value -= Time::get_deltaTime() * 1.5f * multiplier;
    if (valueCap != 0) value = Clamp(value, valueCap, 100);
    MapInfoSyncableBase::Update();
}

/// Moves the pillar towards its target height like a damped spring.
void PillarHandler::MoveTowardsValue() {
    float dt = Time::get_deltaTime();
    Ref<Mover> mover = Mover::GetOrAdd(get_object());
    // The Mover's position includes movements that are still pending, so several frames before a
    // fixed step don't correct the same distance twice.
    velocity += dt * (startPosition + value - mover->get_position().y) * 20;
    mover->Move(Vector3::up * (velocity * dt));
}

// Damping in fixed steps doesn't depend on the frame rate. Five steps leave about a third of the
// velocity.
void PillarHandler::FixedStep() { velocity *= 0.8f; }

void PillarHandler::ContactBegin(const Contact& contact) { Collide(contact); }
void PillarHandler::ContactStay(const Contact& contact) { Collide(contact); }

void PillarHandler::Collide(const Contact& contact) {
    bool isFighter = contact.rigidbody && contact.rigidbody->GetComponent<BodyPart>();
    if (isFighter && contact.point.y > get_object()->get_position().y + top) sinceStoodOn = 0;
}

std::vector<uint8_t> PillarHandler::GetData() {
    std::vector<uint8_t> data(sizeof value);
    std::memcpy(data.data(), &value, sizeof value);
    return data;
}

void PillarHandler::SetData(const std::vector<uint8_t>& data) {
    float height;
    if (data.size() != sizeof height) return;
    std::memcpy(&height, data.data(), sizeof height);
    // NaN or infinity would spread to the velocity and position of the pillar.
    if (std::isfinite(height)) value = height;
}

}  // namespace brawl
