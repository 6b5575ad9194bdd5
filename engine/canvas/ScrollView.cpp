/*
 * Moves scrollable content inside a visible area and keeps scrollbars in step with it. Drags, the
 * wheel, scrollbars and requests to show an element all end in `MoveContent`, which changes the
 * content's anchored position and syncs its object. `LateUpdate` then measures the drag velocity
 * or applies spring and inertia, passes the result to the scrollbars and reports a changed
 * position. Positions are measured from the content's object, so a move must be synced before the
 * next measurement.
 */
#include "engine/canvas/ScrollView.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Time.h"

namespace brawl::engine {

// --- Scrollbar

void Scrollbar::Enabled() {
    Selectable::Enabled();
    UpdateHandle();
}

// Clamps before comparing, so that dragging on past the end of the bar doesn't notify the
// listeners again.
void Scrollbar::set_value(float to) {
    to = Clamp01(to);
    if (to == value) return;
    SetValueWithoutNotify(to);
    onValueChanged(value);
}

void Scrollbar::SetValueWithoutNotify(float newValue) {
    value = Clamp01(newValue);
    UpdateHandle();
}

void Scrollbar::set_size(float to) {
    size = Clamp(to, 0.05f, 1);
    UpdateHandle();
}

// The handle fills the space between its anchors. The value covers only the part of the bar that
// the handle leaves free: with size 0.2 and value 0.5, the handle extends from 0.4 to 0.6.
void Scrollbar::UpdateHandle() {
    if (!handle) return;
    float low = value * (1 - size);
    handle->anchorMin = isHorizontal ? Vector2(low, 0) : Vector2(0, low);
    handle->anchorMax = isHorizontal ? Vector2(low + size, 1) : Vector2(1, low + size);
    handle->anchoredPosition = handle->sizeDelta = {};
}

float Scrollbar::GetNormalizedPointerPosition(const PointerEvent& event) const {
    Ref<Rectangle> bar = handle ? handle->get_parentRectangle() : nullptr;
    if (!bar) return 0;
    Rect rect = bar->get_rect();
    Vector2 local = bar->ScreenToLocal(event.position);
    return isHorizontal ? (local.x - rect.x) / std::max(rect.width, 1.f)
                        : (local.y - rect.y) / std::max(rect.height, 1.f);
}

void Scrollbar::OnPointerDown(PointerEventRef event) {
    Selectable::OnPointerDown(event);
    // The distance from the handle's lower or left end to the pointer, which the drag then keeps.
    // With size 0.2 and value 0.5, a press at 0.9 gives 0.5, which is beside the handle. The grip
    // becomes 0.1 and the value (0.9 - 0.1) / 0.8 = 1.
    grip = GetNormalizedPointerPosition(*event) - value * (1 - size);
    if (grip >= 0 && grip <= size) return;
    grip = size / 2;  // the player pressed beside the handle, so it moves to the pointer
    OnDrag(event);
}

void Scrollbar::OnBeginDrag(PointerEventRef event) { OnDrag(event); }

void Scrollbar::OnDrag(PointerEventRef event) {
    // Inverts the formula in `UpdateHandle`. With a size of 1, the division would be by zero.
    if (get_isInteractable() && size < 1) set_value((GetNormalizedPointerPosition(*event) - grip) / (1 - size));
}

bool Scrollbar::TryUseDirection(Vector2 direction) {
    float along = isHorizontal ? direction.x : direction.y;
    if (along == 0) return false;
    set_value(value + along * 0.1f);
    return true;
}

// --- Scroll area

void ScrollArea::ScrollIntoView(const SceneObject& element) {
    Ref<Rectangle> shown = element.GetComponent<Rectangle>();
    // Goes from the inner areas to the outer ones. A `ScrollView` moves its content at once, so
    // the next area measures the element at its new position.
    for (Ref<SceneObject> object = element.get_parent(); shown && object; object = object->get_parent())
        if (Ref<ScrollArea> area = object->GetComponent<ScrollArea>()) area->ScrollTo(*shown);
}

void ScrollArea::PaintScrollArrows(const PaintContext& context) const {
    constexpr float kDepth = 26, kArrow = 9;
    constexpr Color kShade(0.14f, 0.1f, 0.18f, 0.9f), kLine(1, 0.98f, 0.94f);
    Hidden hidden = get_hidden();
    const Rect& view = context.rect;
    auto paintEdge = [&](float hiddenHeight, float edge, float inwards) {
        float strength = Clamp01(hiddenHeight / kDepth);  // fades out when the last row becomes visible
        if (strength <= 0) return;
        Color dark = context.Apply(kShade), clear = dark, line = context.Apply(kLine);
        dark.a *= strength, clear.a = 0.001f, line.a *= strength;  // an alpha of 0 would mean that there is no gradient
        Vector2 low = context.ToPixelPosition({view.x, std::min(edge, edge + inwards * kDepth)});
        bool isBelow = inwards > 0;
        context.painter.FillRect({low.x, low.y, view.width * context.right.x, kDepth * context.up.y},
                                 {.color = isBelow ? clear : dark, .lowColor = isBelow ? dark : clear});
        Vector2 tip(view.x + view.width / 2, edge + inwards * 5);
        for (float side : {-kArrow, kArrow})
            context.painter.DrawLine(context.ToPixelPosition(tip),
                                     context.ToPixelPosition(tip + Vector2(side, inwards * kArrow * 0.7f)),
                                     1.5f * context.get_unit(), 1.5f * context.get_unit(), {.color = line});
    };
    paintEdge(hidden.above, view.y + view.height, -1);
    paintEdge(hidden.below, view.y, 1);
}

Vector2 ScrollArea::GetScrollOffsetToShow(const Rectangle& element, const Rectangle& view) {
    auto corners = element.get_worldCorners();
    constexpr Vector2 kMargin(10, 10);  // space for the selection marker and a part of the next element
    Vector2 low = view.ScreenToLocal({corners[0].x, corners[0].y}) - kMargin;
    Vector2 high = view.ScreenToLocal({corners[2].x, corners[2].y}) + kMargin;
    Rect rect = view.get_rect();
    float right = rect.x + rect.width, top = rect.y + rect.height;
    // Positive offsets move the content right or up. The left and upper edges take priority. In a
    // view from 0 to 300, an element from -50 to 40 gives min(50, 260) = 50. A taller one from
    // -200 to 250 gives min(200, 50) = 50, which aligns its top instead of its bottom.
    return {low.x < rect.x ? rect.x - low.x : std::min(0.f, std::max(right - high.x, rect.x - low.x)),
            high.y > top ? top - high.y : std::max(0.f, std::min(rect.y - low.y, top - high.y))};
}

// --- Scroll view

const Rectangle& ScrollView::GetViewport() const { return viewport ? *viewport : *GetComponent<Rectangle>(); }

// Returns the rectangle of the content, relative to the pivot of the visible area.
Rect ScrollView::GetContentRect() const {
    // The object's local position is relative to its parent, which is why the visible area has to
    // be that parent. The scale applies to the corner too, because the corner is relative to the
    // content's pivot.
    Rect rect = content->get_rect();
    Vector3 position = content->get_object()->get_localPosition(), scale = content->get_object()->get_localScale();
    return {position.x + rect.x * scale.x, position.y + rect.y * scale.y, rect.width * scale.x, rect.height * scale.y};
}

ScrollArea::Hidden ScrollView::get_hidden() const {
    if (!content || !vertical) return {};
    Rect view = GetViewport().get_rect(), contentRect = GetContentRect();
    return {contentRect.y + contentRect.height - view.y - view.height, view.y - contentRect.y};
}

// Content smaller than the view is aligned to the left and upper edge. Otherwise a gap at either
// end is closed. With a view from 0 to 300 and content that would cover 50 to 1050, the result is
// min(0, 0 - 50) = -50, which moves the content down.
Vector2 ScrollView::GetOvershoot(Vector2 plannedMove) const {
    if (!bounded) return {};
    Rect view = GetViewport().get_rect(), contentRect = GetContentRect();
    contentRect.x += plannedMove.x, contentRect.y += plannedMove.y;
    Vector2 back;
    if (horizontal) {
        float right = view.x + view.width - (contentRect.x + contentRect.width);
        back.x =
            contentRect.x > view.x || contentRect.width <= view.width ? view.x - contentRect.x : std::max(0.f, right);
    }
    if (vertical) {
        float top = view.y + view.height - (contentRect.y + contentRect.height);
        back.y = top > 0 || contentRect.height <= view.height ? top : std::min(0.f, view.y - contentRect.y);
    }
    return back;
}

// An axis that can't be scrolled keeps its position, so callers may pass offsets for both.
void ScrollView::MoveContent(Vector2 newPosition) {
    if (!horizontal) newPosition.x = content->anchoredPosition.x;
    if (!vertical) newPosition.y = content->anchoredPosition.y;
    if (newPosition == content->anchoredPosition) return;
    content->anchoredPosition = newPosition;
    content->SyncPositionWithObject();
}

Vector2 ScrollView::get_normalizedPosition() const {
    if (!content) return {};
    Rect view = GetViewport().get_rect(), contentRect = GetContentRect();
    Vector2 hidden(contentRect.width - view.width, contentRect.height - view.height);
    return {hidden.x > 0.01f ? (view.x - contentRect.x) / hidden.x : 0,
            hidden.y > 0.01f ? (view.y - contentRect.y) / hidden.y : 1};
}

void ScrollView::set_horizontalNormalizedPosition(float to) {
    if (!content) return;
    float hidden = GetContentRect().width - GetViewport().get_rect().width;
    if (hidden <= 0.01f) return;
    velocity.x = 0;
    // The normalized position falls when the content moves right, hence the reversed difference:
    // going from 0.5 to 1 with 700 hidden units moves it by -350.
    MoveContent(content->anchoredPosition + Vector2((get_normalizedPosition().x - to) * hidden, 0));
}

void ScrollView::set_verticalNormalizedPosition(float to) {
    if (!content) return;
    float hidden = GetContentRect().height - GetViewport().get_rect().height;
    if (hidden <= 0.01f) return;
    velocity.y = 0;
    MoveContent(content->anchoredPosition + Vector2(0, (get_normalizedPosition().y - to) * hidden));
}

void ScrollView::ScrollTo(const Rectangle& element) {
    if (!content) return;
    Vector2 offset = GetScrollOffsetToShow(element, GetViewport());
    if (offset == Vector2()) return;
    velocity = {};
    // The margin can push the content past its end, for example at the first row. If the view is
    // bounded, `LateUpdate` moves it back.
    MoveContent(content->anchoredPosition + offset);
}

void ScrollView::Enabled() {
    if (horizontalScrollbar)
        horizontalScrollbar->onValueChanged.Add(
            {this, "horizontal", [this](float to) { set_horizontalNormalizedPosition(to); }});
    if (verticalScrollbar)
        verticalScrollbar->onValueChanged.Add(
            {this, "vertical", [this](float to) { set_verticalNormalizedPosition(to); }});
}

void ScrollView::Disabled() {
    if (horizontalScrollbar) horizontalScrollbar->onValueChanged.Remove({this, "horizontal", nullptr});
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Remove({this, "vertical", nullptr});
    isDragging = false;
    velocity = {};
}

void ScrollView::OnBeginDrag(PointerEventRef event) {
    if (!content || event->button != 0) return;
    isDragging = true;
    velocity = {};
    // Uses the press position, so that the distance the pointer moved before the drag began isn't
    // lost.
    dragStart = GetViewport().ScreenToLocal(event->pressPosition);
    contentStart = content->anchoredPosition;
}

void ScrollView::OnDrag(PointerEventRef event) {
    if (!isDragging || !content) return;
    // Calculated from the start of the drag and not from the last position, so that the elastic
    // resistance doesn't accumulate.
    Vector2 newPosition = contentStart + GetViewport().ScreenToLocal(event->position) - dragStart;
    Vector2 back = GetOvershoot(newPosition - content->anchoredPosition);
    Rect view = GetViewport().get_rect();
    // The further the player drags the content past its edge, the slower it follows the pointer.
    auto getElasticOvershoot = [this](float overshoot, float viewLength) {
        if (!elastic || overshoot == 0) return 0.f;
        // With an overshoot of 100 in a view of 300, the content goes (1 - 1 / 1.183) * 300, or
        // about 46 units, past its edge. The limit is the length of the view.
        return std::copysign((1 - 1 / (std::abs(overshoot) * 0.55f / std::max(viewLength, 1.f) + 1)) * viewLength,
                             overshoot);
    };
    MoveContent(newPosition + back -
                Vector2(getElasticOvershoot(back.x, view.width), getElasticOvershoot(back.y, view.height)));
}

void ScrollView::OnEndDrag(PointerEventRef) { isDragging = false; }

void ScrollView::OnScroll(PointerEventRef event) {
    if (!content) return;
    Vector2 offset(event->scroll.x * -sensitivity, event->scroll.y * -sensitivity);
    if (!vertical && offset.x == 0) offset.x = offset.y;
    velocity = {};
    MoveContent(content->anchoredPosition + offset + GetOvershoot(offset));
}

void ScrollView::LateUpdate() {
    if (!content) return;
    float seconds = Time::get_unscaledDeltaTime();
    Vector2 position = content->anchoredPosition;
    if (isDragging) {
        velocity = Lerp(velocity, (position - lastPosition) / seconds, seconds * 10);
    } else {
        Vector2 back = GetOvershoot();
        if (back != Vector2()) {
            velocity = {};
            // At 60 frames per second, each frame closes a fifth of the gap: 100 units become 80,
            // then 64. This alone would take very long to arrive, so the last half unit is closed
            // in one step. The limit of 1 keeps a long frame from moving the content too far.
            bool isNear = back.get_magnitude() < 0.5f || !elastic;
            MoveContent(position + (isNear ? back : back * std::min(1.f, seconds * 12)));
        } else if (velocity != Vector2()) {
            // Slow down the movement: after one second, 13.5 % of the velocity is left.
            velocity = inertia && velocity.get_magnitude() > 1 ? velocity * std::pow(0.135f, seconds) : Vector2();
            Vector2 offset = velocity * seconds;
            // Elastic content may glide past its edge. The next frame then finds the overshoot,
            // clears the velocity and starts to pull it back.
            MoveContent(position + offset + (elastic ? Vector2() : GetOvershoot(offset)));
        }
    }
    lastPosition = content->anchoredPosition;

    Rect view = GetViewport().get_rect(), contentRect = GetContentRect();
    Vector2 now = get_normalizedPosition();
    if (horizontalScrollbar) {
        horizontalScrollbar->set_size(contentRect.width > 0 ? view.width / contentRect.width : 1);
        // A notification would call `set_horizontalNormalizedPosition`, which clears the velocity
        // and so would end the glide.
        horizontalScrollbar->SetValueWithoutNotify(now.x);
    }
    if (verticalScrollbar) {
        verticalScrollbar->set_size(contentRect.height > 0 ? view.height / contentRect.height : 1);
        verticalScrollbar->SetValueWithoutNotify(now.y);
    }
    // Comparing once per frame covers moves from different causes, so several of them lead to a
    // single call.
    if (now == lastNotifiedPosition) return;
    lastNotifiedPosition = now;
    onValueChanged(now);
}

}  // namespace brawl::engine
