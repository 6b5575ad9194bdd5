#include "tests/types/samples/Walker.h"

namespace brawl::samples {

using namespace engine;

Luggage::Luggage() : weight(20) {}

int Walker::count = 4;

Walker::Foot::Foot(Side side, int toeCount) : side(side), toeCount(toeCount) {}

void Walker::Update() {}
void Walker::Start() {}
int Walker::GetTotalWeight(int luggageWeight) { return luggageWeight + 1; }

float Walker::GetWalkedDistance(float seconds, float speed, Side side, Vector3 start) {
    return seconds * speed * static_cast<float>(side) + start.x;
}
void Walker::TakeLuggage(std::unique_ptr<Luggage> newLuggage, Callback<int, const std::string&>, Component*) {
    luggage = std::move(newLuggage);
}
std::string Walker::get_label() const { return "<" + label + ">"; }
void Walker::set_label(std::string newLabel) { label = std::move(newLabel); }
const std::vector<std::vector<Step>>& Walker::get_plans() const { return plans; }

void Walker::MeasureVector(Vector3 vector, out<float> length, int& callCount) const {
    length = vector.get_magnitude();
    ++callCount;
}

std::vector<Ref<Walker>> Walker::AppendSelf(std::vector<Ref<Walker>> walkers, Callback<int> onCounted) {
    onCounted(static_cast<int>(walkers.size()));
    walkers.push_back(this);
    return walkers;
}

void Runner::LateUpdate() {}
void Runner::Update() {}

}  // namespace brawl::samples
