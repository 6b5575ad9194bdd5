/*
 * Simulates members that push away from close neighbours, are lifted by a force that depends on
 * their height, and tire when pushed. Step looks around first, so that the pushes already affect
 * this step's tiredness and movement.
 */
#include "tests/bench/patchable/Member.h"

#include "tests/bench/patchable/Crowd.h"

namespace brawl::bench {

using namespace engine;

Member::Member(Crowd& crowd, int number)
    : position(0, 1, static_cast<float>(number)), crowd(crowd), force({{0, 5}, {1, 2}, {2, 0}}), number(number) {}
Member::~Member() {}

void Member::Step() {
    LookAround();
    if (!get_isTired()) velocity.y += HeightForce(position.y) * get_strength();
    Move();
}

Vector3 Member::get_position() const { return position; }
bool Member::get_isTired() const { return energy < 0.1f; }
float Member::get_strength() const { return 0.02f; }

void Member::LookAround() {
    const auto& members = crowd.get_members();
    for (int i = number - 3; i <= number + 3; ++i) {
        // Adding 300 keeps the index positive and closes the ring: member 0 looks at 297 to 299
        // and at 1 to 3. The number must match the size of the crowd.
        const Member& other = *members[static_cast<size_t>(i + 300) % 300];
        if (&other != this && Distance(other.get_position(), position) < 1.5f) Push(other);
    }
}

void Member::Push(const Member& from) {
    velocity += (position - from.get_position()).get_normalized() * from.get_strength();
    // Move gives back 0.002 in each step, so energy falls only with three or more pushes.
    energy = Clamp01(energy - 0.001f);
}

void Member::Move() {
    velocity = velocity * 0.98f - Vector3(0, 0.05f, 0);
    position += velocity * 0.02f;
    energy = Clamp01(energy + 0.002f);
}

float Member::HeightForce(float height) const { return force.Evaluate(height); }

void Leader::Step() {
    Member::Step();
    velocity.z += get_isTired() ? -get_strength() : get_strength();
}
float Leader::get_strength() const { return 0.04f; }

}  // namespace brawl::bench
