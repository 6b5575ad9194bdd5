#pragma once
#include <algorithm>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// An axis-aligned bounding box in world coordinates.
struct SCRIPT Bounds {
    SCRIPT Vector3 center;
    SCRIPT Vector3 size;

    static Bounds Between(Vector3 min, Vector3 max) { return {(min + max) * 0.5f, max - min}; }
    SCRIPT Vector3 get_min() const { return center - size * 0.5f; }
    SCRIPT Vector3 get_max() const { return center + size * 0.5f; }
    /// Returns the smallest box that contains this box and `other`.
    Bounds Union(const Bounds& other) const {
        Vector3 low = get_min(), high = get_max(), low2 = other.get_min(), high2 = other.get_max();
        return Between({std::min(low.x, low2.x), std::min(low.y, low2.y), std::min(low.z, low2.z)},
                       {std::max(high.x, high2.x), std::max(high.y, high2.y), std::max(high.z, high2.z)});
    }
    bool operator==(const Bounds&) const = default;
};

}  // namespace brawl::engine
