#pragma once
#include "engine/canvas/Rectangle.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Graphic;
}

// Components that adapt menus and cameras to screens with different aspect ratios.

/// Marks a background that covers the whole screen.
class XBG : public Component {};

/// Adds margins to a panel, so that it isn't hidden by the notch of a phone. Backgrounds with an AspectFitter still
/// cover the whole screen.
class SCRIPT BangScreenAdapter : public Component {
public:
    struct SideSize {
        float left = 44, right = 44, top = 0, bottom = 0;  ///< margins in canvas units
    };
    SideSize size;

    /// Returns whether the screen has a notch. Always true, because this can't be detected.
    SCRIPT static bool IsBangScreen();
    static void Set(Ref<engine::Rectangle> panelRoot, const SideSize& size);
    static bool isFullScreen(Ref<engine::Rectangle> child);
    /// Finds all backgrounds of a panel that cover the screen, and replaces their AspectFitter by AspectFullScreen.
    static void CheckFullScreenBg(Ref<engine::Rectangle> root);
    /// Extends an element beyond the margins of the panel, plus 5 units on each side.
    void SetFullScreen(Ref<engine::Rectangle> rectTransform, Vector2 offsetMin, Vector2 offsetMax);

    void Created() override;
    void Enabled() override;
    void Start() override;

private:
    Ref<engine::Rectangle> panelRoot;
};

/// Scales a background picture so that it covers the screen without distortion. Parts of the picture may be cut off.
class AspectFullScreen : public Component {
public:
    Ref<engine::Graphic> graphic;

    void Start() override;
    void Update() override;
};

/// Calls the scripts to adapt a camera to the screen.
class AspectFix : public Component {
public:
    Ref<Camera> camera;
    void Start() override;
};

}  // namespace brawl
