#pragma once
#include "engine/scene/Component.h"

namespace brawl::bench {

/// As little as a component can do in a frame.
class Counter : public engine::Component {
public:
    Counter();
    void Update() override;

    int frames = 0;
};

}  // namespace brawl::bench
