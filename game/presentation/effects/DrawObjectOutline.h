#pragma once
#include "game/Engine.h"

namespace brawl {

/// An effect on the picture of the camera beside it. The renderer knows the effects itself, so they work wherever the
/// game does.
class SCRIPT PostEffectsBase : public Component {
public:
    SCRIPT Ref<Camera> get_MainCamera();
    SCRIPT bool ShaderIsSupported();
    SCRIPT bool CheckSupport();

private:
    Ref<Camera> mainCamera;
};

/// Draws a line around what is selected in the level editor: everything on the layer "dontShowInEditor".
class SCRIPT DrawObjectOutline : public PostEffectsBase {
public:
    SCRIPT Color outlineColor{1, 0.92156863f, 0.015686275f};
    SCRIPT int outlineWidth = 4;  ///< pixels

    void Enabled() override;
    void Update() override;
    void Disabled() override;
};

}  // namespace brawl
