/*
 * Computes the sizes and positions of interface elements from their content, their parent and
 * their siblings. `Layout::Apply` handles one object: its fitters resize the object first, and
 * then its layout places the children inside the resulting size. Lines and grids measure their
 * children in `get_preferredSize`, compare the result with the real size, and distribute or align
 * the difference. Since a resized child can change what its parent prefers, one pass may not be
 * enough. The shared `resizeCount` shows whether a pass still changed a size.
 */
#include "engine/canvas/Layout.h"

#include <algorithm>
#include <cmath>

namespace brawl::engine {

namespace {

// Increased by `Resize` and `PlaceChild`, but only if a size really differs. Otherwise the count
// would change in each pass, and a finished layout couldn't be recognized.
int resizeCount = 0;

void Resize(Rectangle& element, Vector2 size) {
    if (size == element.get_size()) return;
    ++resizeCount;
    element.set_size(size);
    element.SyncPositionWithObject();
}

// Returns a reference, so that the line layouts can also assign through it. Passing `!horizontal`
// selects the axis across the line.
float& SizeAlong(Vector2& v, bool horizontal) { return horizontal ? v.x : v.y; }

float GetFlexibleSize(const SceneObject& object, bool horizontal) {
    Ref<LayoutElement> element = object.GetComponent<LayoutElement>();
    return element ? (horizontal ? element->flexibleWidth : element->flexibleHeight) : 0;
}

// Returns the size that an element gets from its `AspectFitter`.
Vector2 GetFittedSize(const AspectFitter& fitter, const Rectangle& own) {
    Vector2 size = own.get_size();
    float aspect = std::max(fitter.aspect, 0.001f);
    if (fitter.mode == AspectFitter::Mode::WidthDecides) return {size.x, size.x / aspect};
    if (fitter.mode == AspectFitter::Mode::HeightDecides) return {size.y * aspect, size.y};
    Ref<Rectangle> parent = own.get_parentRectangle();
    Vector2 space = parent ? parent->get_size() : size;
    // Inside the parent, the width decides if the resulting height fits; around the parent, it's
    // the other way round. For example, with a parent of 200 x 100 and aspect 1, the full width
    // would need a height of 200. This is too high, so InsideParent uses the height and returns
    // 100 x 100, while AroundParent returns 200 x 200.
    bool byWidth = (space.x / aspect < space.y) == (fitter.mode == AspectFitter::Mode::InsideParent);
    return byWidth ? Vector2(space.x, space.x / aspect) : Vector2(space.y * aspect, space.y);
}

}  // namespace

void Layout::Apply(const SceneObject& object) {
    Ref<Rectangle> ownRectangle = object.GetComponent<Rectangle>();
    if (!ownRectangle) return;
    Ref<ContentFitter> fitter = object.GetComponent<ContentFitter>();
    if (fitter && fitter->get_isActiveAndEnabled()) {
        Vector2 size = ownRectangle->get_size(), wanted = GetPreferredSize(object);
        if (fitter->fitsWidth) size.x = wanted.x;
        if (fitter->fitsHeight) size.y = wanted.y;
        Resize(*ownRectangle, size);
    }
    // Runs after the content fitter, because `GetFittedSize` reads the current size. With
    // HeightDecides, for example, the width follows from the height that the content has just
    // received.
    Ref<AspectFitter> aspect = object.GetComponent<AspectFitter>();
    if (aspect && aspect->get_isActiveAndEnabled()) {
        Vector2 size = GetFittedSize(*aspect, *ownRectangle);
        Resize(*ownRectangle, size);
    }
    Ref<Layout> layout = object.GetComponent<Layout>();
    // Comes last, because the children are arranged within the size that the fitters have set.
    if (layout && layout->get_isActiveAndEnabled()) layout->ArrangeChildren(*ownRectangle);
}

int Layout::get_resizeCount() { return resizeCount; }

Vector2 Layout::GetPreferredSize(const SceneObject& element) {
    // -1 means that no component has asked for a size yet. Among several `Sized` components, the
    // largest value counts for each axis.
    Vector2 wanted(-1, -1);
    for (Component* component : element.get_components())
        if (auto* sized = As<Sized>(component)) {
            Vector2 preferred = sized->get_preferredSize();
            wanted = {std::max(wanted.x, preferred.x), std::max(wanted.y, preferred.y)};
        }
    // Replaces the size of the content even if the new value is smaller. Width and height are
    // independent: an element can fix its width and leave the height to its content.
    if (Ref<LayoutElement> layoutElement = element.GetComponent<LayoutElement>()) {
        if (layoutElement->preferredWidth >= 0) wanted.x = layoutElement->preferredWidth;
        if (layoutElement->preferredHeight >= 0) wanted.y = layoutElement->preferredHeight;
    }
    // The element must have a Rectangle, since its current size fills in for an axis without a
    // preference.
    Vector2 now = element.GetComponent<Rectangle>()->get_size();
    return {wanted.x >= 0 ? wanted.x : now.x, wanted.y >= 0 ? wanted.y : now.y};
}

// Inactive children and children without a Rectangle are left out as well, so they get neither a
// cell nor spacing.
Rectangle* Layout::FindRectangleToArrange(const SceneObject& child) {
    if (!child.get_activeInHierarchy()) return nullptr;
    Ref<LayoutElement> element = child.GetComponent<LayoutElement>();
    return element && element->ignoresLayout ? nullptr : child.GetComponent<Rectangle>().get();
}

int Layout::CountChildrenToArrange() const {
    const auto& children = get_object()->get_children();
    return static_cast<int>(std::count_if(children.begin(), children.end(), [](const Ref<SceneObject>& child) {
        return FindRectangleToArrange(*child);
    }));
}

void Layout::PlaceChild(Rectangle& child, Vector2 lowerLeftCorner, Vector2 size) {
    // Must come before the anchors change, because the current size depends on them. A child that
    // only moves isn't counted.
    if (size != child.get_size()) ++resizeCount;
    // With both anchors in the parent's lower left corner, `sizeDelta` is the size itself, and the
    // position no longer depends on the parent's size.
    child.anchorMin = child.anchorMax = {0, 0};
    child.sizeDelta = size;
    // `anchoredPosition` refers to the pivot, not to the corner. A child of width 100 with pivot
    // 0.5 and its corner at 10 gets the position 60.
    child.anchoredPosition = {lowerLeftCorner.x + size.x * child.pivot.x, lowerLeftCorner.y + size.y * child.pivot.y};
    child.SyncPositionWithObject();
}

// --- Lines

Vector2 LineLayout::get_preferredSize() const {
    bool horizontal = IsHorizontal();
    Vector2 size;
    float& along = SizeAlong(size, horizontal);
    float& across = SizeAlong(size, !horizontal);
    int count = 0;
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        const Rectangle* rectangle = FindRectangleToArrange(*child);
        if (!rectangle) continue;
        Vector2 now = rectangle->get_size(), preferred = GetPreferredSize(*child);
        Vector2 wanted(controlsWidth ? preferred.x : now.x, controlsHeight ? preferred.y : now.y);
        along += SizeAlong(wanted, horizontal);
        across = std::max(across, SizeAlong(wanted, !horizontal));
        ++count;
    }
    // Spacing lies only between children, so three children have two gaps. The lower limit
    // prevents a negative length if there are no children.
    along += spacing * static_cast<float>(std::max(0, count - 1));
    return size + Vector2(padding.x + padding.z, padding.y + padding.w);
}

void LineLayout::ArrangeChildren(Rectangle& ownRectangle) {
    bool horizontal = IsHorizontal();
    bool controls = horizontal ? controlsWidth : controlsHeight, expands = horizontal ? expandsWidth : expandsHeight;
    bool controlsAcross = horizontal ? controlsHeight : controlsWidth;
    bool expandsAcross = horizontal ? expandsHeight : expandsWidth;
    Vector2 total = get_preferredSize(), size = ownRectangle.get_size();
    Vector2 space = size - Vector2(padding.x + padding.z, padding.y + padding.w);
    // The space that the children don't need. Negative if they don't fit.
    float remainingSpace = SizeAlong(size, horizontal) - SizeAlong(total, horizontal);

    const auto& children = get_object()->get_children();
    float totalShares = 0;
    for (const Ref<SceneObject>& child : children)
        if (FindRectangleToArrange(*child))
            totalShares += std::max(GetFlexibleSize(*child, horizontal), expands ? 1.f : 0.f);
    // Shares only distribute surplus space. If the children don't fit, they keep their preferred
    // or current lengths and extend beyond the padding on the sides that `alignment` determines.
    bool stretches = remainingSpace > 0 && totalShares > 0;

    // The distance between the next child and the left or upper padding.
    float offset = stretches ? 0 : remainingSpace * (horizontal ? alignment.x : 1 - alignment.y);
    for (const Ref<SceneObject>& child : children) {
        Rectangle* rectangle = FindRectangleToArrange(*child);
        if (!rectangle) continue;
        Vector2 childSize = rectangle->get_size(), preferred = GetPreferredSize(*child);
        float share = std::max(GetFlexibleSize(*child, horizontal), expands ? 1.f : 0.f);
        // For example, if 90 units remain and two children have the shares 1 and 2, they get 30
        // and 60.
        float extra = stretches ? remainingSpace * share / totalShares : 0;
        if (controls) SizeAlong(childSize, horizontal) = SizeAlong(preferred, horizontal) + extra;
        float crossSpace = SizeAlong(space, !horizontal);
        if (controlsAcross)
            SizeAlong(childSize, !horizontal) = expandsAcross || GetFlexibleSize(*child, !horizontal) > 0
                                                    ? crossSpace
                                                    : std::min(crossSpace, SizeAlong(preferred, !horizontal));
        // Alignment across the line uses what is left after the child got its size; a child that
        // fills `crossSpace` has an offset of 0.
        float crossOffset = (crossSpace - SizeAlong(childSize, !horizontal)) * (horizontal ? alignment.y : alignment.x);
        // If the layout doesn't control the length of its children, the extra space becomes a gap
        // behind the child instead of enlarging it.
        float step = SizeAlong(childSize, horizontal) + (controls ? 0 : extra);
        if (horizontal)
            PlaceChild(*rectangle, {padding.x + offset, padding.y + crossOffset}, childSize);
        else
            PlaceChild(*rectangle, {padding.x + crossOffset, size.y - padding.w - offset - childSize.y}, childSize);
        offset += step + spacing;
    }
}

// --- Grid

int GridLayout::CountColumns(int childCount, float width) const {
    int fixed = std::max(1, constraintCount);
    if (constraint == Constraint::FixedColumnCount) return fixed;
    if (constraint == Constraint::FixedRowCount) return std::max(1, (childCount + fixed - 1) / fixed);
    // The last column needs no spacing behind it, so one spacing is added to the width. With cells
    // of 100, spacing 10 and no padding, a width of 320 gives 330 / 110 = 3 columns. The small
    // addition keeps rounding errors from losing a column that fits exactly.
    float space = width - padding.x - padding.z + spacing.x + 0.001f;
    return std::max(1, static_cast<int>(space / std::max(cellSize.x + spacing.x, 0.001f)));
}

Vector2 GridLayout::get_preferredSize() const {
    int count = CountChildrenToArrange();
    // The number of columns depends on the current width, so a flexible grid has to know its width
    // before its height can be right.
    int columns = CountColumns(count, GetComponent<Rectangle>()->get_width());
    int rows = (count + columns - 1) / columns;
    // Counts only the columns in use, so that a single short row is aligned as a whole. This must
    // follow the division above, because `columns` becomes 0 without children.
    if (constraint == Constraint::Flexible) columns = std::min(columns, count);
    auto length = [](int cells, float size, float gap) {
        return cells > 0 ? static_cast<float>(cells) * (size + gap) - gap : 0;
    };
    return {length(columns, cellSize.x, spacing.x) + padding.x + padding.z,
            length(rows, cellSize.y, spacing.y) + padding.y + padding.w};
}

void GridLayout::ArrangeChildren(Rectangle& ownRectangle) {
    Vector2 size = ownRectangle.get_size(), remainingSpace = size - get_preferredSize();
    int columns = CountColumns(CountChildrenToArrange(), size.x), index = 0;
    // `index` counts only the arranged children, so ignored ones leave no empty cells. With 3
    // columns, index 4 is in column 1 of row 1.
    for (const Ref<SceneObject>& child : get_object()->get_children()) {
        Rectangle* rectangle = FindRectangleToArrange(*child);
        if (!rectangle) continue;
        float column = static_cast<float>(index % columns), row = static_cast<float>(index / columns);
        float x = padding.x + remainingSpace.x * alignment.x + column * (cellSize.x + spacing.x);
        // Rows run downwards while y points upwards, so the upper edge is measured from the top of
        // the layout.
        float top = size.y - padding.w - remainingSpace.y * (1 - alignment.y) - row * (cellSize.y + spacing.y);
        PlaceChild(*rectangle, {x, top - cellSize.y}, cellSize);
        ++index;
    }
}

}  // namespace brawl::engine
