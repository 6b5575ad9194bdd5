#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Where a thing is drawn.
struct Placement {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3(1, 1, 1);

    static Placement Of(const SceneObject& object) {
        return {object.get_position(), object.get_rotation(), object.get_lossyScale()};
    }
    Vector3 Apply(Vector3 local) const { return position + rotation * Scale(scale, local); }
};

Placement Lerp(const Placement& a, const Placement& b, float t);

/// The axes of the broad side of a flat thing, scaled.
struct Facing {
    Vector3 right, up;
};

/// How a camera places the world on the screen, in one picture.
struct View {
    Vector3 position, right, up, forward;
    Vector2 centre;   ///< pixels
    float scale = 1;  ///< pixels in one unit
    Rect pixels;      ///< what the camera covers
    float alpha = 1;  ///< from the game frame before (0) to the last one (1)

    Vector2 ToPixel(Vector3 world) const {
        Vector3 way = world - position;
        return {centre.x + Dot(way, right) * scale, centre.y + Dot(way, up) * scale};
    }
    Vector2 ToPixels(Vector3 way) const { return {Dot(way, right) * scale, Dot(way, up) * scale}; }
    float Depth(Vector3 world) const { return Dot(world - position, forward); }
    /// Flat things have no thin side: of the three planes of their own space, the one that faces the camera is shown.
    /// An unturned thing in the play plane has its right side at -z, as the screen does.
    Facing Face(const Placement& placement) const;
};

}  // namespace brawl::engine
