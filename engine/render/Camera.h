#pragma once
#include "engine/render/Picture.h"
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

struct SCRIPT Ray {
    Vector3 origin, direction;
};

/// Looks along its object's forward axis, without perspective. Screen positions are pixels from the lower left corner;
/// in viewport positions the camera's picture is 1 wide and 1 high. Their z is the distance from the camera.
class SCRIPT Camera : public Component {
public:
    SCRIPT float orthographicSize = 5;  ///< half the height it sees, in world units
    SCRIPT Color backgroundColor{0.93f, 0.9f, 0.84f};
    SCRIPT Color backgroundLowColor{0, 0, 0, 0};  ///< at the lower edge; transparent: the same colour
    SCRIPT bool clearsBackground = true;
    SCRIPT float depth = 0;        ///< higher ones draw over lower ones
    SCRIPT int cullingMask = -1;   ///< one bit for each layer it sees
    SCRIPT Rect rect{0, 0, 1, 1};  ///< its part of the screen, in fractions
    SCRIPT float leastAspect = 0;  ///< it sees at least so many times its height to the sides: more on a high screen

    Vector2 shadowOffset{0.12f, -0.16f};  ///< of things that cast one; right and up, in world units
    float shadowStrength = 0.16f;
    float vignette = 0;   ///< darkness of the screen's corners, 0 to 1
    SCRIPT int blur = 0;  ///< 0 = sharp; each further step sees half as many details

    bool showsLines = true;  ///< of `Renderer::DrawLine`

    SCRIPT int highlightMask = 0;  ///< layers whose objects get a line around them, over everything else
    SCRIPT Color highlightColor{1, 0.92f, 0.02f};
    SCRIPT float highlightWidth = 4;  ///< pixels

    /// The active one on an object tagged "MainCamera", otherwise the first active one. May be empty.
    SCRIPT static Ref<Camera> get_main();

    SCRIPT int get_pixelWidth() const;
    SCRIPT int get_pixelHeight() const;
    SCRIPT Vector3 WorldToScreenPoint(Vector3 world) const;
    SCRIPT Vector3 ScreenToWorldPoint(Vector3 screen) const;
    SCRIPT Vector3 WorldToViewportPoint(Vector3 world) const;
    SCRIPT Vector3 ViewportToWorldPoint(Vector3 viewport) const;
    SCRIPT Vector3 ScreenToViewportPoint(Vector3 screen) const;
    SCRIPT Ray ScreenPointToRay(Vector3 screen) const;
    /// All settings, and its place.
    SCRIPT void CopyFrom(Ref<Camera> other);
    /// What it sees now, whether or not it is active.
    SCRIPT Picture Render(int width, int height);

    void Enabled() override;
    void Disabled() override;
    void Capture();
    /// For a picture of that many pixels.
    View MakeView(int width, int height, float alpha) const;

private:
    View MakeView() const;

    Placement before, last;
    float sizeBefore = 0, lastSize = 0;
    bool captured = false;
};

}  // namespace brawl::engine
