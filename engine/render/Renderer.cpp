/*
 * Draws the registered components through each camera, and then the flash, the overlays and the
 * GUI on top. `StoreStateForInterpolation` moves the stored positions, debugging lines and flash
 * forward by one step, and `DrawFrame` or `TakeScreenshot` paints a moment between two steps. For
 * each camera, `PaintScene` turns the visible components into a sorted list of items and paints
 * them from back to front. The lists hold plain pointers, so an object must be removed before it
 * is destroyed. `Open` must run before anything can be drawn.
 */
#include "engine/render/Renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <tuple>

#include "engine/input/Input.h"
#include "engine/render/Blur.h"
#include "engine/render/Gui.h"
#include "engine/render/Seam.h"
#include "engine/render/Window.h"
#include "engine/scene/Application.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

// One step of drawing a visible component: either its outline or its filling. The first part of the sorting key decides
// the order of groups. A component without a `SortingGroup` forms its own group. The rest of the key decides the order
// within the group, where outlines come first.
struct Item {
    int layer, order;
    // The negated depth, so that components with a greater depth are painted first and the others
    // cover them.
    float nearness;
    int group;
    bool isLoose;  // belongs to a `SortingGroup`, so it can move from one arena to another
    bool isFill;
    int innerLayer, innerOrder;
    float innerNearness;
    // The position in `visuals`, counted from 1. It makes each key unique, because `std::sort`
    // doesn't keep the order of equal items.
    int sequence;
    const Visual* visual;

    // Ties references, so comparing copies nothing. False sorts before true, which puts the
    // outlines of a group before its fillings, and no outline covers a neighbor in the same group.
    auto GetSortingKey() const {
        return std::tie(layer, order, nearness, group, isFill, innerLayer, innerOrder, innerNearness, sequence);
    }
};

struct Line {
    Vector3 from, to;
    Color color;
};

std::vector<Visual*> visuals;
std::vector<SortingGroup*> groups;
std::vector<Camera*> cameras;
std::vector<Overlay*> overlays;
std::vector<Item> items;
std::vector<int> groupStarts;  // the sequence number of the first component in each `SortingGroup`
// `DrawLine` adds to `newLines`. The next `StoreStateForInterpolation` moves them to `lines`,
// which `PaintScene` draws until the following call.
std::vector<Line> newLines, lines;
// Exists only between `Open` and `Close`, so it also tells whether the renderer is open.
std::unique_ptr<Painter> painter;
int drawCalls = 0, drawnFrameCount = 0;
int eventListener = 0;  // forwards input events to the debugging tools

// `secondsLeft` counts down to 0, which means that there is no flash. `duration` stays above 0,
// because `PaintOverlays` divides by it.
struct {
    Color color;
    float secondsLeft = 0, duration = 1;
} flash;

// Any other name, even a misspelled one, counts as the middle layer.
int GetLayerIndex(const std::string& name) { return name == "Background" ? -1 : name == "Foreground" ? 1 : 0; }

// Returns the index of the sorting group on the object's root, or -1 if there is none.
int FindSortingGroup(const SceneObject* object) {
    // Saves the walk up to the root for each component in scenes without groups.
    if (groups.empty()) return -1;
    while (const SceneObject* parent = object->get_parent().get()) object = parent;
    for (size_t i = 0; i < groups.size(); ++i)
        if (groups[i]->get_object() == object) return static_cast<int>(i);
    return -1;
}

// Fills `items` with what this camera sees, in painting order. The list is shared, so each camera
// overwrites that of the one before.
void CollectItems(const View& view, int cullingMask) {
    items.clear();
    groupStarts.assign(groups.size(), 0);
    int sequence = 0;
    for (const Visual* visual : visuals) {
        // Counts hidden components too, so that the order of the others doesn't depend on the
        // mask. Starting at 1 leaves 0 free to mean "none yet" in `groupStarts`.
        ++sequence;
        Ref<SceneObject> object = visual->get_object();
        // Masking with 31 keeps the shift within the 32 bits of the mask. An object on layer 3 is
        // visible if the bit with the value 8 is set.
        if (!(cullingMask >> (object->get_layer() & 31) & 1)) continue;
        Item item{.layer = GetLayerIndex(visual->sortingLayerName),
                  .order = visual->sortingOrder,
                  .nearness = -view.GetDepth(object->get_position()),
                  .group = sequence,
                  .isLoose = false,
                  .isFill = true,
                  .sequence = sequence,
                  .visual = visual};
        // In a group, the component's own values only decide the order inside it, and the group's
        // values take their place in the first part of the key.
        if (int index = FindSortingGroup(object.get()); index >= 0) {
            const SortingGroup& group = *groups[index];
            item.isLoose = true;
            item.innerLayer = item.layer;
            item.innerOrder = item.order;
            item.innerNearness = item.nearness;
            item.layer = GetLayerIndex(group.sortingLayerName);
            item.order = group.sortingOrder;
            item.nearness = -view.GetDepth(group.get_object()->get_position());
            // All members share the number of the first visible one, which keeps them together. If
            // members have the numbers 4 and 9, both get group 4. A separate component with number
            // 6 and the same layer, order and nearness then comes after both, not between them.
            if (!groupStarts[index]) groupStarts[index] = sequence;
            item.group = groupStarts[index];
        }
        items.push_back(item);
        // The outline is a second item that differs only in `isFill`. Sorting moves it ahead of
        // the filling.
        if (visual->outline <= 0) continue;
        item.isFill = false;
        items.push_back(item);
    }
    std::sort(items.begin(), items.end(),
              [](const Item& a, const Item& b) { return a.GetSortingKey() < b.GetSortingKey(); });
}

// Darkens the corners of the picture. The darkness is calculated only at the points of a coarse grid. This takes a
// tenth of the time of calculating it for each pixel.
void PaintVignette(const Rect& rect, float strength) {
    constexpr int kColumns = 16, kRows = 9;
    // Static, so that the memory is reused in the next frame.
    static std::vector<Painter::Corner> corners;
    static std::vector<uint32_t> triangles;
    corners.clear();
    triangles.clear();
    for (int row = 0; row <= kRows; ++row)
        for (int column = 0; column <= kColumns; ++column) {
            float x = column / float(kColumns), y = row / float(kRows);
            // The squared distance from the center of the picture: 0 in the center, 1 in the corners.
            float fromMiddle = 2 * ((x - 0.5f) * (x - 0.5f) + (y - 0.5f) * (y - 0.5f));
            // The picture stays clear up to a squared distance of 0.35. In the middle of the upper
            // or lower edge the distance is 0.5, so the shade is about 0.23. With a strength of 1,
            // squaring it gives an opacity of 13 out of 255, compared with 255 in the corners.
            float shade = Clamp01((fromMiddle - 0.35f) / 0.65f);
            uint32_t opacity = static_cast<uint32_t>(Clamp01(strength) * shade * shade * 255);
            // The opacity is in the highest byte and the other bytes stay 0, so the color is
            // black, and a fully transparent corner is exactly 0.
            corners.push_back({{rect.x + x * rect.width, rect.y + y * rect.height}, {}, opacity << 24});
        }
    auto isClear = [](const Painter::Corner& corner) { return corner.color == 0; };
    for (uint32_t row = 0; row < kRows; ++row)
        for (uint32_t column = 0; column < kColumns; ++column) {
            // Each row has 17 points. For row 1 and column 2, `a` is 19, and `b`, the same column
            // in the next row, is 36.
            uint32_t a = row * (kColumns + 1) + column, b = a + kColumns + 1;
            // Leaves out cells that would change nothing, which are those around the center.
            if (isClear(corners[a]) && isClear(corners[a + 1]) && isClear(corners[b]) && isClear(corners[b + 1]))
                continue;
            // Two triangles that share the diagonal from `a` to `b + 1`.
            for (uint32_t corner : {a, a + 1, b + 1, a, b + 1, b}) triangles.push_back(corner);
        }
    painter->DrawTriangles(corners, triangles, nullptr);
}

/// Draws a component or its outline. Only logs errors, because they would otherwise end the game.
void PaintItem(const Item& item, const View& view) {
    Loop::CallAndLogErrors(*item.visual, "Paint", [&] {
        if (item.isFill)
            item.visual->Paint(*painter, view);
        else
            item.visual->PaintOutline(*painter, view);
    });
}

// Paints what one camera sees into the bound frame buffer. The callbacks run before the view and
// the items are made, so both include what the callbacks change.
void PaintScene(const Camera& camera, int width, int height, float interpolation) {
    Loop::RunBeforeRenderCallbacks(*camera.get_object(), camera.cullingMask);
    View view = camera.MakeView(width, height, interpolation);
    painter->Begin(width, height);
    painter->PushClip(view.pixels);
    if (camera.clearsBackground) {
        ShapeStyle style{.color = camera.backgroundColor, .lowColor = camera.backgroundLowColor};
        painter->FillRect(view.pixels, style);
    }
    CollectItems(view, camera.cullingMask);
    bool hasSeam = Seam::IsAnyEnabled();
    for (const Item& item : items) {
        painter->SetShapeEffect(item.visual->castsShadow ? Painter::ShapeEffect::Caster : Painter::ShapeEffect::Plain);
        // `hasSeam` must be checked first, because `GetScreenAreaOnSideOf` uses the active seam
        // without checking that there is one.
        bool isCut = hasSeam && !item.isLoose;
        if (isCut) painter->PushClip(Seam::GetScreenAreaOnSideOf(*item.visual->get_object(), view));
        PaintItem(item, view);
        if (isCut) painter->PopClip();
    }
    // Paints the fillings on the highlighted layers a second time, now with the highlighting
    // effect. Outlines are left out, so each component is repeated once. `End` receives the color
    // and width of the highlight.
    painter->SetShapeEffect(Painter::ShapeEffect::Highlighted);
    for (const Item& item : items)
        if (item.isFill && camera.highlightMask >> (item.visual->get_object()->get_layer() & 31) & 1)
            PaintItem(item, view);
    painter->SetShapeEffect(Painter::ShapeEffect::Plain);
    // The condition yields a temporary list, either a copy of `lines` or an empty one, which lives
    // until the loop ends.
    for (const Line& line : camera.showsLines ? lines : std::vector<Line>())
        painter->DrawLine(view.WorldToPixel(line.from), view.WorldToPixel(line.to), 0.75f, 0.75f,
                          {.color = line.color});
    if (camera.vignette > 0) PaintVignette(view.pixels, camera.vignette);
    painter->End({camera.shadowOffset * view.scale, camera.shadowStrength},
                 {camera.highlightColor, camera.highlightWidth});
    painter->PopClip();
    // Blurs before later cameras and the overlays are painted, so their shapes aren't softened by
    // this camera's blur.
    if (camera.blur > 0) Blur(view.pixels, camera.blur);
    drawCalls += painter->get_drawCalls();
    Loop::RunAfterRenderCallbacks(*camera.get_object());
}

// Sorts the list only if necessary, because it is nearly always sorted already.
template <class T, class Before>
void SortIfNecessary(std::vector<T*>& list, const Before& isBefore) {
    // A stable sort keeps cameras or overlays with equal values in their previous order, so they
    // don't swap places between frames.
    if (!std::is_sorted(list.begin(), list.end(), isBefore)) std::stable_sort(list.begin(), list.end(), isBefore);
}

// The flash is painted first, so it covers the scene but not the overlays or the GUI.
void PaintOverlays(int width, int height, float interpolation) {
    painter->Begin(width, height);
    if (flash.secondsLeft > 0) {
        Color color = flash.color;
        // `secondsLeft` only changes once per game step. Subtracting the interpolated part of a
        // step makes the fading smooth between steps. With 0.25 of 0.5 seconds left and an
        // interpolation of 0, the color has half its opacity.
        color.a *= Clamp01((flash.secondsLeft - Time::kFrame * interpolation) / flash.duration);
        painter->FillRect(Rect(0, 0, width, height), {.color = color});
    }
    SortIfNecessary(overlays, [](Overlay* a, Overlay* b) { return a->get_overlayOrder() < b->get_overlayOrder(); });
    for (Overlay* overlay : overlays) overlay->PaintOverlay(*painter, width, height);
    Gui::Paint(*painter, height);
    painter->End();
    drawCalls += painter->get_drawCalls();
}

void ClearScreen(int width, int height) {
    drawCalls = 0;
    // `glClear` obeys the scissor test, so a clipping area left over from earlier drawing would
    // keep the rest from being cleared.
    glDisable(GL_SCISSOR_TEST);
    glViewport(0, 0, width, height);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void SortCameras() {
    SortIfNecessary(cameras, [](Camera* a, Camera* b) { return a->depth < b->depth; });
}

// Draws into a separate frame buffer, and returns its content. The result doesn't depend on the window's size, or on
// other windows that cover it.
template <class Paint>
Picture PaintPicture(int width, int height, const Paint& paint) {
    // Created first, because it throws an exception for an invalid size, and no OpenGL objects
    // exist yet at that point.
    Picture picture(width, height);
    unsigned target, buffer;
    glGenFramebuffers(1, &target);
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, buffer);
    ClearScreen(width, height);
    paint();
    // Painting may have bound another frame buffer, and `glReadPixels` reads from the bound one.
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // OpenGL returns the lowest row first, as `Picture` stores it, so nothing needs to be
    // reversed.
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, picture.get_data());
    // Blending can leave any opacity in the buffer. The bytes at 3, 7, 11 and so on are set to
    // opaque, so that the picture has no transparent spots.
    for (size_t i = 3; i < size_t(width) * height * 4; i += 4) picture.get_data()[i] = 255;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteFramebuffers(1, &target);
    glDeleteRenderbuffers(1, &buffer);
    return picture;
}

}  // namespace

// Calling this again has no effect while the renderer is open. The window comes first, because
// `Input` needs its handle.
void Renderer::Open(const Options& options) {
    if (painter) return;
    Window::Open({}, options.headless);
    painter = std::make_unique<Painter>();
    Gui::Open();
    Input::SetWindow(Window::get_handle());
    eventListener = Input::AddEventListener(Gui::HandleEvent);
}

// Undoes the steps of `Open` in reverse order, so that no events reach a closed GUI and the
// painter is gone before the window closes.
void Renderer::Close() {
    if (!painter) return;
    Input::RemoveEventListener(eventListener);
    Input::SetWindow(nullptr);
    Gui::Close();
    painter.reset();
    Window::Close();
}

void Renderer::StoreStateForInterpolation() {
    for (Visual* visual : visuals)
        Loop::CallAndLogErrors(*visual, "StoreStateForInterpolation", [&] { visual->StoreStateForInterpolation(); });
    for (Camera* camera : cameras) camera->StoreStateForInterpolation();
    // Swapping and clearing keeps the memory of both lists. Lines from the step before are dropped
    // here.
    lines.swap(newLines);
    newLines.clear();
    flash.secondsLeft = std::max(0.f, flash.secondsLeft - Time::kFrame);
}

void Renderer::DrawFrame(float interpolation) {
    // A minimized window skips the whole frame, so `drawnFrameCount` doesn't grow either.
    if (!painter || Window::get_minimized()) return;
    int width = Window::get_width(), height = Window::get_height();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    ClearScreen(width, height);
    SortCameras();
    for (const Camera* camera : cameras) PaintScene(*camera, width, height, interpolation);
    PaintOverlays(width, height, interpolation);
    Window::ShowDrawnFrame();
    ++drawnFrameCount;
}

Picture Renderer::TakeScreenshot(int width, int height, float interpolation) {
    if (!painter) throw std::runtime_error("can't take a picture before the renderer is open");
    if (width <= 0) width = Window::get_width();
    if (height <= 0) height = Window::get_height();
    return PaintPicture(width, height, [&] {
        SortCameras();
        for (const Camera* camera : cameras) PaintScene(*camera, width, height, interpolation);
        PaintOverlays(width, height, interpolation);
    });
}

// Draws in the given order instead of sorting by depth, and without flash, overlays or GUI. Empty
// references are skipped. An interpolation of 1 shows the latest positions. The sizes must be at
// least 1, because the window's size isn't used instead.
Picture Renderer::TakeScreenshot(std::span<const Ref<Camera>> camerasToDraw, int width, int height) {
    if (!painter) throw std::runtime_error("can't take a picture before the renderer is open");
    return PaintPicture(width, height, [&] {
        for (const Ref<Camera>& camera : camerasToDraw)
            if (camera) PaintScene(*camera, width, height, 1);
    });
}

void Renderer::SaveScreenshot(const std::string& fileName) { TakeScreenshot().Save(fileName); }

// The minimum of 0.001 prevents a division by 0. With 0 seconds, `secondsLeft` is 0 and nothing is
// shown.
void Renderer::Flash(Color color, float seconds) { flash = {color, seconds, std::max(seconds, 0.001f)}; }

void Renderer::DrawLine(Vector3 from, Vector3 to, Color color) { newLines.push_back({from, to, color}); }

void Renderer::SkipInterpolationOnce(Ref<SceneObject> object) {
    object->VisitComponentsInTree(true, [](Component& component) {
        if (auto* visual = dynamic_cast<Visual*>(&component)) visual->SkipInterpolationOnce();
        return false;
    });
}

// Doesn't check for duplicates. A component that is added twice is painted twice, and `Remove`
// takes out one entry per call.
void Renderer::Add(Visual* visual) { visuals.push_back(visual); }

void Renderer::Remove(Visual* visual) {
    // This search is fast even for a map with thousands of objects. They are removed in the order in which they were
    // added, so the search ends at the beginning of the list.
    auto position = std::ranges::find(visuals, visual);
    // Erasing keeps the order of the rest, which `CollectItems` uses to break ties. Moving the
    // last entry into the gap would change what covers what.
    if (position != visuals.end()) visuals.erase(position);
}

void Renderer::Add(SortingGroup* group) { groups.push_back(group); }

void Renderer::Remove(SortingGroup* group) { std::erase(groups, group); }

void Renderer::Add(Camera* camera) { cameras.push_back(camera); }

void Renderer::Remove(Camera* camera) { std::erase(cameras, camera); }

void Renderer::Add(Overlay* overlay) { overlays.push_back(overlay); }

void Renderer::Remove(Overlay* overlay) { std::erase(overlays, overlay); }

// Without a tagged camera, this returns the first in the list, or null if there is none. Drawing a
// frame sorts the list, so the first one is then the camera with the lowest depth.
Ref<Camera> Renderer::FindMainCamera() {
    for (Camera* camera : cameras)
        if (camera->get_object()->get_tag() == "MainCamera") return camera;
    return cameras.empty() ? nullptr : cameras.front();
}

int Renderer::get_drawnFrameCount() { return drawnFrameCount; }
// Counts since the last `ClearScreen`, so after a screenshot this is the number for the
// screenshot.
int Renderer::get_drawCalls() { return drawCalls; }

}  // namespace brawl::engine
