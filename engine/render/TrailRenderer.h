#pragma once
#include <vector>

#include "engine/render/Visual.h"

namespace brawl::engine {

/// A fading band along the way that the object has come.
class SCRIPT TrailRenderer : public Visual {
public:
    SCRIPT float time = 0.25f;  ///< seconds that the band lasts
    SCRIPT float width = 0.2f;  ///< at the object; it runs out into a point
    SCRIPT Color startColor;
    SCRIPT Color endColor{1, 1, 1, 0};
    SCRIPT bool emitting = true;

    SCRIPT void Clear() { knots.clear(); }

    void Capture() override;
    void Paint(Painter& painter, const View& view) const override;

private:
    struct Knot {
        Vector3 place;
        float age;
    };
    std::vector<Knot> knots;  // the oldest first
};

}  // namespace brawl::engine
