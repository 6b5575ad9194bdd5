#include "game/arena/hazards/LavaFlow.h"

#include "engine/audio/AudioSource.h"
#include "engine/render/MeshRenderer.h"

namespace brawl {

constexpr float kTurn = 5, kWayPerTurn = 0.5f, kLength = 15;

void LavaFlow::Start() {
    mat = GetComponent<engine::MeshRenderer>()->get_material();
    au = GetComponent<AudioSource>();
}

void LavaFlow::Update() {
    counter += Time::get_deltaTime();
    if (counter > kTurn && !(hasStarted && alwaysOn)) Turn();
    Run();
    PlaceEnds((std::abs(currentX) - std::abs(currentStart)) / kWayPerTurn);
    Stretch();
}

void LavaFlow::Turn() {
    hasStarted = true;
    isOn = !isOn;
    counter = speed = 0;
    currentStart = target;
    target -= kWayPerTurn;
}

/// Moves the lava's texture towards "target", with increasing speed.
void LavaFlow::Run() {
    float dt = Time::get_deltaTime();
    currentX = mat->get_textureOffset().x;
    if (currentX <= target) return;
    speed += speed * dt - 0.01f * dt;
    currentX = std::max(currentX + speed * 0.5f * dt, target);
    mat->set_textureOffset({currentX, 0});
}

void LavaFlow::PlaceEnds(float progress) {
    Vector3 source = startPoint->get_position(), front = source;
    if (hasStarted) front += Vector3::down * (progress * kLength);
    Vector3 upper = isOn || !hasStarted ? source : front,
            lower = isOn || !hasStarted ? front : source + Vector3::down * kLength;
    for (auto [end, place] : {std::pair(startCube, upper), std::pair(endCube, lower)}) {
        place.y = Clamp(place.y, -100, source.y - 2);
        end->set_position(place);
    }
}

void LavaFlow::Stretch() {
    Vector3 upper = startCube->get_position(), lower = endCube->get_position();
    float length = Distance(upper, lower);
    bool hurts = length >= 0.05f;
    damageCube->set_position((upper + lower) * 0.5f);
    damageCube->set_localScale({0.5f, 1, length});
    damageCube->SetActive(hurts);
    if (au) au->volume = Lerp(au->volume, hurts ? 0.5f : 0, Time::get_deltaTime() * 3);
}

}  // namespace brawl
