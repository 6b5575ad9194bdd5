#pragma once
#include <vector>

#include "engine/canvas/Graphic.h"
#include "engine/render/Renderer.h"

namespace brawl::engine {

/// The root of a user interface that is drawn over the scene. Its elements are drawn in the order of the object tree,
/// so that children cover their parents. In an interface, world positions are in screen pixels.
class SCRIPT Canvas : public Component, public Overlay {
public:
    // Runs late, so that the layout includes the changes that other components made in this frame.
    static constexpr int Order = 10000;

    SCRIPT int sortingOrder = 0;  ///< canvases with a higher number are drawn over those with a lower one
    /// The size in canvas units that always fits on the screen. A wider or higher screen shows more units in that
    /// direction. With 0, one unit is one pixel.
    Vector2 referenceSize{1280, 720};

    SCRIPT float get_scaleFactor() const;
    /// Updates layouts and positions immediately instead of at the end of the frame.
    SCRIPT void UpdateLayout();
    /// Updates only this element and the elements below it.
    static void UpdateLayout(Ref<Rectangle> element);

    /// Returns the elements at this screen position that receive pointer events, starting with the topmost one.
    static std::vector<Ref<SceneObject>> FindElementsAt(Vector2 screen);
    static Ref<SceneObject> FindElementAt(Vector2 screen);

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    int get_overlayOrder() const override { return sortingOrder; }
    void PaintOverlay(Painter& painter, int width, int height) override;
};

/// Fades or disables all elements below its object together.
class SCRIPT CanvasGroup : public Component {
public:
    SCRIPT float alpha = 1;
    SCRIPT bool interactable = true;
    SCRIPT bool catchesPointer = true;
};

/// Hides the parts of child elements that are outside its object's rectangle.
class SCRIPT Mask : public Component {};

}  // namespace brawl::engine
