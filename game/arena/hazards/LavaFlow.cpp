/*
 * Lava whose whole movement derives from the texture offset of its material. Update runs the
 * timer, scrolls the texture, converts the scrolled distance into the two ends of the lava, and
 * then fits the damage area and the sound to these ends. The order matters, because each step
 * reads what the one before has stored.
 */
#include "game/arena/hazards/LavaFlow.h"

#include "engine/audio/AudioSource.h"
#include "engine/render/MeshRenderer.h"

namespace brawl {

constexpr float kPhaseSeconds = 5, kOffsetPerPhase = 0.5f, kMaxLength = 15;
constexpr float kHiddenLength = 2;  // length of the lava between the source and the point where it becomes visible

void LavaFlow::Start() {
    mat = GetComponent<engine::MeshRenderer>()->get_material();
    au = GetComponent<AudioSource>();
}

void LavaFlow::Update() {
    counter += Time::get_deltaTime();
    if (counter > kPhaseSeconds && !(hasStarted && alwaysOn)) ToggleFlow();
    ScrollTexture();
    MoveUpperAndLowerEnd((std::abs(currentX) - std::abs(currentStart)) / kOffsetPerPhase);
    UpdateDamageArea();
}

float LavaFlow::get_dropSize() const { return dropSize; }

void LavaFlow::ToggleFlow() {
    hasStarted = true;
    isOn = !isOn;
    counter = speed = 0;
    // The old target becomes the new start, so the scrolling must be finished by now, or the lava
    // would jump. It takes about 4.7 seconds, just less than kPhaseSeconds.
    currentStart = target;
    target -= kOffsetPerPhase;
}

/// Moves the lava's texture towards "target", with increasing speed.
void LavaFlow::ScrollTexture() {
    float dt = Time::get_deltaTime();
    currentX = mat->get_textureOffset().x;
    if (currentX <= target) return;
    // The speed is negative and grows exponentially, because the offset runs downwards: 0, -0.5,
    // -1 and so on.
    speed += speed * dt - 0.01f * dt;
    currentX = std::max(currentX + speed * 0.5f * dt, target);
    mat->set_textureOffset({currentX, 0});
}

void LavaFlow::MoveUpperAndLowerEnd(float flowProgress) {
    Vector3 source = startPoint->get_position(), lavaFront = source;
    if (hasStarted) {
        // Example: an offset halfway from 0 to -0.5 gives a progress of 0.5, so the front is 7.5
        // units below the source.
        lavaFront += Vector3::down * (flowProgress * kMaxLength);
        dropSize = Clamp01(flowProgress * kMaxLength / kHiddenLength);
        if (!isOn) dropSize = 1 - dropSize;
    }
    Vector3 upper = isOn || !hasStarted ? source : lavaFront,
            lower = isOn || !hasStarted ? lavaFront : source + Vector3::down * kMaxLength;
    for (auto [end, position] : {std::pair(startCube, upper), std::pair(endCube, lower)}) {
        // Both ends stay at least 2 units below the source. While the front is still above that
        // point, they coincide, the length is 0 and nothing hurts; only dropSize changes.
        position.y = Clamp(position.y, -100, source.y - kHiddenLength);
        end->set_position(position);
    }
}

void LavaFlow::UpdateDamageArea() {
    Vector3 upper = startCube->get_position(), lower = endCube->get_position();
    float length = Distance(upper, lower);
    bool isFlowing = length >= 0.05f;
    damageCube->set_position((upper + lower) * 0.5f);
    damageCube->set_localScale({0.5f, 1, length});
    damageCube->SetActive(isFlowing);
    if (au) au->volume = Lerp(au->volume, isFlowing ? 0.5f : 0, Time::get_deltaTime() * 3);
}

void LavaFlow::Sync() {}

}  // namespace brawl
