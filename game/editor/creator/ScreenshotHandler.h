#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Texture;
}

/// Takes the preview picture of a map in the level editor. It shows the same part of the map as the editor does at the
/// start.
class SCRIPT ScreenshotHandler : public Component {
public:
    static constexpr int kWidth = 640, kHeight = 360;

    Ref<SceneObject> m_cameraObject;  ///< has the camera for screenshots; stays inactive

    SCRIPT static Ref<ScreenshotHandler> get_Instance();
    SCRIPT int get_CameraWidth();
    SCRIPT int get_CameraHeight();
    /// Takes a screenshot. The caller must destroy the texture.
    SCRIPT Ref<engine::Texture> CaptureScreenshot(int scaleWidth, int scaleHeight);
    /// Takes a screenshot, and saves it as a PNG file in the player's data folder.
    SCRIPT void SaveScreenshot(const std::string& filePath);
    /// Returns a scaled copy of a texture, and destroys the original.
    SCRIPT static Ref<engine::Texture> ScaleTexture(Ref<engine::Texture> source, int targetWidth, int targetHeight);

    void Created() override;

private:
    static Ref<ScreenshotHandler> instance;
    Ref<Camera> m_screenshotCamera;
};

}  // namespace brawl
