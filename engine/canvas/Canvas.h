#pragma once
#include <vector>

#include "engine/canvas/Graphic.h"
#include "engine/render/Renderer.h"

namespace brawl::engine {

/// The root of a user interface that is drawn over the scene. The elements are drawn in the order of the object tree,
/// so that children cover their parents. World positions of interface elements are in screen pixels.
class SCRIPT Canvas : public Component, public Overlay {
public:
    // Runs after most other components, so that the layout contains their changes from this frame.
    static constexpr int kOrder = 10000;

    SCRIPT int sortingOrder = 0;  ///< canvases with a higher number are drawn over those with a lower one
    /// The width and height in canvas units that are visible on every screen. A wider or higher screen shows more. If
    /// the size is 0, one canvas unit is one pixel.
    Vector2 referenceSize{1280, 720};

    /// Returns the number of pixels per canvas unit.
    SCRIPT float get_scaleFactor() const;
    /// Updates the layout immediately instead of at the end of the frame.
    SCRIPT void UpdateLayout();
    /// Updates the layout of this element and of all elements below it.
    static void UpdateLayout(Ref<Rectangle> element);

    /// Returns all elements at a screen position that receive pointer events. The topmost element comes first.
    static std::vector<Ref<SceneObject>> FindElementsAt(Vector2 screenPosition);
    static Ref<SceneObject> FindElementAt(Vector2 screenPosition);

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    int get_overlayOrder() const override { return sortingOrder; }
    void PaintOverlay(Painter& painter, int width, int height) override;
};

/// Fades or disables an element together with all elements below it.
class SCRIPT CanvasGroup : public Component {
public:
    SCRIPT float alpha = 1;
    SCRIPT bool interactable = true;
    SCRIPT bool catchesPointer = true;  ///< false: these elements receive no pointer events
};

/// Hides the parts of child elements that are outside of the mask's rectangle.
class SCRIPT Mask : public Component {};

}  // namespace brawl::engine
