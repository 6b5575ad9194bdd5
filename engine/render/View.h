#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// The position, rotation and scale with which an object is drawn.
struct Placement {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3(1, 1, 1);

    static Placement FromObject(const SceneObject& object) {
        return {object.get_position(), object.get_rotation(), object.get_lossyScale()};
    }
    Vector3 LocalToWorld(Vector3 localPosition) const { return position + rotation * Scale(scale, localPosition); }
};

Placement Lerp(const Placement& a, const Placement& b, float t);

/// The right and up vectors of the visible side of a flat object, multiplied by its scale.
struct VisibleAxes {
    Vector3 right, up;
};

/// How a camera maps world positions to pixels of the screen in one drawn frame.
struct View {
    Vector3 position, right, up, forward;
    Vector2 center;           ///< center of the camera's picture, in pixels
    float scale = 1;          ///< pixels per world unit
    Rect pixels;              ///< the part of the screen that the camera covers
    float interpolation = 1;  ///< from 0 to 1, see `Renderer::DrawFrame`

    Vector2 WorldToPixel(Vector3 worldPosition) const {
        Vector3 difference = worldPosition - position;
        return {center.x + Dot(difference, right) * scale, center.y + Dot(difference, up) * scale};
    }
    Vector2 WorldVectorToPixels(Vector3 worldVector) const {
        return {Dot(worldVector, right) * scale, Dot(worldVector, up) * scale};
    }
    float GetDepth(Vector3 worldPosition) const { return Dot(worldPosition - position, forward); }
    /// Returns the two axes along which the picture of a flat object is drawn. They are the object's axes that point
    /// least towards the camera, so that the picture is visible from each side. If the object isn't rotated, its right
    /// side is at -z, like that of the screen.
    VisibleAxes GetAxesFacingCamera(const Placement& placement) const;
};

}  // namespace brawl::engine
