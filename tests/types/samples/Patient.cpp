#include "tests/types/samples/Patient.h"

#include <stdexcept>

namespace brawl::samples {

using namespace engine;

Doctor::Doctor() {}
Doctor::~Doctor() {}
std::string Doctor::AnswerQuestion(const std::string& question) { return "doctor: " + question; }
std::string Doctor::AnswerDefaultQuestion() { return AnswerQuestion("how are you"); }

Nurse::Nurse() {}
Nurse::~Nurse() {}
int Nurse::GetCareHours(int visitCount) { return visitCount; }

Patient::Patient() : name("nobody") {}
Patient::Patient(std::string name, bool returnsEarly) : name(std::move(name)) {
    if (returnsEarly) return;
    log.push_back("written");
}

std::string Patient::DescribeTreatment() { return "treated, " + CreateReport(); }
std::string Patient::CreateReport() { return "healthy"; }
int Patient::DoubleAndAddOne(int number) { return Double(number) + 1; }
int Patient::Double(int number) { return number * 2; }

std::string Patient::AnswerQuestion(const std::string& question) { return "patient: " + question; }
int Patient::GetCareHours(int visitCount) { return visitCount + static_cast<int>(name.size()); }

void Patient::TestX(const std::string& name) { log.push_back("text " + name); }
void Patient::TestX(int x, int64_t name) { log.push_back("long " + std::to_string(x + name)); }
void Patient::TestX(int x, const std::string& name) { log.push_back("both " + std::to_string(x) + name); }
void Patient::TestX() { log.push_back("none"); }

void Patient::TestRefParam(int& refValue, out<int> outValue) {
    refValue = 100;
    outValue = 200;
}
Vector3 Patient::ScaleVector(Vector3 vector, float factor) { return vector * factor; }
Report Patient::CreateReport(Report lastReport, double factor) {
    for (int& number : lastReport.numbers) number = static_cast<int>(number * factor);
    return lastReport;
}
std::string& Patient::get_name() { return name; }

std::string Patient::JoinAsText(std::string a, const std::string& b, std::vector<int> numbers, char c, int8_t d,
                                float e, double f, int64_t g, int h) {
    return a + b + std::to_string(numbers.size()) + c + std::to_string(d + g + h) + std::to_string(e + f);
}

int Patient::ThrowError(int code) { throw std::runtime_error("failed with " + std::to_string(code)); }

Routine Patient::Sleep(int hours) {
    co_await NextFrame{};
    log.push_back("slept " + std::to_string(hours));
}

int Patient::operator+(int hours) const { return hours; }

std::function<std::string()> Patient::CreateReportCallback() {
    return [this] { return CreateReport(); };
}

}  // namespace brawl::samples
