#include "Samples.h"

namespace brawl {

void Stop::Rename(const std::string& newName) { name = newName; }
float Stop::get_height() const { return place.y; }

int Parcel::alive = 0;
Parcel::Parcel(const std::string& content, int weight) : content(content), weight(weight) { ++alive; }
Parcel::~Parcel() { --alive; }
std::string Parcel::Open() const { return "a parcel with " + content; }

Letter::Letter(const std::string& text) : Parcel(text, 0) {}
std::string Letter::Open() const { return "a letter: " + content; }
int Letter::get_pages() const { return 2; }

Refused::Refused(int code) : std::runtime_error("refused"), code(code) {}

namespace Post {

engine::Ref<Walker> Walker::instance;
int Walker::Count(int from) { return from + 1; }

float Walker::get_speed() const { return speed; }
void Walker::set_speed(float to) { speed = to; }

std::string Walker::Move(int steps) {
    this->steps += steps;
    onStep(this->steps);
    return "steps";
}
std::string Walker::Move(const std::string& where) { return "to " + where; }
std::string Walker::Move(engine::Vector3 to) { return "up " + std::to_string(static_cast<int>(to.y)); }
std::string Walker::Move(engine::Ref<Walker> towards) { return towards ? "towards " + towards->get_name() : "nowhere"; }
std::string Walker::Move(int, bool fast) { return fast ? "fast" : "slow"; }

std::string Walker::Greet(const std::string& name, const std::string& greeting, int times) {
    std::string text;
    for (int i = 0; i < times; ++i) text += greeting + " " + name + ".";
    return text;
}
bool Walker::Measure(int scale, out<int> length, out<std::string> unit) {
    length = 3 * scale;
    unit = "feet";
    return true;
}
void Walker::Double(int& number) { number *= 2; }
void Walker::ThrowRefused(int code) { throw Refused(code); }
int Walker::Give(std::shared_ptr<Parcel> to) {
    parcel = std::move(to);
    return parcel ? parcel->weight : -1;
}
int Walker::Sum(bool) { return -1; }
int Walker::Sum(std::vector<int> numbers) {
    int sum = 0;
    for (int number : numbers) sum += number;
    return sum;
}
std::string Walker::Visit(const std::vector<Stop>& route) {
    std::string names;
    for (const Stop& stop : route) names += stop.name + "@" + std::to_string(static_cast<int>(stop.place.x)) + " ";
    return names;
}
const std::vector<int>& Walker::get_trail() const { return marks; }
void Walker::StoreFunction(engine::LuaFunction function, engine::LuaTable) { storedFunction = std::move(function); }
int Walker::CallStoredFunction(int number) { return storedFunction.Call<int>(number); }
float Walker::Push(float force, int times) { return force * static_cast<float>(times); }
engine::Routine Walker::Rest(int frames) {
    tired = true;
    while (frames-- > 0) co_await engine::NextFrame();
    tired = false;
}
void Walker::NotForScripts() {}

}  // namespace Post
}  // namespace brawl
