#pragma once
#include <vector>

#include "engine/canvas/Graphic.h"
#include "engine/render/Renderer.h"

namespace brawl::engine {

/// The root of an interface that lies over the scene. The elements below it are drawn in the order of the tree,
/// children over their parents. World positions of its objects are pixels of the screen.
class SCRIPT Canvas : public Component, public Overlay {
public:
    static constexpr int Order = 10000;  // arranges what the frame's other components changed

    SCRIPT int sortingOrder = 0;  ///< higher ones lie over lower ones
    /// The screen holds at least so many units, and more of them where it is wider or higher; 0 = one unit is a pixel.
    Vector2 referenceSize{1280, 720};

    SCRIPT float get_scaleFactor() const;
    /// Brings layouts and positions up to date now instead of at the end of the frame.
    SCRIPT void Arrange();
    /// Only below this element.
    static void Arrange(Ref<Rectangle> element);

    /// What a pointer at this place of the screen would meet, the foremost first.
    static std::vector<Ref<SceneObject>> FindAll(Vector2 screen);
    static Ref<SceneObject> FindFirst(Vector2 screen);

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    int get_overlayOrder() const override { return sortingOrder; }
    void PaintOverlay(Painter& painter, int width, int height) override;
};

/// Fades and switches off everything below its object together.
class SCRIPT CanvasGroup : public Component {
public:
    SCRIPT float alpha = 1;
    SCRIPT bool interactable = true;
    SCRIPT bool catchesPointer = true;
};

/// Cuts off what reaches beyond its object's rectangle.
class SCRIPT Mask : public Component {};

}  // namespace brawl::engine
