#pragma once
#include "engine/scene/Component.h"

namespace brawl::bench {

/// A component that only counts its updates, so that a benchmark measures the main loop and not the component.
class Counter : public engine::Component {
public:
    Counter();
    void Update() override;

    int updateCount = 0;
};

}  // namespace brawl::bench
