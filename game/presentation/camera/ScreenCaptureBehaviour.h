#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Texture;
}

/// Takes screenshots for scripts. The scripts choose the size and the cameras, and can hide objects by layer or tag.
class SCRIPT ScreenCaptureBehaviour : public Component {
public:
    /// Creates a new object with this component. The object remains when the scene changes. Call Destroy to remove it.
    SCRIPT static Ref<ScreenCaptureBehaviour> Create();
    SCRIPT void SetSize(int width, int height);

    /// Takes a screenshot. The texture is destroyed when the next screenshot is taken.
    SCRIPT Ref<engine::Texture> TalkScreenCapture();
    /// Saves the last screenshot as a PNG file in the player's data folder.
    SCRIPT void SaveTo(const std::string& path);
    SCRIPT void Destroy();

    void Destroyed() override;

    // --- Only for external scripts and patches
    /// Sets the cameras for the screenshot. If the list is empty, the cameras of all active objects are used, including
    /// disabled cameras.
    SCRIPT void SetCameras(const std::vector<Ref<Camera>>& cameras);
    SCRIPT void AddHideLayer(int layer);
    SCRIPT void RemoveHideLayer(int layer);
    SCRIPT void AddHideTagName(const std::string& tagName);
    SCRIPT void RemoveHideTagName(const std::string& tagName);

private:
    std::vector<Ref<Camera>> FindCameras();

    int mWidth = 1280, mHeight = 720;
    std::vector<Ref<Camera>> mCameras;
    std::vector<int> mLayers;
    std::vector<std::string> mTagNames;
    Ref<engine::Texture> mTexture;
};

}  // namespace brawl
