#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "engine/types/Vector.h"

namespace brawl::samples {

struct Report {  // too large to be passed in registers
    int numbers[12];
};

class Doctor {
public:
    Doctor();
    virtual ~Doctor();
    virtual std::string AnswerQuestion(const std::string& question);
    std::string AnswerDefaultQuestion();
};

class Nurse {
public:
    Nurse();
    virtual ~Nurse();
    virtual int GetCareHours(int visitCount);
};

/// A sample class. Its methods return or log what they did, so that tests can see whether they were replaced.
class Patient : public Doctor, public Nurse {
public:
    Patient();
    explicit Patient(std::string name, bool returnsEarly = false);

    std::string name;
    std::vector<std::string> log;

    // The first two methods call another method that is defined in the same file.
    std::string DescribeTreatment();
    static int DoubleAndAddOne(int number);
    static int Double(int number);

    std::string AnswerQuestion(const std::string& question) override;
    int GetCareHours(int visitCount) override;

    // In patches, the numbers of these overloads depend on their parameters: `TestX()` has the number 0.
    void TestX(const std::string& name);
    void TestX(int x, int64_t name);
    void TestX(int x, const std::string& name);
    void TestX();

    void TestRefParam(int& refValue, out<int> outValue);
    engine::Vector3 ScaleVector(engine::Vector3 vector, float factor);
    Report CreateReport(Report lastReport, double factor);
    std::string& get_name();
    std::string JoinAsText(std::string a, const std::string& b, std::vector<int> numbers, char c, int8_t d, float e,
                           double f, int64_t g, int h);
    int ThrowError(int code);
    engine::Routine Sleep(int hours);
    int operator+(int hours) const;
    std::function<std::string()> CreateReportCallback();

private:
    std::string CreateReport();
};

}  // namespace brawl::samples
