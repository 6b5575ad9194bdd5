#include "tests/types/samples/Patient.h"

#include <stdexcept>

namespace brawl::samples {

using namespace engine;

Doctor::Doctor() {}
Doctor::~Doctor() {}
std::string Doctor::Ask(const std::string& question) { return "doctor: " + question; }
std::string Doctor::CallAsk() { return Ask("how are you"); }

Nurse::Nurse() {}
Nurse::~Nurse() {}
int Nurse::Help(int hands) { return hands; }

Patient::Patient() : name("nobody") {}
Patient::Patient(std::string name, bool early) : name(std::move(name)) {
    if (early) return;
    log.push_back("written");
}

std::string Patient::CallExamine() { return "treated, " + Examine(); }
std::string Patient::Examine() { return "examined"; }
int Patient::CallDouble(int from) { return Double(from) + 1; }
int Patient::Double(int number) { return number * 2; }

std::string Patient::Ask(const std::string& question) { return "patient: " + question; }
int Patient::Help(int hands) { return hands + static_cast<int>(name.size()); }

void Patient::TestX(const std::string& name) { log.push_back("text " + name); }
void Patient::TestX(int x, int64_t name) { log.push_back("long " + std::to_string(x + name)); }
void Patient::TestX(int x, const std::string& name) { log.push_back("both " + std::to_string(x) + name); }
void Patient::TestX() { log.push_back("none"); }

void Patient::TestRefParam(int& refValue, out<int> outValue) {
    refValue = 100;
    outValue = 200;
}
Vector3 Patient::Move(Vector3 by, float factor) { return by * factor; }
Report Patient::Examine(Report report, double scale) {
    for (int& number : report.numbers) number = static_cast<int>(number * scale);
    return report;
}
std::string& Patient::get_name() { return name; }

std::string Patient::Join(std::string a, const std::string& b, std::vector<int> numbers, char c, int8_t d, float e,
                          double f, int64_t g, int h) {
    return a + b + std::to_string(numbers.size()) + c + std::to_string(d + g + h) + std::to_string(e + f);
}

int Patient::ThrowError(int code) { throw std::runtime_error("failed with " + std::to_string(code)); }

Routine Patient::Sleep(int hours) {
    co_await NextFrame{};
    log.push_back("slept " + std::to_string(hours));
}

int Patient::operator+(int hours) const { return hours; }

std::function<std::string()> Patient::MakeCallback() {
    return [this] { return Examine(); };
}

}  // namespace brawl::samples
