#include "engine/canvas/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Layout.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Selectable.h"
#include "engine/render/Window.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

std::vector<Canvas*> canvases;  // with the same `sortingOrder`, the last one is drawn on top

// Converts screen positions to pixels of the drawn image. The image can have a different size than the screen, and
// controls are drawn larger while the pointer is over them.
struct ImageTransform {
    float scale = 1;
    Vector2 offset;

    Vector2 Apply(Vector3 screen) const { return Vector2(screen.x, screen.y) * scale + offset; }
    /// Returns a conversion that also enlarges everything around `center` by `factor`.
    ImageTransform ScaledAround(Vector3 center, float factor) const {
        return {scale * factor, offset + Vector2(center.x, center.y) * (scale * (1 - factor))};
    }
};

Rect GetPixelRect(const Rectangle& rectangle, const ImageTransform& transform) {
    auto corners = rectangle.get_worldCorners();
    Vector2 low = transform.Apply(corners[0]), high = low;
    for (Vector3 corner : corners) {
        Vector2 pixel = transform.Apply(corner);
        low = {std::min(low.x, pixel.x), std::min(low.y, pixel.y)};
        high = {std::max(high.x, pixel.x), std::max(high.y, pixel.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// The components of an element that are needed to draw it or to find it under the pointer. One loop collects all of
// them, because this happens for every element in every frame.
struct Element {
    const Rectangle* rectangle = nullptr;
    const Graphic* graphic = nullptr;
    const CanvasGroup* group = nullptr;
    const Selectable* control = nullptr;
    const ScrollArea* scrollArea = nullptr;
    bool isMask = false;

    explicit Element(const SceneObject& object) {
        for (Component* component : object.get_components()) {
            if (!component->get_isActiveAndEnabled()) continue;
            if (auto* foundGraphic = As<Graphic>(component))
                graphic = foundGraphic;
            else if (auto* foundRectangle = As<Rectangle>(component))
                rectangle = foundRectangle;
            else if (auto* foundGroup = As<CanvasGroup>(component))
                group = foundGroup;
            else if (auto* foundControl = As<Selectable>(component))
                control = foundControl;
            else if (auto* foundArea = As<ScrollArea>(component))
                scrollArea = foundArea;
            else if (As<Mask>(component))
                isMask = true;
        }
    }
};

bool DoOverlap(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// Draws an object and its children. `visibleArea` is the area inside the nearest mask, in pixels of the drawn image. It
// is null if there is no mask.
void Paint(const SceneObject& object, Painter& painter, ImageTransform transform, float opacity,
           const Rect* visibleArea = nullptr) {
    if (!object.get_activeInHierarchy()) return;
    Element element(object);
    if (element.group) opacity *= element.group->alpha;
    if (opacity <= 0) return;
    if (visibleArea && element.rectangle && !DoOverlap(GetPixelRect(*element.rectangle, transform), *visibleArea))
        return;
    if (element.control) transform = transform.ScaledAround(object.get_position(), element.control->get_drawnScale());
    Vector3 scale;
    if (element.rectangle && (element.graphic || element.scrollArea)) scale = object.get_lossyScale() * transform.scale;
    bool isPainted = scale.x != 0 && scale.y != 0;
    auto makeContext = [&](Color tint = {}) {
        Vector3 right = object.get_rotation() * Vector3(scale.x, 0, 0);
        Vector3 up = object.get_rotation() * Vector3(0, scale.y, 0);
        Vector2 origin = transform.Apply(object.get_position());
        return PaintContext{painter, element.rectangle->get_rect(), origin, {right.x, right.y}, {up.x, up.y}, opacity,
                            tint};
    };
    if (element.graphic && isPainted) element.graphic->Paint(makeContext(element.graphic->tint));
    bool isMask = element.isMask && element.rectangle;
    Rect maskArea = isMask ? GetPixelRect(*element.rectangle, transform) : Rect();
    if (isMask) painter.PushClip(maskArea);
    for (const Ref<SceneObject>& child : object.get_children())
        Paint(*child, painter, transform, opacity, isMask ? &maskArea : visibleArea);
    if (isMask) painter.PopClip();
    if (element.scrollArea && isPainted) element.scrollArea->PaintScrollArrows(makeContext());
}

// Finds all elements at a screen position that receive pointer events. The topmost element comes first: children before
// their parents, and the last child before its siblings.
void FindElementsInTree(const SceneObject& object, Vector2 screenPosition, std::vector<Ref<SceneObject>>& found,
                        bool onlyFirst) {
    if (!object.get_activeInHierarchy()) return;
    Element element(object);
    if (element.group && !element.group->catchesPointer) return;
    if (element.isMask && element.rectangle && !element.rectangle->Contains(screenPosition)) return;
    const auto& children = object.get_children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        FindElementsInTree(**child, screenPosition, found, onlyFirst);
        if (onlyFirst && !found.empty()) return;
    }
    if (element.graphic && element.rectangle && element.graphic->catchesPointer &&
        element.rectangle->Contains(screenPosition))
        found.push_back(element.rectangle->get_object());
}

void FindElementsOnCanvases(Vector2 screenPosition, std::vector<Ref<SceneObject>>& found, bool onlyFirst) {
    auto isBehind = [](Canvas* a, Canvas* b) { return a->sortingOrder < b->sortingOrder; };
    if (!std::is_sorted(canvases.begin(), canvases.end(), isBehind))
        std::stable_sort(canvases.begin(), canvases.end(), isBehind);
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        FindElementsInTree(*(*canvas)->get_object(), screenPosition, found, onlyFirst);
        if (onlyFirst && !found.empty()) return;
    }
}

enum class UpdateMode { Full, Staggered };

// Updates the layout of all elements below an object. `Staggered` updates hidden elements only every 16 frames, because
// a list may have thousands of rows. `visibleArea` is the area inside the nearest mask, in pixels.
void UpdateChildLayouts(const SceneObject& object, UpdateMode mode, const Rect* visibleArea = nullptr) {
    constexpr int kHiddenInterval = 16;
    // Each child has another number, so that the hidden ones aren't all updated in the same frame.
    int staggerIndex = Time::get_frameCount();
    for (const Ref<SceneObject>& child : object.get_children()) {
        if (!child->get_activeInHierarchy()) continue;
        Ref<Rectangle> rectangle = child->GetComponent<Rectangle>();
        if (rectangle) rectangle->SyncPositionWithObject();
        if (visibleArea && rectangle && ++staggerIndex % kHiddenInterval != 0 &&
            !DoOverlap(GetPixelRect(*rectangle, {}), *visibleArea))
            continue;
        Layout::Apply(*child);
        bool isMask = mode == UpdateMode::Staggered && rectangle && child->GetComponent<Mask>();
        Rect maskArea = isMask ? GetPixelRect(*rectangle, {}) : Rect();
        UpdateChildLayouts(*child, mode, isMask ? &maskArea : visibleArea);
    }
}

// Updates the layout until no size changes any more, but at most three times. For example, the height of a speech
// bubble depends on the width of its text, which is only known after the first update.
void UpdateLayoutUntilStable(const SceneObject& object, UpdateMode mode = UpdateMode::Full) {
    for (int tries = 0, before = -1; tries < 3 && before != Layout::get_resizeCount(); ++tries) {
        before = Layout::get_resizeCount();
        Layout::Apply(object);
        UpdateChildLayouts(object, mode);
    }
}

void FitCanvasToScreen(const Canvas& canvas) {
    SceneObject& object = *canvas.get_object();
    Vector2 screen(Window::get_width(), Window::get_height());
    float scale = canvas.get_scaleFactor();
    Ref<Rectangle> canvasRectangle = canvas.GetComponent<Rectangle>();
    if (!canvasRectangle) canvasRectangle = object.AddComponent<Rectangle>();
    canvasRectangle->anchorMin = canvasRectangle->anchorMax = canvasRectangle->pivot = {0.5f, 0.5f};
    canvasRectangle->sizeDelta = screen / scale;
    if (object.get_position() != Vector3(screen.x / 2, screen.y / 2, 0))
        object.set_position({screen.x / 2, screen.y / 2, 0});
    if (object.get_localScale() != Vector3(scale, scale, scale)) object.set_localScale({scale, scale, scale});
}

}  // namespace

void Canvas::Enabled() {
    canvases.push_back(this);
    Renderer::Add(this);
    UpdateLayout();
}

void Canvas::Disabled() {
    std::erase(canvases, this);
    Renderer::Remove(this);
}

void Canvas::LateUpdate() {
    FitCanvasToScreen(*this);
    UpdateLayoutUntilStable(*get_object(), UpdateMode::Staggered);
}

float Canvas::get_scaleFactor() const {
    if (referenceSize.x <= 0 || referenceSize.y <= 0) return 1;
    return std::min(Window::get_width() / referenceSize.x, Window::get_height() / referenceSize.y);
}

void Canvas::UpdateLayout() {
    FitCanvasToScreen(*this);
    UpdateLayoutUntilStable(*get_object());
}

void Canvas::UpdateLayout(Ref<Rectangle> element) {
    element->SyncPositionWithObject();
    UpdateLayoutUntilStable(*element->get_object());
}

std::vector<Ref<SceneObject>> Canvas::FindElementsAt(Vector2 screenPosition) {
    std::vector<Ref<SceneObject>> found;
    FindElementsOnCanvases(screenPosition, found, false);
    return found;
}

Ref<SceneObject> Canvas::FindElementAt(Vector2 screenPosition) {
    static std::vector<Ref<SceneObject>> found;
    found.clear();
    FindElementsOnCanvases(screenPosition, found, true);
    return found.empty() ? nullptr : found.front();
}

void Canvas::PaintOverlay(Painter& painter, int width, int height) {
    Paint(*get_object(), painter, {static_cast<float>(width) / static_cast<float>(Window::get_width()), {}}, 1);
}

}  // namespace brawl::engine
