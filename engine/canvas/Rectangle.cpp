/*
 * Computes the size and position of an interface element from its anchors, which are fractions of
 * the parent's size, and keeps the result in step with the scene object. Sizes are calculated on
 * demand through the chain of parents, but the object's position only follows when
 * `SyncPositionWithObject` runs.
 */
#include "engine/canvas/Rectangle.h"

#include <cmath>

namespace brawl::engine {

namespace {

Vector2 Multiply(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }

}  // namespace

Ref<Rectangle> Rectangle::get_parentRectangle() const {
    Ref<SceneObject> parent = get_object()->get_parent();
    return parent ? parent->GetComponent<Rectangle>() : nullptr;
}

Vector2 Rectangle::get_size() const {
    // Equal anchors span no part of the parent, so its size isn't needed.
    if (anchorMin == anchorMax) return sizeDelta;
    Ref<Rectangle> parent = get_parentRectangle();
    return parent ? sizeDelta + Multiply(anchorMax - anchorMin, parent->get_size()) : sizeDelta;
}

// Works for stretched elements too. If the anchors span 200 units and `sizeDelta` is -20, the
// width is 180; setting it to 150 changes `sizeDelta` to -50.
void Rectangle::set_size(Vector2 to) { sizeDelta += to - get_size(); }

Rect Rectangle::get_rect() const {
    Vector2 size = get_size();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Vector2 Rectangle::get_offsetMin() const { return anchoredPosition - Multiply(sizeDelta, pivot); }

Vector2 Rectangle::get_offsetMax() const { return anchoredPosition + Multiply(sizeDelta, Vector2(1, 1) - pivot); }

void Rectangle::set_offsetMin(Vector2 to) {
    Vector2 change = to - get_offsetMin();
    sizeDelta = sizeDelta - change;
    // Moves the pivot just enough to keep the opposite corner in place. With pivot 0.5 and a
    // change of 10, the size shrinks by 10 and the position grows by 5, so `get_offsetMax` returns
    // the same value as before.
    anchoredPosition += Multiply(change, Vector2(1, 1) - pivot);
}

void Rectangle::set_offsetMax(Vector2 to) {
    Vector2 change = to - get_offsetMax();
    sizeDelta += change;
    anchoredPosition += Multiply(change, pivot);
}

void Rectangle::StretchToParent() {
    anchorMin = {0, 0};
    anchorMax = {1, 1};
    anchoredPosition = sizeDelta = {0, 0};
}

// The order is lower left, upper left, upper right, lower right.
std::array<Vector3, 4> Rectangle::get_worldCorners() const {
    Rect rect = get_rect();
    const SceneObject& object = *get_object();
    float right = rect.x + rect.width, top = rect.y + rect.height;
    return {object.TransformPoint({rect.x, rect.y, 0}), object.TransformPoint({rect.x, top, 0}),
            object.TransformPoint({right, top, 0}), object.TransformPoint({right, rect.y, 0})};
}

Vector2 Rectangle::ScreenToLocal(Vector2 screenPosition) const {
    Vector3 local =
        get_object()->InverseTransformPoint({screenPosition.x, screenPosition.y, get_object()->get_position().z});
    return {local.x, local.y};
}

bool Rectangle::Contains(Vector2 screenPosition) const {
    // An object scaled to zero covers no area, and its transform can't be inverted.
    Vector3 scale = get_object()->get_lossyScale();
    return scale.x != 0 && scale.y != 0 && get_rect().Contains(ScreenToLocal(screenPosition));
}

// Returns the point from which `anchoredPosition` is measured, relative to the parent's pivot.
Vector2 Rectangle::GetAnchorPointInParent() const {
    Ref<Rectangle> parent = get_parentRectangle();
    if (!parent) return {};
    Vector2 anchorPoint = anchorMin + Multiply(anchorMax - anchorMin, pivot);
    return Multiply(anchorPoint - parent->pivot, parent->get_size());
}

void Rectangle::SyncPositionWithObject() {
    Vector3 local = get_object()->get_localPosition();
    Vector2 objectPosition(local.x, local.y), anchor = GetAnchorPointInParent();
    // The object was moved directly since the last call, for example by an animation, so
    // `anchoredPosition` adopts the new place. If `anchoredPosition` has changed too, or on the
    // first call, it wins and the object is moved instead.
    if (wasSynced && objectPosition != lastObjectPosition && anchoredPosition == lastAnchoredPosition)
        anchoredPosition = objectPosition - anchor;
    Vector2 wanted = anchor + anchoredPosition;
    // Also moves the object if only the anchor point has shifted, for example because the parent
    // was resized.
    if (wanted != objectPosition) get_object()->set_localPosition({wanted.x, wanted.y, local.z});
    lastObjectPosition = wanted;
    lastAnchoredPosition = anchoredPosition;
    wasSynced = true;
}

}  // namespace brawl::engine
