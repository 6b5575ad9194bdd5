#pragma once
#include <limits>
#include <optional>

#include "game/Engine.h"

namespace brawl::LevelEditor {

// Snap positions for objects and ground in the level editor. 2D points in this file consist of z and y.

/// The direction of a face: horizontal (XAxis) or vertical (YAxis). For corners, the value is Both.
enum class SnapAxis { Both, XAxis, YAxis };
/// What can snap to a position: everything (None), only ground that is being drawn (Drag), or only other objects
/// (Corner).
enum class SnapMask { None, Drag, Corner };

struct Vector2Pair {
    Vector2 Vec_A, Vec_B;
};

/// An edge of a placed object, to which other objects can snap. A corner is a face whose ends are the same point.
struct SnapFace {
    Vector2Pair Face;
    SnapMask Mask = SnapMask::None;

    SnapAxis GetAxis() const;
    Vector2 GetClosestPoint(Vector2 point) const;
};

/// Tells which corner of a new object snaps to which face or corner of a placed object. The position of the new object
/// follows from this and from the pointer.
struct SnapPosition {
    SnapFace face;
    size_t cornerNumber = 0;                                  ///< index in the list of the new object's corners
    float distance = std::numeric_limits<float>::infinity();  ///< between the corner and the face

    /// Returns by how much the new object must move, so that its corner touches the face.
    Vector2 GetOffset(const std::vector<Vector2>& corners) const;
    /// Returns whether the new object stays at this position after the pointer has moved. `closest` is the closest
    /// position at the pointer.
    bool IsStillHeld(const std::vector<Vector2>& corners, const std::optional<SnapPosition>& closest) const;
};

/// Finds the face that is closest to one of the corners of a new object.
SnapPosition FindClosestFace(const std::vector<SnapFace>& faces, const std::vector<Vector2>& corners, SnapMask brush);

/// The corners and edges of all placed objects, to which new objects can snap.
struct SnapGeometry {
    std::vector<SnapFace> corners, faces;

    void AddBox(Vector3 center, Vector3 size, SnapMask topSnapMask);
    /// Returns the corner or face with which the new object aligns:
    /// - the closest corner, if it is at most 0.5 units away from a corner of the new object
    /// - otherwise the closest face, if it is at most 0.5 units away. Unless the player draws ground, it must also be
    ///   more than 0.5 units closer than all corners.
    /// - otherwise nothing
    ///
    /// `brush` must be Drag while the player draws ground, and Corner while the player places another object.
    std::optional<SnapPosition> FindClosest(const std::vector<Vector2>& newCorners, SnapMask brush) const;
};

}  // namespace brawl::LevelEditor
