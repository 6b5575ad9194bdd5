#pragma once
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Texture;
}

/// Takes pictures for scripts: by chosen cameras, in any size, without chosen layers and tags.
class SCRIPT ScreenCaptureBehaviour : public Component {
public:
    /// On an object of its own that outlives scenes, until `Destroy`.
    SCRIPT static Ref<ScreenCaptureBehaviour> Create();
    SCRIPT void SetSize(int width, int height);
    /// None: all that are active, by their depth.
    SCRIPT void SetCameras(const std::vector<Ref<Camera>>& cameras);
    SCRIPT void AddHideLayer(int layer);
    SCRIPT void RemoveHideLayer(int layer);
    SCRIPT void AddHideTagName(const std::string& tagName);
    SCRIPT void RemoveHideTagName(const std::string& tagName);

    /// Lasts until the next picture.
    SCRIPT Ref<engine::Texture> TalkScreenCapture();
    /// Writes the last picture as a PNG among the player's own files.
    SCRIPT void SaveTo(const std::string& path);
    SCRIPT void Destroy();

    void Destroyed() override;

private:
    std::vector<Ref<Camera>> FindCameras();

    int mWidth = 1280, mHeight = 720;
    std::vector<Ref<Camera>> mCameras;
    std::vector<int> mLayers;
    std::vector<std::string> mTagNames;
    Ref<engine::Texture> mTexture;
};

}  // namespace brawl
