#pragma once
#include <array>

#include "engine/physics/Plane.h"

namespace brawl::engine {

/// A convex shape in the plane of the fight. It consists of corners in counter-clockwise order, and a radius around
/// them. One corner makes a circle, two corners make a capsule.
struct Outline {
    static constexpr int kMaxCorners = 8;

    std::array<b2Vec2, kMaxCorners> corners;
    int count = 0;
    float radius = 0;

    /// Returns the convex hull of some points.
    static Outline CreateHull(const b2Vec2* points, int pointCount, float cornerRadius);

    bool IsValid() const;  ///< returns whether all coordinates are finite and not too large
    bool IsNearlyEqualTo(const Outline& other) const;
    /// Returns the point of the shape that is nearest to `point`. The radius of the shape is ignored. If `point` is
    /// inside the shape, returns `point`.
    b2Vec2 GetNearestPoint(b2Vec2 point) const;
    Outline Transformed(const b2Transform& transform) const;
    Outline InverseTransformed(const b2Transform& transform) const;

    struct MassData {
        float area;
        b2Vec2 center;
        float inertia;  ///< moment of inertia around the center, for a mass of 1
    };
    MassData CalculateMassData() const;

    /// The first contact of a moving circle with the shape.
    struct CircleHit {
        float distance;
        b2Vec2 normal;
    };
    /// Calculates where a circle that moves in a straight line first touches the shape. Returns false if it doesn't
    /// touch the shape, or if it already touches the shape at its start.
    bool CastCircle(b2Vec2 start, b2Vec2 direction, float length, float circleRadius, CircleHit& firstContact) const;
};

}  // namespace brawl::engine
