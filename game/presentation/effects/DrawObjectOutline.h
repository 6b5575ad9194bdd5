#pragma once
#include "game/Engine.h"

namespace brawl {

/// Base class for effects on the picture of the camera on the same object. The renderer contains these effects, so they
/// are supported on all systems.
class SCRIPT PostEffectsBase : public Component {
public:
    SCRIPT Ref<Camera> get_MainCamera();
    SCRIPT bool ShaderIsSupported();
    SCRIPT bool CheckSupport();

private:
    Ref<Camera> mainCamera;
};

/// Draws an outline around the objects that are selected in the level editor. These objects are on the layer
/// "dontShowInEditor".
class SCRIPT DrawObjectOutline : public PostEffectsBase {
public:
    SCRIPT Color outlineColor{1, 0.92156863f, 0.015686275f};
    SCRIPT int outlineWidth = 4;  ///< in pixels
    SCRIPT int iterations = 3;    ///< has no effect

    void Enabled() override;
    void Update() override;
    void Disabled() override;
};

}  // namespace brawl
