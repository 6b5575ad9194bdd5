/*
 * Supplies small classes with easily predicted results, through which scripts can try overloads,
 * out parameters, inheritance, callbacks, exceptions and coroutines. Each overload of Move returns
 * a different kind of text, which shows the one that ran. Some state outlasts a call: a Walker
 * keeps its parcel and a stored function, and Rest holds a flag over several frames.
 */
#include "Samples.h"

namespace brawl {

void Stop::Rename(const std::string& newName) { name = newName; }
float Stop::get_height() const { return place.y; }

int Parcel::aliveCount = 0;
Parcel::Parcel(const std::string& content, int weight) : content(content), weight(weight) { ++aliveCount; }
Parcel::~Parcel() { --aliveCount; }
std::string Parcel::Describe() const { return "a parcel with " + content; }

// The weight 0 keeps a letter distinct from no parcel at all, for which TakeParcel returns -1.
Letter::Letter(const std::string& text) : Parcel(text, 0) {}
std::string Letter::Describe() const { return "a letter: " + content; }
int Letter::get_pages() const { return 2; }

int Suitcase::get_weight() const { return 20; }

RefusalError::RefusalError(int code) : std::runtime_error("refused"), code(code) {}

namespace Post {

engine::Ref<Walker> Walker::instance;
int Walker::AddOne(int number) { return number + 1; }

float Walker::get_speed() const { return speed; }
void Walker::set_speed(float newSpeed) { speed = newSpeed; }

std::string Walker::Move(int steps) {
    this->steps += steps;
    // The callback gets the new total, not the increment: Move(2) and then Move(3) report 2 and 5.
    onStep(this->steps);
    return "steps";
}
std::string Walker::Move(const std::string& placeName) { return "to " + placeName; }
std::string Walker::Move(engine::Vector3 position) { return "up " + std::to_string(static_cast<int>(position.y)); }
std::string Walker::Move(engine::Ref<Walker> target) { return target ? "towards " + target->get_name() : "nowhere"; }
std::string Walker::Move(int, bool isFast) { return isFast ? "fast" : "slow"; }

std::string Walker::Greet(const std::string& name, const std::string& greeting, int times) {
    std::string text;
    // Nothing separates the repetitions, and a count of zero or less gives an empty text.
    for (int i = 0; i < times; ++i) text += greeting + " " + name + ".";
    return text;
}
bool Walker::MeasureStepLength(int scale, out<int> length, out<std::string> unit) {
    length = 3 * scale;
    unit = "feet";
    return true;
}
void Walker::DoubleNumber(int& number) { number *= 2; }
void Walker::ThrowRefusalError(int code) { throw RefusalError(code); }
int Walker::TakeParcel(std::shared_ptr<Parcel> newParcel) {
    parcel = std::move(newParcel);
    // Reads the member because the move has emptied the parameter. Passing null also releases the
    // former parcel.
    return parcel ? parcel->weight : -1;
}
int Walker::Sum(bool) { return -1; }
int Walker::Sum(std::vector<int> numbers) {
    int sum = 0;
    for (int number : numbers) sum += number;
    return sum;
}
std::string Walker::DescribeRoute(const std::vector<Stop>& route) {
    std::string names;
    for (const Stop& stop : route) names += stop.name + "@" + std::to_string(static_cast<int>(stop.place.x)) + " ";
    return names;
}
const std::vector<int>& Walker::get_trail() const { return marks; }
void Walker::StoreFunction(engine::LuaFunction function, engine::LuaTable) { storedFunction = std::move(function); }
int Walker::CallStoredFunction(int number) { return storedFunction.Call<int>(number); }
float Walker::MultiplyForce(float force, int times) { return force * static_cast<float>(times); }
// Rest(2) keeps the flag set while it waits for two frames. With zero or less it doesn't wait at
// all.
engine::Routine Walker::Rest(int frameCount) {
    tired = true;
    while (frameCount-- > 0) co_await engine::NextFrame();
    tired = false;
}
void Walker::NotForScripts() {}

}  // namespace Post
}  // namespace brawl
