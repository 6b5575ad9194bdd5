#pragma once
#include "game/Engine.h"

namespace brawl {

/// Draws boxes and the way of a cast box, for one frame, to see what a test looks at.
class SCRIPT DebugExtensions {
public:
    /// Four corners around an origin; those at the back lie opposite.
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

        // From the origin, turned already
        Vector3 localFrontTopLeft, localFrontTopRight, localFrontBottomLeft, localFrontBottomRight;
        Vector3 origin;
    };

    static void DrawBox(const Box& box, Color color);
    SCRIPT static void DrawBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Color color);
    /// Where the cast begins and ends, and the lines between.
    static void DrawBoxCastBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                               float distance, Color color);
    /// The box where the cast hit.
    static void DrawBoxCastOnHit(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                                 float hitInfoDistance, Color color);

    static Vector3 CastCenterOnCollision(Vector3 origin, Vector3 direction, float hitInfoDistance);
    static Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Quaternion rotation);
};

}  // namespace brawl
