/*
 * Renders the map with a separate camera, scales the result to the requested size and can save it
 * to a file. SaveScreenshot calls CaptureScreenshot, which passes its full-size texture to
 * ScaleTexture. Each step destroys the texture it has consumed, so only the last one is left to
 * the caller. Created must run first, because it looks up the camera.
 */
#include "game/editor/creator/ScreenshotHandler.h"

#include <stdexcept>

#include "engine/console/Log.h"
#include "engine/render/Camera.h"
#include "engine/render/Texture.h"
#include "game/editor/creator/LevelCreator.h"

namespace brawl {

using engine::Picture;
using engine::Texture;

Ref<ScreenshotHandler> ScreenshotHandler::instance;

Ref<ScreenshotHandler> ScreenshotHandler::get_Instance() { return instance; }

void ScreenshotHandler::Created() {
    instance = this;
    m_screenshotCamera = m_cameraObject->GetComponent<Camera>();
}

int ScreenshotHandler::get_CameraWidth() { return m_screenshotCamera->get_pixelWidth(); }
int ScreenshotHandler::get_CameraHeight() { return m_screenshotCamera->get_pixelHeight(); }

Ref<Texture> ScreenshotHandler::CaptureScreenshot(int scaleWidth, int scaleHeight) {
    // Also prevents a division by zero below, where the height is the divisor.
    if (scaleWidth < 1 || scaleHeight < 1) throw std::invalid_argument("a screenshot must have at least one pixel");
    if (auto creator = LevelEditor::LevelCreator::get_Instance())
        m_screenshotCamera->orthographicSize = creator->get_startCameraSize();
    // Use the aspect ratio of the screenshot, not that of the window.
    int height = get_CameraHeight(), width = height * scaleWidth / scaleHeight;
    // With a camera height of 1080 and a screenshot of 640 by 360, the width is 1080 * 640 / 360 =
    // 1920, so scaling doesn't distort the picture.
    Ref<Texture> whole = new Texture(m_screenshotCamera->Render(width, height));
    return ScaleTexture(whole, scaleWidth, scaleHeight);
}

void ScreenshotHandler::SaveScreenshot(const std::string& filePath) {
    engine::Log::Info("Trying to capture screenshot to path: {}", filePath);
    Ref<Texture> texture = CaptureScreenshot(kWidth, kHeight);
    // The picture is taken out first, because it is still needed for saving after the texture is
    // destroyed.
    Picture picture = texture->get_picture();
    Scene::Destroy(texture);
    picture.Save(filePath);
}

/// Scales a picture with bilinear filtering, and destroys the original.
Ref<Texture> ScreenshotHandler::ScaleTexture(Ref<Texture> source, int targetWidth, int targetHeight) {
    Picture scaled(targetWidth, targetHeight);
    // Dividing by the target size gives sample coordinates from 0 to just below 1, for example 639
    // / 640 in the last column.
    for (int y = 0; y < targetHeight; ++y)
        for (int x = 0; x < targetWidth; ++x)
            scaled.SetPixel(x, y,
                            source->get_picture().GetPixelBilinear(static_cast<float>(x) / targetWidth,
                                                                   static_cast<float>(y) / targetHeight));
    // Must come after the loops, which read from the source for each pixel.
    Scene::Destroy(source);
    return new Texture(std::move(scaled));
}

}  // namespace brawl
