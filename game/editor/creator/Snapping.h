#pragma once
#include <optional>

#include "game/Engine.h"

namespace brawl::LevelEditor {

// Where brushes snap to. Points of the plane are (z, y) here.

enum class SnapType { Corner, Face };
enum class SnapAxis { Both, XAxis, YAxis };  ///< what is held: z and y, only z, only y. Of faces: lying, upright
enum class SnapMask { None, Drag, Corner };  ///< which brushes it is for: all, drawn ground, things

struct Vector2Pair {
    Vector2 Vec_A, Vec_B;
};

struct SnapCorner {
    Vector2 Point;
    SnapMask Mask = SnapMask::None;
};

struct SnapFace {
    Vector2Pair Face;
    SnapMask Mask = SnapMask::None;

    SnapAxis GetAxis() const;
    Vector2 GetClosest(Vector2 to) const;
};

/// A snap that holds the brush until the pointer pulls away.
struct SnapPosition {
    Vector3 Point;
    Vector2Pair Face;
    Vector3 Difference;  ///< from the face to the brush's middle
    SnapAxis Axis = SnapAxis::Both;
    SnapType Type = SnapType::Corner;

    void SetNewDiff(Vector3 diff);
    /// Along a face it slides with the pointer.
    bool HasReachedThreshold(Vector3 pointer, float threshold);
};

/// All corners and edges that things offer.
struct SnapGeometry {
    std::vector<SnapCorner> corners;
    std::vector<SnapFace> faces;

    void Add(Vector3 center, Vector3 size, SnapMask top, SnapMask rest = SnapMask::None);

    struct Found {
        SnapPosition position;
        Vector2 probe;
    };
    /// The nearest place to snap to, within reach of a probe. Corners win unless a face is much nearer.
    std::optional<Found> Search(const std::vector<Vector2>& probes, SnapMask brush,
                                const std::vector<Vector2>* grid) const;
};

}  // namespace brawl::LevelEditor
