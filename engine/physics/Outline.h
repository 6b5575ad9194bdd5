#pragma once
#include <array>

#include "engine/physics/Plane.h"

namespace brawl::engine {

/// A convex shape in the plane of the fight: its corners, counter-clockwise, and a radius around them. One corner makes
/// a disc, two make a capsule.
struct Outline {
    static constexpr int kMost = 8;

    std::array<b2Vec2, kMost> corners;
    int count = 0;
    float radius = 0;

    /// The hull of any points.
    static Outline Around(const b2Vec2* points, int count, float radius);

    bool IsValid() const;  ///< all numbers, and none beyond all measure
    bool Resembles(const Outline& other) const;
    /// The nearest point of the core (the shape without its radius); the point itself when it lies inside.
    b2Vec2 Nearest(b2Vec2 to) const;
    Outline Moved(const b2Transform& by) const;
    Outline MovedBack(const b2Transform& by) const;

    struct Weight {
        float area;
        b2Vec2 center;
        float inertia;  ///< about the centre, for a mass of 1
    };
    Weight Weigh() const;

    /// Where a disc that flies straight on first touches the shape. Nothing when it starts inside.
    struct Touch {
        float distance;
        b2Vec2 normal;
    };
    bool Stops(b2Vec2 from, b2Vec2 direction, float length, float discRadius, Touch& touch) const;
};

}  // namespace brawl::engine
