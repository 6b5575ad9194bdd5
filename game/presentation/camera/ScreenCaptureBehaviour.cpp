/*
 * Renders the chosen cameras into a texture, while objects with certain tags or layers are hidden.
 * TalkScreenCapture determines the cameras, hides the objects for the duration of the call and
 * keeps the resulting texture, which SaveTo writes to a file. The component owns that texture
 * until the next screenshot or its own destruction. The size, cameras and hidden layers and tags
 * remain set between screenshots.
 */
#include "game/presentation/camera/ScreenCaptureBehaviour.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Texture.h"
#include "game/framework/boot/Log.h"

namespace brawl {

using engine::Texture;

namespace {

// Ignores a value that is already in the list, so repeated calls by scripts don't make it grow.
template <class T>
void AddOnce(std::vector<T>& list, const T& value) {
    if (std::find(list.begin(), list.end(), value) == list.end()) list.push_back(value);
}

/// Hides the objects with these layers and tags. The destructor shows them again.
class ObjectHider {
public:
    ObjectHider(const std::vector<Ref<Camera>>& cameras, const std::vector<int>& layers,
                const std::vector<std::string>& tags) {
        for (const std::string& tag : tags)
            for (const Ref<SceneObject>& object : Scene::FindByTag(tag))
                if (object->get_activeInHierarchy()) {
                    object->SetActive(false);
                    objects.push_back(object);
                }
        int mask = 0;
        // Keeps the shift within the 32 bits of the mask; layer 33, for example, is treated as
        // layer 1.
        for (int layer : layers) mask |= 1 << (layer & 31);
        for (const Ref<Camera>& camera : cameras) {
            masks.push_back({camera, camera->cullingMask});
            camera->cullingMask &= ~mask;
        }
    }
    ~ObjectHider() {
        for (auto& [camera, mask] : masks) camera->cullingMask = mask;
        for (const Ref<SceneObject>& object : objects) object->SetActive(true);
    }
    // A copy would show the objects again at the end of its own life, while the original still
    // needs them hidden.
    ObjectHider(const ObjectHider&) = delete;
    ObjectHider& operator=(const ObjectHider&) = delete;

private:
    std::vector<Ref<SceneObject>> objects;
    // The complete old masks are stored, because a camera may have excluded some of these layers
    // already.
    std::vector<std::pair<Ref<Camera>, int>> masks;
};

}  // namespace

Ref<ScreenCaptureBehaviour> ScreenCaptureBehaviour::Create() {
    Ref<SceneObject> object = Scene::New("ScreenCaptureBehaviour");
    Scene::KeepAcrossScenes(object);
    return object->AddComponent<ScreenCaptureBehaviour>();
}

void ScreenCaptureBehaviour::SetSize(int width, int height) { mWidth = width, mHeight = height; }
void ScreenCaptureBehaviour::SetCameras(const std::vector<Ref<Camera>>& cameras) { mCameras = cameras; }
void ScreenCaptureBehaviour::AddHideLayer(int layer) { AddOnce(mLayers, layer); }
void ScreenCaptureBehaviour::RemoveHideLayer(int layer) { std::erase(mLayers, layer); }
void ScreenCaptureBehaviour::AddHideTagName(const std::string& tagName) { AddOnce(mTagNames, tagName); }
void ScreenCaptureBehaviour::RemoveHideTagName(const std::string& tagName) { std::erase(mTagNames, tagName); }

std::vector<Ref<Camera>> ScreenCaptureBehaviour::FindCameras() {
    std::erase_if(mCameras, [](const Ref<Camera>& camera) { return !camera; });  // destroyed together with their scene
    // If all chosen cameras were destroyed, the list is empty too, and the search below replaces
    // them.
    if (!mCameras.empty()) return mCameras;
    std::vector<Ref<Camera>> cameras = Scene::FindAll<Camera>();
    // Cameras whose depths differ by less than 1 keep their order.
    auto isLower = [](const Ref<Camera>& a, const Ref<Camera>& b) { return static_cast<int>(a->depth - b->depth) < 0; };
    std::stable_sort(cameras.begin(), cameras.end(), isLower);
    return cameras;
}

Ref<Texture> ScreenCaptureBehaviour::TalkScreenCapture() {
    // The cameras must be found before anything is hidden, because the search only finds cameras
    // of active objects.
    std::vector<Ref<Camera>> cameras = FindCameras();
    ObjectHider hider(cameras, mLayers, mTagNames);
    // The old texture is replaced only after the new one exists, so it remains available if taking
    // the screenshot throws an exception.
    Ref<Texture> newTexture = new Texture(engine::Renderer::TakeScreenshot(cameras, mWidth, mHeight));
    if (mTexture) Scene::Destroy(mTexture);
    return mTexture = newTexture;
}

void ScreenCaptureBehaviour::SaveTo(const std::string& path) {
    if (!mTexture)
        return Log::Warning("Can't save " + path + ", because no picture was taken yet; call TalkScreenCapture first");
    Log::Info("ScreenCapture SaveTo:" + path);
    mTexture->get_picture().Save(path);
}

void ScreenCaptureBehaviour::Destroy() { Scene::Destroy(get_object()); }

// Also runs after Destroy was called, because that destroys the object with this component.
void ScreenCaptureBehaviour::Destroyed() {
    if (mTexture) Scene::Destroy(mTexture);
}

}  // namespace brawl
