#include "tests/types/samples/Walker.h"

namespace brawl::samples {

using namespace engine;

Luggage::Luggage() : weight(20) {}

int Walker::count = 4;

Walker::Foot::Foot(Side side, int toes) : side(side), toes(toes) {}

void Walker::Update() {}
void Walker::Start() {}
int Walker::Carry(int weight) { return weight + 1; }

float Walker::Walk(float seconds, float speed, Side side, Vector3 from) {
    return seconds * speed * static_cast<float>(side) + from.x;
}
void Walker::Meet(std::unique_ptr<Luggage> gift, Callback<int, const std::string&>, Component*) {
    luggage = std::move(gift);
}
std::string Walker::get_label() const { return "<" + label + ">"; }
void Walker::set_label(std::string to) { label = std::move(to); }
const std::vector<std::vector<Step>>& Walker::get_plans() const { return plans; }

void Walker::Measure(Vector3 at, out<float> length, int& calls) const {
    length = at.get_magnitude();
    ++calls;
}

std::vector<Ref<Walker>> Walker::Invite(std::vector<Ref<Walker>> guests, Callback<int> then) {
    then(static_cast<int>(guests.size()));
    guests.push_back(this);
    return guests;
}

void Runner::LateUpdate() {}
void Runner::Update() {}

}  // namespace brawl::samples
