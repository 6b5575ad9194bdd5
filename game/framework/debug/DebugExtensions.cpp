/*
 * Computes the corners of rotated boxes and draws their edges as lines, for single boxes and for
 * boxes moved along a direction. A box keeps four front corners relative to its center, and its
 * accessors derive the back corners from these and add the center. The drawing functions take
 * world corners from the accessors, so moving a box only needs another center.
 */
#include "game/framework/debug/DebugExtensions.h"

#include "engine/render/Renderer.h"

namespace brawl {

using engine::Renderer;
using Box = DebugExtensions::Box;

// With half extents (1, 2, 3), the front top left corner is (-1, 2, -3). Front means negative z
// before the rotation.
Box::Box(Vector3 origin, Vector3 halfExtents)
    : localFrontTopLeft(-halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontTopRight(halfExtents.x, halfExtents.y, -halfExtents.z),
      localFrontBottomLeft(-halfExtents.x, -halfExtents.y, -halfExtents.z),
      localFrontBottomRight(halfExtents.x, -halfExtents.y, -halfExtents.z),
      origin(origin) {}

// The unrotated corners must be set first, because `Rotate` changes them in place.
Box::Box(Vector3 origin, Vector3 halfExtents, Quaternion orientation) : Box(origin, halfExtents) {
    Rotate(orientation);
}

// Turns the box around its own center, so `origin` stays unchanged. Repeated calls add up.
void Box::Rotate(Quaternion orientation) {
    for (Vector3* corner : {&localFrontTopLeft, &localFrontTopRight, &localFrontBottomLeft, &localFrontBottomRight})
        *corner = DebugExtensions::RotatePointAroundPivot(*corner, Vector3::zero, orientation);
}

// Each back corner is the negated front corner diagonally across the center: (1, -2, -3) gives
// (-1, 2, 3). This still holds after a rotation, because rotating a negated vector equals negating
// the rotated one.
Vector3 Box::get_localBackTopLeft() const { return -localFrontBottomRight; }
Vector3 Box::get_localBackTopRight() const { return -localFrontBottomLeft; }
Vector3 Box::get_localBackBottomLeft() const { return -localFrontTopRight; }
Vector3 Box::get_localBackBottomRight() const { return -localFrontTopLeft; }
Vector3 Box::get_frontTopLeft() const { return localFrontTopLeft + origin; }
Vector3 Box::get_frontTopRight() const { return localFrontTopRight + origin; }
Vector3 Box::get_frontBottomLeft() const { return localFrontBottomLeft + origin; }
Vector3 Box::get_frontBottomRight() const { return localFrontBottomRight + origin; }
Vector3 Box::get_backTopLeft() const { return get_localBackTopLeft() + origin; }
Vector3 Box::get_backTopRight() const { return get_localBackTopRight() + origin; }
Vector3 Box::get_backBottomLeft() const { return get_localBackBottomLeft() + origin; }
Vector3 Box::get_backBottomRight() const { return get_localBackBottomRight() + origin; }

void DebugExtensions::DrawBox(const Box& box, Color color) {
    // The corners go around the face, so that neighbors in the array share an edge. Both arrays
    // need the same order, because the last loop connects equal indices.
    const Vector3 front[] = {box.get_frontTopLeft(), box.get_frontTopRight(), box.get_frontBottomRight(),
                             box.get_frontBottomLeft()};
    const Vector3 back[] = {box.get_backTopLeft(), box.get_backTopRight(), box.get_backBottomRight(),
                            box.get_backBottomLeft()};
    // The modulo closes the outline by connecting corner 3 to corner 0.
    for (int i = 0; i < 4; ++i) Renderer::DrawLine(front[i], front[(i + 1) % 4], color);
    for (int i = 0; i < 4; ++i) Renderer::DrawLine(back[i], back[(i + 1) % 4], color);
    for (int i = 0; i < 4; ++i) Renderer::DrawLine(front[i], back[i], color);
}

void DebugExtensions::DrawBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Color color) {
    DrawBox(Box(origin, halfExtents, orientation), color);
}

void DebugExtensions::DrawBoxCastBox(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                                     float distance, Color color) {
    Box start(origin, halfExtents, orientation);
    // Both boxes have the same size and rotation, so the eight connecting lines run parallel to
    // the path.
    Box end(CastCenterOnCollision(origin, direction, distance), halfExtents, orientation);
    Renderer::DrawLine(start.get_backBottomLeft(), end.get_backBottomLeft(), color);
    Renderer::DrawLine(start.get_backBottomRight(), end.get_backBottomRight(), color);
    Renderer::DrawLine(start.get_backTopLeft(), end.get_backTopLeft(), color);
    Renderer::DrawLine(start.get_backTopRight(), end.get_backTopRight(), color);
    Renderer::DrawLine(start.get_frontTopLeft(), end.get_frontTopLeft(), color);
    Renderer::DrawLine(start.get_frontTopRight(), end.get_frontTopRight(), color);
    Renderer::DrawLine(start.get_frontBottomLeft(), end.get_frontBottomLeft(), color);
    Renderer::DrawLine(start.get_frontBottomRight(), end.get_frontBottomRight(), color);
    DrawBox(start, color);
    DrawBox(end, color);
}

void DebugExtensions::DrawBoxCastOnHit(Vector3 origin, Vector3 halfExtents, Quaternion orientation, Vector3 direction,
                                       float hitInfoDistance, Color color) {
    // The distance is how far the center has moved, not the distance to the contact point.
    DrawBox(CastCenterOnCollision(origin, direction, hitInfoDistance), halfExtents, orientation, color);
}

Vector3 DebugExtensions::CastCenterOnCollision(Vector3 origin, Vector3 direction, float hitInfoDistance) {
    // Normalizing makes the length of `direction` irrelevant: from (0, 0, 0), direction (0, 0, 5)
    // and distance 2 lead to (0, 0, 2).
    return origin + direction.get_normalized() * hitInfoDistance;
}

Vector3 DebugExtensions::RotatePointAroundPivot(Vector3 point, Vector3 pivot, Quaternion rotation) {
    // Rotates the offset from the pivot, then moves it back. A half turn around y moves (3, 0, 0)
    // with pivot (1, 0, 0) to (-1, 0, 0).
    return rotation * (point - pivot) + pivot;
}

}  // namespace brawl
