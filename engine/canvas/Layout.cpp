#include "engine/canvas/Layout.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

namespace {

int changes = 0;

void Resize(Rectangle& element, Vector2 size) {
    if (size == element.get_size()) return;
    ++changes;
    element.set_size(size);
    element.Arrange();
}

float& Along(Vector2& v, bool horizontal) { return horizontal ? v.x : v.y; }

float Flexible(const SceneObject& object, bool horizontal) {
    Ref<LayoutElement> element = object.GetComponent<LayoutElement>();
    return element ? (horizontal ? element->flexibleWidth : element->flexibleHeight) : 0;
}

// The size that keeps an aspect.
Vector2 Fit(const AspectFitter& fitter, const Rectangle& own) {
    Vector2 size = own.get_size();
    float aspect = std::max(fitter.aspect, 0.001f);
    if (fitter.mode == AspectFitter::Mode::WidthDecides) return {size.x, size.x / aspect};
    if (fitter.mode == AspectFitter::Mode::HeightDecides) return {size.y * aspect, size.y};
    Ref<Rectangle> parent = own.get_parentRectangle();
    Vector2 room = parent ? parent->get_size() : size;
    bool byWidth = (room.x / aspect < room.y) == (fitter.mode == AspectFitter::Mode::InsideParent);
    return byWidth ? Vector2(room.x, room.x / aspect) : Vector2(room.y * aspect, room.y);
}

}  // namespace

void Layout::Apply(const SceneObject& object) {
    Ref<Rectangle> own = object.GetComponent<Rectangle>();
    if (!own) return;
    Ref<ContentFitter> fitter = object.GetComponent<ContentFitter>();
    if (fitter && fitter->get_isActiveAndEnabled()) {
        Vector2 size = own->get_size(), wanted = PreferredSizeOf(object);
        if (fitter->fitsWidth) size.x = wanted.x;
        if (fitter->fitsHeight) size.y = wanted.y;
        Resize(*own, size);
    }
    Ref<AspectFitter> aspect = object.GetComponent<AspectFitter>();
    if (aspect && aspect->get_isActiveAndEnabled()) {
        Vector2 size = Fit(*aspect, *own);
        Resize(*own, size);
    }
    Ref<Layout> layout = object.GetComponent<Layout>();
    if (layout && layout->get_isActiveAndEnabled()) layout->Place(*own);
}

int Layout::get_changes() { return changes; }

Vector2 Layout::PreferredSizeOf(const SceneObject& element) {
    Vector2 wanted(-1, -1);
    for (Component* component : element.get_components())
        if (auto* sized = As<Sized>(component)) {
            Vector2 wish = sized->get_preferredSize();
            wanted = {std::max(wanted.x, wish.x), std::max(wanted.y, wish.y)};
        }
    if (Ref<LayoutElement> own = element.GetComponent<LayoutElement>()) {
        if (own->preferredWidth >= 0) wanted.x = own->preferredWidth;
        if (own->preferredHeight >= 0) wanted.y = own->preferredHeight;
    }
    Vector2 now = element.GetComponent<Rectangle>()->get_size();
    return {wanted.x >= 0 ? wanted.x : now.x, wanted.y >= 0 ? wanted.y : now.y};
}

Rectangle* Layout::Member(const SceneObject& child) {
    if (!child.get_activeInHierarchy()) return nullptr;
    Ref<LayoutElement> element = child.GetComponent<LayoutElement>();
    return element && element->ignoresLayout ? nullptr : child.GetComponent<Rectangle>().get();
}

int Layout::CountMembers() const {
    const auto& children = get_object()->get_children();
    return static_cast<int>(
        std::count_if(children.begin(), children.end(), [](const Ref<SceneObject>& child) { return Member(*child); }));
}

void Layout::Put(Rectangle& child, Vector2 place, Vector2 size) {
    if (size != child.get_size()) ++changes;
    child.anchorMin = child.anchorMax = {0, 0};
    child.sizeDelta = size;
    child.anchoredPosition = {place.x + size.x * child.pivot.x, place.y + size.y * child.pivot.y};
    child.Arrange();
}

// --- Lines

Vector2 LineLayout::get_preferredSize() const {
    bool horizontal = IsHorizontal();
    Vector2 size;
    float& along = Along(size, horizontal);
    float& across = Along(size, !horizontal);
    int count = 0;
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        const Rectangle* member = Member(*child);
        if (!member) continue;
        Vector2 now = member->get_size(), wish = PreferredSizeOf(*child);
        Vector2 wanted(controlsWidth ? wish.x : now.x, controlsHeight ? wish.y : now.y);
        along += Along(wanted, horizontal);
        across = std::max(across, Along(wanted, !horizontal));
        ++count;
    }
    along += spacing * static_cast<float>(std::max(0, count - 1));
    return size + Vector2(padding.x + padding.z, padding.y + padding.w);
}

void LineLayout::Place(Rectangle& own) {
    bool horizontal = IsHorizontal();
    bool controls = horizontal ? controlsWidth : controlsHeight, expands = horizontal ? expandsWidth : expandsHeight;
    bool controlsAcross = horizontal ? controlsHeight : controlsWidth;
    bool expandsAcross = horizontal ? expandsHeight : expandsWidth;
    Vector2 total = get_preferredSize(), size = own.get_size();
    Vector2 room = size - Vector2(padding.x + padding.z, padding.y + padding.w);
    float left = Along(size, horizontal) - Along(total, horizontal);  // over, or negative

    const auto& children = get_object()->get_children();
    float shares = 0;
    for (const Ref<SceneObject>& child : children)
        if (Member(*child)) shares += std::max(Flexible(*child, horizontal), expands ? 1.f : 0.f);
    bool stretches = left > 0 && shares > 0;

    float pen = stretches ? 0 : left * (horizontal ? alignment.x : 1 - alignment.y);  // from the left, or from the top
    for (const Ref<SceneObject>& child : children) {
        Rectangle* member = Member(*child);
        if (!member) continue;
        Vector2 extent = member->get_size(), wish = PreferredSizeOf(*child);
        float share = std::max(Flexible(*child, horizontal), expands ? 1.f : 0.f);
        float extra = stretches ? left * share / shares : 0;
        if (controls) Along(extent, horizontal) = Along(wish, horizontal) + extra;
        float across = Along(room, !horizontal);
        if (controlsAcross)
            Along(extent, !horizontal) = expandsAcross || Flexible(*child, !horizontal) > 0
                                             ? across
                                             : std::min(across, Along(wish, !horizontal));
        float beside = (across - Along(extent, !horizontal)) * (horizontal ? alignment.y : alignment.x);
        float step = Along(extent, horizontal) + (controls ? 0 : extra);
        if (horizontal)
            Put(*member, {padding.x + pen, padding.y + beside}, extent);
        else
            Put(*member, {padding.x + beside, size.y - padding.w - pen - extent.y}, extent);
        pen += step + spacing;
    }
}

// --- Grid

int GridLayout::CountColumns(int count, float width) const {
    int fixed = std::max(1, constraintCount);
    if (constraint == Constraint::FixedColumnCount) return fixed;
    if (constraint == Constraint::FixedRowCount) return std::max(1, (count + fixed - 1) / fixed);
    float room = width - padding.x - padding.z + spacing.x + 0.001f;
    return std::max(1, static_cast<int>(room / std::max(cellSize.x + spacing.x, 0.001f)));
}

Vector2 GridLayout::get_preferredSize() const {
    int count = CountMembers();
    int columns = CountColumns(count, GetComponent<Rectangle>()->get_width());
    int rows = (count + columns - 1) / columns;
    if (constraint == Constraint::Flexible) columns = std::min(columns, count);
    auto length = [](int cells, float size, float gap) {
        return cells > 0 ? static_cast<float>(cells) * (size + gap) - gap : 0;
    };
    return {length(columns, cellSize.x, spacing.x) + padding.x + padding.z,
            length(rows, cellSize.y, spacing.y) + padding.y + padding.w};
}

void GridLayout::Place(Rectangle& own) {
    Vector2 size = own.get_size(), left = size - get_preferredSize();
    int columns = CountColumns(CountMembers(), size.x), index = 0;
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        Rectangle* member = Member(*child);
        if (!member) continue;
        float column = static_cast<float>(index % columns), row = static_cast<float>(index / columns);
        float x = padding.x + left.x * alignment.x + column * (cellSize.x + spacing.x);
        float top = size.y - padding.w - left.y * (1 - alignment.y) - row * (cellSize.y + spacing.y);
        Put(*member, {x, top - cellSize.y}, cellSize);
        ++index;
    }
}

}  // namespace brawl::engine
