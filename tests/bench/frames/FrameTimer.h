#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace brawl::bench {

class Box2DWorldCopy;

/// Measures the processor time of the game's frames. For comparison, also measures how long Box2D alone needs to
/// simulate the same bodies. Processor time is more precise than the clock if other programs are running.
class SCRIPT FrameTimer : public engine::Component {
public:
    static constexpr int kOrder = 1'000'000;  // called after all other components in each frame

    FrameTimer();
    ~FrameTimer() override;
    void LateUpdate() override;
    /// Prints the average time and the memory allocations of all frames since this component was created.
    SCRIPT void PrintResult(const std::string& sceneDescription);

private:
    std::unique_ptr<Box2DWorldCopy> worldCopy;
    std::vector<double> frameTimes, box2DTimes;  // microseconds
    double frameStart = 0;
    int64_t allocationsAtStart = 0, allocations = 0;
};

}  // namespace brawl::bench
