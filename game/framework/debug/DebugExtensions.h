#pragma once
#include "game/Engine.h"

namespace brawl {

/// Draws boxes and moving boxes (box casts) for one frame, to show which area a physics query checks.
class SCRIPT DebugExtensions {
public:
    /// A box with any rotation. It stores only the four front corners, because the back corners are opposite to them.
    struct Box {
        Box(Vector3 origin, Vector3 halfExtents);
        Box(Vector3 origin, Vector3 halfExtents, Quaternion orientation);
        void Rotate(Quaternion orientation);

        Vector3 get_localBackTopLeft() const;
        Vector3 get_localBackTopRight() const;
        Vector3 get_localBackBottomLeft() const;
        Vector3 get_localBackBottomRight() const;
        Vector3 get_frontTopLeft() const;
        Vector3 get_frontTopRight() const;
        Vector3 get_frontBottomLeft() const;
        Vector3 get_frontBottomRight() const;
        Vector3 get_backTopLeft() const;
        Vector3 get_backTopRight() const;
        Vector3 get_backBottomLeft() const;
        Vector3 get_backBottomRight() const;

        // Corners relative to the origin, after the rotation
        Vector3 localFrontTopLeft, localFrontTopRight, localFrontBottomLeft, localFrontBottomRight;
        Vector3 origin;
    };

    static void DrawBox(const Box& box, Color color);
    SCRIPT static void DrawBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Color color);

    static Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Quaternion rotation);

    // --- Only for external scripts and patches
    /// Draws a moving box (box cast) at the start and at the end of its path, and connects both with lines.
    static void DrawBoxCastBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                               float distance, Color color);
    /// Draws a moving box at the position where it hit something.
    static void DrawBoxCastOnHit(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                                 float hitInfoDistance, Color color);
    static Vector3 CastCenterOnCollision(Vector3 origin, Vector3 direction, float hitInfoDistance);
};

}  // namespace brawl
