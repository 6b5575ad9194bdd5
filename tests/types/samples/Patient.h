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
    virtual std::string Ask(const std::string& question);
    std::string CallAsk();
};

class Nurse {
public:
    Nurse();
    virtual ~Nurse();
    virtual int Help(int hands);
};

/// A sample class. Its methods return or log what they did, so that tests can see whether they were replaced.
class Patient : public Doctor, public Nurse {
public:
    Patient();
    explicit Patient(std::string name, bool early = false);

    std::string name;
    std::vector<std::string> log;

    // These methods call a method that is defined in the same file.
    std::string CallExamine();
    static int CallDouble(int from);
    static int Double(int number);

    std::string Ask(const std::string& question) override;
    int Help(int hands) override;

    // Overloads. Their order differs from their numbers in patches.
    void TestX(const std::string& name);
    void TestX(int x, int64_t name);
    void TestX(int x, const std::string& name);
    void TestX();

    void TestRefParam(int& refValue, out<int> outValue);
    engine::Vector3 Move(engine::Vector3 by, float factor);
    Report Examine(Report report, double scale);
    std::string& get_name();
    std::string Join(std::string a, const std::string& b, std::vector<int> numbers, char c, int8_t d, float e, double f,
                     int64_t g, int h);
    int ThrowError(int code);
    engine::Routine Sleep(int hours);
    int operator+(int hours) const;
    std::function<std::string()> MakeCallback();

private:
    std::string Examine();
};

}  // namespace brawl::samples
