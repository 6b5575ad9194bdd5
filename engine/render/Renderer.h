#pragma once
#include <span>
#include <string>

#include "engine/render/Camera.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

struct Options;

/// The base class of everything that is drawn over the scene, such as menus. Positions are in screen pixels.
class Overlay {
public:
    virtual ~Overlay() = default;
    virtual int get_overlayOrder() const = 0;
    virtual void PaintOverlay(Painter& painter, int width, int height) = 0;
};

/// Draws the scene. Each visible component registers itself while it is enabled.
class SCRIPT Renderer {
public:
    /// Opens the window. With the option --headless, everything is drawn into memory instead.
    static void Open(const Options& options);
    static void Close();

    /// Stores the positions of all visible objects. Called at the end of each game frame that has a fixed step, and
    /// during pauses. The renderer interpolates between the last two stored positions.
    static void StoreStateForInterpolation();
    /// Draws a frame and shows it in the window. `interpolation` runs from 0 (the earlier one of the last two stored
    /// positions) to 1 (the later one).
    static void DrawFrame(float interpolation);

    /// Returns a picture of everything that the player sees. If the width or height is 0, that of the window is used.
    SCRIPT static Picture TakeScreenshot(int width = 0, int height = 0, float interpolation = 1);
    /// Returns a picture of what these cameras see. Later cameras draw over earlier ones.
    static Picture TakeScreenshot(std::span<const Ref<Camera>> camerasToDraw, int width, int height);
    SCRIPT static void SaveScreenshot(const std::string& fileName);

    /// Fills the screen with a color, which fades out within this time.
    SCRIPT static void Flash(Color color, float seconds);
    /// Draws a thin line in the scene for one game frame, for debugging.
    SCRIPT static void DrawLine(Vector3 from, Vector3 to, Color color = Color());
    /// Shows the object and its children immediately at their new positions. Otherwise they would move there smoothly
    /// from their old positions.
    SCRIPT static void SkipInterpolationOnce(Ref<SceneObject> object);

    static void Add(Visual* visual);
    static void Remove(Visual* visual);
    static void Add(SortingGroup* group);
    static void Remove(SortingGroup* group);
    static void Add(Camera* camera);
    static void Remove(Camera* camera);
    static void Add(Overlay* overlay);
    static void Remove(Overlay* overlay);

    static Ref<Camera> FindMainCamera();
    /// Returns how many frames were drawn since the start.
    static int get_drawnFrameCount();
    /// Returns how many draw calls the last frame needed.
    static int get_drawCalls();
};

}  // namespace brawl::engine
