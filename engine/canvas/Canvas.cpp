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

std::vector<Canvas*> canvases;

// From the screen to what is drawn: another picture size, and controls that swell under the pointer.
struct Lens {
    float scale = 1;
    Vector2 offset;

    Vector2 Apply(Vector3 screen) const { return Vector2(screen.x, screen.y) * scale + offset; }
    /// Scaled further around a place of the screen.
    Lens Around(Vector3 place, float factor) const {
        return {scale * factor, offset + Vector2(place.x, place.y) * (scale * (1 - factor))};
    }
};

Rect PixelsOf(const Rectangle& rectangle, const Lens& lens) {
    auto corners = rectangle.get_worldCorners();
    Vector2 low = lens.Apply(corners[0]), high = low;
    for (Vector3 corner : corners) {
        Vector2 pixel = lens.Apply(corner);
        low = {std::min(low.x, pixel.x), std::min(low.y, pixel.y)};
        high = {std::max(high.x, pixel.x), std::max(high.y, pixel.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// The components of an element that drawing and pointing look at, found in one go.
struct Element {
    const Rectangle* rectangle = nullptr;
    const Graphic* graphic = nullptr;
    const CanvasGroup* group = nullptr;
    const Selectable* control = nullptr;
    const ScrollArea* list = nullptr;
    bool masks = false;

    explicit Element(const SceneObject& object) {
        for (Component* component : object.get_components()) {
            if (!component->get_isActiveAndEnabled()) continue;
            if (auto* found = As<Graphic>(component))
                graphic = found;
            else if (auto* place = As<Rectangle>(component))
                rectangle = place;
            else if (auto* together = As<CanvasGroup>(component))
                group = together;
            else if (auto* selectable = As<Selectable>(component))
                control = selectable;
            else if (auto* area = As<ScrollArea>(component))
                list = area;
            else if (As<Mask>(component))
                masks = true;
        }
    }
};

bool Overlap(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

// `sight`: what the nearest mask leaves to be seen, in pixels of the picture.
void Paint(const SceneObject& object, Painter& painter, Lens lens, float opacity, const Rect* sight = nullptr) {
    if (!object.get_activeInHierarchy()) return;
    Element element(object);
    if (element.group) opacity *= element.group->alpha;
    if (opacity <= 0) return;
    if (sight && element.rectangle && !Overlap(PixelsOf(*element.rectangle, lens), *sight)) return;
    if (element.control) lens = lens.Around(object.get_position(), element.control->get_drawnScale());
    Vector3 scale;
    if (element.rectangle && (element.graphic || element.list)) scale = object.get_lossyScale() * lens.scale;
    bool isPainted = scale.x != 0 && scale.y != 0;
    auto sheet = [&](Color tint = {}) {
        Vector3 right = object.get_rotation() * Vector3(scale.x, 0, 0);
        Vector3 up = object.get_rotation() * Vector3(0, scale.y, 0);
        Vector2 origin = lens.Apply(object.get_position());
        return Sheet{painter, element.rectangle->get_rect(), origin, {right.x, right.y}, {up.x, up.y}, opacity, tint};
    };
    if (element.graphic && isPainted) element.graphic->Paint(sheet(element.graphic->tint));
    bool clips = element.masks && element.rectangle;
    Rect window = clips ? PixelsOf(*element.rectangle, lens) : Rect();
    if (clips) painter.PushClip(window);
    for (const Ref<SceneObject>& child : object.get_children())
        Paint(*child, painter, lens, opacity, clips ? &window : sight);
    if (clips) painter.PopClip();
    if (element.list && isPainted) element.list->PaintEdges(sheet());
}

// Children before their parents, the last child first.
void Find(const SceneObject& object, Vector2 screen, std::vector<Ref<SceneObject>>& found, bool onlyFirst) {
    if (!object.get_activeInHierarchy()) return;
    Element element(object);
    if (element.group && !element.group->catchesPointer) return;
    if (element.masks && element.rectangle && !element.rectangle->Contains(screen)) return;
    const auto& children = object.get_children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        Find(**child, screen, found, onlyFirst);
        if (onlyFirst && !found.empty()) return;
    }
    if (element.graphic && element.rectangle && element.graphic->catchesPointer && element.rectangle->Contains(screen))
        found.push_back(element.rectangle->get_object());
}

void FindIn(Vector2 screen, std::vector<Ref<SceneObject>>& found, bool onlyFirst) {
    static std::vector<Canvas*> frontFirst;  // reused: it is asked in every frame
    frontFirst = canvases;
    auto isInFront = [](Canvas* a, Canvas* b) { return a->sortingOrder > b->sortingOrder; };
    if (!std::is_sorted(frontFirst.begin(), frontFirst.end(), isInFront))
        std::stable_sort(frontFirst.begin(), frontFirst.end(), isInFront);
    for (Canvas* canvas : frontFirst) {
        Find(*canvas->get_object(), screen, found, onlyFirst);
        if (onlyFirst && !found.empty()) return;
    }
}

enum class Thoroughness { Full, InTurns };

// In turns: the rows of a long list that its mask hides are put in order a few in a frame. `sight` is what the mask
// leaves to be seen, in pixels.
void ArrangeTree(const SceneObject& object, Thoroughness how, const Rect* sight = nullptr) {
    constexpr int kTurns = 16;
    int turn = Time::get_frameCount();
    for (const Ref<SceneObject>& child : object.get_children()) {
        if (!child->get_activeInHierarchy()) continue;
        Ref<Rectangle> rectangle = child->GetComponent<Rectangle>();
        if (rectangle) rectangle->Arrange();
        if (sight && rectangle && ++turn % kTurns != 0 && !Overlap(PixelsOf(*rectangle, {}), *sight)) continue;
        Layout::Apply(*child);
        bool masks = how == Thoroughness::InTurns && rectangle && child->GetComponent<Mask>();
        Rect window = masks ? PixelsOf(*rectangle, {}) : Rect();
        ArrangeTree(*child, how, masks ? &window : sight);
    }
}

// A height may follow from a width that is only found further down: texts in bubbles.
void Settle(const SceneObject& object, Thoroughness how = Thoroughness::Full) {
    for (int tries = 0, before = -1; tries < 3 && before != Layout::get_changes(); ++tries) {
        before = Layout::get_changes();
        Layout::Apply(object);
        ArrangeTree(object, how);
    }
}

void FitScreen(const Canvas& canvas) {
    SceneObject& object = *canvas.get_object();
    Vector2 screen(Window::get_width(), Window::get_height());
    float scale = canvas.get_scaleFactor();
    Ref<Rectangle> own = canvas.GetComponent<Rectangle>();
    if (!own) own = object.AddComponent<Rectangle>();
    own->anchorMin = own->anchorMax = own->pivot = {0.5f, 0.5f};
    own->sizeDelta = screen / scale;
    if (object.get_position() != Vector3(screen.x / 2, screen.y / 2, 0))
        object.set_position({screen.x / 2, screen.y / 2, 0});
    if (object.get_localScale() != Vector3(scale, scale, scale)) object.set_localScale({scale, scale, scale});
}

}  // namespace

void Canvas::Enabled() {
    canvases.push_back(this);
    Renderer::Add(this);
    Arrange();
}

void Canvas::Disabled() {
    std::erase(canvases, this);
    Renderer::Remove(this);
}

void Canvas::LateUpdate() {
    FitScreen(*this);
    Settle(*get_object(), Thoroughness::InTurns);
}

float Canvas::get_scaleFactor() const {
    if (referenceSize.x <= 0 || referenceSize.y <= 0) return 1;
    return std::min(Window::get_width() / referenceSize.x, Window::get_height() / referenceSize.y);
}

void Canvas::Arrange() {
    FitScreen(*this);
    Settle(*get_object());
}

void Canvas::Arrange(Ref<Rectangle> element) {
    element->Arrange();
    Settle(*element->get_object());
}

std::vector<Ref<SceneObject>> Canvas::FindAll(Vector2 screen) {
    std::vector<Ref<SceneObject>> found;
    FindIn(screen, found, false);
    return found;
}

Ref<SceneObject> Canvas::FindFirst(Vector2 screen) {
    static std::vector<Ref<SceneObject>> found;
    found.clear();
    FindIn(screen, found, true);
    return found.empty() ? nullptr : found.front();
}

void Canvas::PaintOverlay(Painter& painter, int width, int height) {
    Paint(*get_object(), painter, {static_cast<float>(width) / static_cast<float>(Window::get_width()), {}}, 1);
}

}  // namespace brawl::engine
