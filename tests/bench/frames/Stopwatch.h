#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace brawl::bench {

class BareWorld;

/// Measures game frames, each from the end of one late update to the next, and in between the bare solver's step with
/// the same bodies. Counts processor time, which other programs on the machine disturb less than the clock.
class SCRIPT Stopwatch : public engine::Component {
public:
    static constexpr int Order = 1'000'000;  // the last of the frame

    Stopwatch();
    ~Stopwatch() override;
    void LateUpdate() override;
    /// Prints what the frames cost since the component was made.
    SCRIPT void Report(const std::string& scene);

private:
    std::unique_ptr<BareWorld> bare;
    std::vector<double> frames, steps;  // microseconds
    double began = 0;
    int64_t allocationsBefore = 0, allocations = 0;
};

}  // namespace brawl::bench
