#pragma once
#include "engine/render/Picture.h"
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

struct SCRIPT Ray {
    Vector3 origin, direction;
};

/// A camera without perspective, which looks along the forward axis of its object. Screen positions are in pixels.
/// Viewport positions are fractions of the camera's picture, from 0 to 1. Both start at the lower left corner, and
/// their z is the distance from the camera.
class SCRIPT Camera : public Component {
public:
    SCRIPT float orthographicSize = 5;  ///< half the height of the visible area, in world units
    SCRIPT Color backgroundColor{0.93f, 0.9f, 0.84f};
    /// The background color at the lower edge, for a gradient. If it is transparent, there is no gradient.
    SCRIPT Color backgroundLowColor{0, 0, 0, 0};
    SCRIPT bool clearsBackground = true;
    SCRIPT float depth = 0;        ///< cameras with a higher depth draw over those with a lower one
    SCRIPT int cullingMask = -1;   ///< the visible layers, one bit for each
    SCRIPT Rect rect{0, 0, 1, 1};  ///< the part of the screen that the camera covers, in fractions
    /// The minimum width of the visible area, as a multiple of 2 * `orthographicSize`. On a narrower screen, the camera
    /// shows a higher area, so that nothing is cut off at the sides.
    SCRIPT float minAspectRatio = 0;

    Vector2 shadowOffset{0.12f, -0.16f};  ///< offset of all shadows to the right and up, in world units
    float shadowStrength = 0.16f;
    float vignette = 0;   ///< darkness of the screen's corners, 0 to 1
    SCRIPT int blur = 0;  ///< 0: sharp; each further step halves the visible details

    bool showsLines = true;  ///< true: shows the lines of `Renderer::DrawLine`

    SCRIPT int highlightMask = 0;  ///< objects in these layers get an outline that is drawn over everything else
    SCRIPT Color highlightColor{1, 0.92f, 0.02f};
    SCRIPT float highlightWidth = 4;  ///< pixels

    /// Returns the active camera on an object with the tag "MainCamera", or the first active camera if there is no such
    /// object. The result is empty if no camera is active.
    SCRIPT static Ref<Camera> get_main();

    SCRIPT int get_pixelWidth() const;
    SCRIPT int get_pixelHeight() const;
    SCRIPT Vector3 WorldToScreenPoint(Vector3 worldPosition) const;
    SCRIPT Vector3 ScreenToWorldPoint(Vector3 screenPosition) const;
    SCRIPT Vector3 WorldToViewportPoint(Vector3 worldPosition) const;
    SCRIPT Vector3 ViewportToWorldPoint(Vector3 viewportPosition) const;
    SCRIPT Vector3 ScreenToViewportPoint(Vector3 screenPosition) const;
    SCRIPT Ray ScreenPointToRay(Vector3 screenPosition) const;
    /// Copies the position, rotation and settings of another camera, but not its blur.
    SCRIPT void CopySettingsFrom(Ref<Camera> other);
    /// Returns a picture of what the camera sees, even if the camera isn't active.
    SCRIPT Picture Render(int width, int height);

    void Enabled() override;
    void Disabled() override;
    void StoreStateForInterpolation();
    /// Returns how the camera maps the world to a picture of this size in pixels. For `interpolation`, see
    /// `Renderer::DrawFrame`.
    View MakeView(int width, int height, float interpolation) const;

private:
    View MakeView() const;

    // The last two stored positions and sizes, for interpolation.
    Placement before, last;
    float sizeBefore = 0, lastSize = 0;
    bool captured = false;  // true if `last` contains a position
};

}  // namespace brawl::engine
