#pragma once
#include <limits>
#include <optional>

#include "game/Engine.h"

namespace brawl::LevelEditor {

// Snap positions for objects and ground in the level editor. 2D points in this file consist of z and y.

enum class SnapType { Corner, Face };
/// The direction of a face: horizontal (XAxis) or vertical (YAxis). For corners, the value is Both.
enum class SnapAxis { Both, XAxis, YAxis };
/// What can snap to a position: everything (None), only ground that is being drawn (Drag), or only other objects
/// (Corner).
enum class SnapMask { None, Drag, Corner };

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
    Vector2 GetClosestPoint(Vector2 point) const;
};

/// A position to which an object has snapped while the player is placing it. The object stays there until the pointer
/// is far enough away, or until another position is clearly closer.
struct SnapPosition {
    Vector3 Point;
    Vector2Pair Face;
    Vector3 Difference;  ///< from the corner that has snapped to the center of the brush
    SnapAxis Axis = SnapAxis::Both;
    SnapType Type = SnapType::Corner;

    void SetNewDiff(Vector3 diff);
    /// Returns whether the pointer is so far away that the object no longer snaps to this position. A position on a
    /// face first moves along the face together with the pointer, until no part of the object touches the face.
    bool HasReachedThreshold(Vector3 pointer, float threshold);
};

/// The corners and edges of all placed objects, to which new objects can snap.
struct SnapGeometry {
    std::vector<SnapCorner> corners;
    std::vector<SnapFace> faces;

    void AddBox(Vector3 center, Vector3 size, SnapMask topSnapMask, SnapMask otherSidesSnapMask = SnapMask::None);

    struct SnapResult {
        SnapPosition position;
        Vector2 snappingPoint;
        float distance = std::numeric_limits<float>::infinity();  ///< between the two points
    };
    /// Finds the corner that is closest to one of the snapping points, which are the corners of the new object. If all
    /// corners are more than 0.5 units away, finds the closest face instead. Returns nothing if this is also more than
    /// 0.5 units away. If `grid` isn't null, always finds its closest point instead. `brush` must be Drag while the
    /// player draws ground, and Corner while the player places another object. If `prefersCorners` is true, a face must
    /// also be more than 0.5 units closer than all corners.
    std::optional<SnapResult> FindClosest(const std::vector<Vector2>& snappingPoints, SnapMask brush,
                                          const std::vector<Vector2>* grid, bool prefersCorners) const;
};

}  // namespace brawl::LevelEditor
