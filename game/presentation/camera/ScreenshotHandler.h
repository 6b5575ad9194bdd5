#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Texture;
}

/// Takes the preview picture of a map, as the editor's first look at it frames it.
class SCRIPT ScreenshotHandler : public Component {
public:
    static constexpr int kWidth = 640, kHeight = 360;

    Ref<SceneObject> m_cameraObject;  ///< carries the camera; inactive but for the picture

    SCRIPT static Ref<ScreenshotHandler> get_Instance();
    SCRIPT int get_CameraWidth();
    SCRIPT int get_CameraHeight();
    /// A new texture, which belongs to the caller.
    SCRIPT Ref<engine::Texture> CaptureScreenshot(int scaleWidth, int scaleHeight);
    /// As a PNG among the player's own files.
    SCRIPT void SaveScreenshot(const std::string& filePath);
    /// Takes the place of the source, which is destroyed.
    SCRIPT static Ref<engine::Texture> ScaleTexture(Ref<engine::Texture> source, int targetWidth, int targetHeight);

    void Created() override;

private:
    Ref<Camera> m_screenshotCamera;
};

}  // namespace brawl
