#pragma once
#include <span>
#include <string>

#include "engine/render/Camera.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

struct Options;

/// Drawn over what the cameras see, in pixels of the screen: interfaces.
class Overlay {
public:
    virtual ~Overlay() = default;
    virtual int get_overlayOrder() const = 0;
    virtual void PaintOverlay(Painter& painter, int width, int height) = 0;
};

/// Draws the scene. Whatever wants to be seen adds itself while it is enabled.
class SCRIPT Renderer {
public:
    /// Makes the window, or a picture in memory when headless.
    static void Open(const Options& options);
    static void Close();

    /// Remembers the state of this game frame.
    static void Capture();
    /// Draws and shows the way between the last two captured game frames: 0 = the earlier, 1 = the later. The game
    /// isn't changed by it.
    static void Draw(float alpha);

    /// All that a player would see; as large as the window unless told otherwise.
    SCRIPT static Picture TakePicture(int width = 0, int height = 0, float alpha = 1);
    /// Only what these cameras see, the later ones over the earlier.
    static Picture TakePicture(std::span<const Ref<Camera>> cameras, int width, int height);
    SCRIPT static void SavePicture(const std::string& file);

    /// Fills the screen with a colour that fades away within the time.
    SCRIPT static void Flash(Color color, float seconds);
    /// Is seen for one game frame.
    SCRIPT static void DrawLine(Vector3 from, Vector3 to, Color color = Color());
    /// The object and all below it appear at their new place at once, not on the way there.
    SCRIPT static void SkipInterpolation(Ref<SceneObject> object);

    static void Add(Visual* visual);
    static void Remove(Visual* visual);
    static void Add(SortingGroup* group);
    static void Remove(SortingGroup* group);
    static void Add(Camera* camera);
    static void Remove(Camera* camera);
    static void Add(Overlay* overlay);
    static void Remove(Overlay* overlay);

    static Ref<Camera> FindMainCamera();
    /// Pictures shown since the start.
    static int get_pictureCount();
    /// Calls to the graphics driver for the last picture.
    static int get_drawCalls();
};

}  // namespace brawl::engine
