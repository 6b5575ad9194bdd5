#pragma once
#include "engine/canvas/Rectangle.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Graphic;
}

// Interfaces and cameras on screens of other shapes.

/// Marks a background that fills the screen.
class XBG : public Component {};

/// Keeps a panel clear of the screen's sides, where phones have a notch. Backgrounds in it still fill the screen.
class SCRIPT BangScreenAdapter : public Component {
public:
    struct SideSize {
        float left = 44, right = 44, top = 0, bottom = 0;  ///< canvas units
    };
    SideSize size;

    /// There is no telling from here: every screen is treated as if it had one.
    SCRIPT static bool IsBangScreen();
    static void Set(Ref<engine::Rectangle> panelRoot, const SideSize& size);
    static bool isFullScreen(Ref<engine::Rectangle> child);
    /// Lets the backgrounds below keep their pictures' shape by themselves.
    static void CheckFullScreenBg(Ref<engine::Rectangle> root);
    /// Beyond the margins on all sides, and a little farther.
    void SetFullScreen(Ref<engine::Rectangle> rectTransform, Vector2 offsetMin, Vector2 offsetMax);

    void Created() override;
    void Enabled() override;
    void Start() override;

private:
    Ref<engine::Rectangle> panelRoot;
};

/// A picture that covers the screen without distortion; what is too much is cut off.
class AspectFullScreen : public Component {
public:
    Ref<engine::Graphic> graphic;

    void Start() override;
    void Update() override;
};

/// Asks the scripts to fit a camera to the screen.
class AspectFix : public Component {
public:
    Ref<Camera> camera;
    void Start() override;
};

}  // namespace brawl
