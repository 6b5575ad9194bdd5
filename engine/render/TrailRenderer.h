#pragma once
#include <vector>

#include "engine/render/Visual.h"

namespace brawl::engine {

/// Draws a fading trail behind a moving object.
class SCRIPT TrailRenderer : public Visual {
public:
    SCRIPT float time = 0.25f;  ///< seconds until a part of the trail disappears
    SCRIPT float width = 0.2f;  ///< width at the object; the trail gets narrower towards its end
    SCRIPT Color startColor;
    SCRIPT Color endColor{1, 1, 1, 0};
    SCRIPT bool emitting = true;

    SCRIPT void Clear() { points.clear(); }

    void StoreStateForInterpolation() override;
    void Paint(Painter& painter, const View& view) const override;

private:
    struct TrailPoint {
        Vector3 position;
        double createdAt;  // game time in seconds
    };
    std::vector<TrailPoint> points;  // points of the trail, the oldest first
};

}  // namespace brawl::engine
