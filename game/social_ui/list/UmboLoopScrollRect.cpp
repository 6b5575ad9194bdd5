/*
 * Scrolls a list in which only the items in or near the view have cells. Dragging, wheel, inertia
 * and scrollbars work out a new content position, then UpdateBounds measures content and view and
 * lets rows be added or removed at both ends. Each row change also shifts the content so that the
 * remaining cells stay in place. Child number i of the content shows item itemTypeStart + i, and
 * code that adds, removes or looks up cells relies on this. LateUpdate runs the motion once per
 * frame and reports changes.
 */
#include "game/social_ui/list/UmboLoopScrollRect.h"

#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Layout.h"
#include "engine/console/Log.h"

namespace brawl {

using engine::Log;
using engine::PointerEventRef;
using engine::Rect;
using engine::Rectangle;
using engine::ScrollArea;

static float& CoordinateOf(Vector2& vector, int axis) { return axis == 0 ? vector.x : vector.y; }
static float CoordinateOf(const Vector2& vector, int axis) { return axis == 0 ? vector.x : vector.y; }

// Sizes and positions

const Rectangle& UmboLoopScrollRect::GetViewRectangle() const {
    return viewport ? *viewport : *GetComponent<Rectangle>();
}

Rect UmboLoopScrollRect::GetBoundsInView(const Rectangle& element) const {
    // Corners 0 and 2 lie opposite each other, so two points are enough to describe the box in the
    // coordinates of the view.
    auto corners = element.get_worldCorners();
    Vector2 low = GetViewRectangle().ScreenToLocal({corners[0].x, corners[0].y});
    Vector2 high = GetViewRectangle().ScreenToLocal({corners[2].x, corners[2].y});
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

UmboLoopScrollRect::Span UmboLoopScrollRect::GetRangeAlongAxis(const Rect& box) const {
    // Items run downwards in a vertical list while y grows upwards, so the range is negated. A box
    // with y = -300 and height 100 becomes 200 to 300.
    return horizontal ? Span{box.x, box.x + box.width} : Span{-box.y - box.height, -box.y};
}

// To reach higher item numbers, the content moves left in a horizontal list and up in a vertical
// one.
Vector2 UmboLoopScrollRect::GetVector(float size) const { return horizontal ? Vector2(-size, 0) : Vector2(0, size); }

void UmboLoopScrollRect::ReadLayoutSettings() {
    // A positive itemsPerRow marks the layout as read, so later changes to the layout component
    // have no effect here.
    if (itemsPerRow > 0 || !content) return;
    itemsPerRow = 1;
    if (auto line = content->GetComponent<engine::LineLayout>()) spacing = line->spacing;
    grid = content->GetComponent<engine::GridLayout>();
    if (!grid) return;
    spacing = std::abs(CoordinateOf(grid->spacing, horizontal ? 0 : 1));
    if (grid->constraint == engine::GridLayout::Constraint::Flexible)
        Log::Warning("[UmboLoopScrollRect] Flexible not supported yet");
    // At least 1, because the row code uses this number as a divisor.
    itemsPerRow = std::max(1, grid->constraintCount);
}

// Includes the gap to the next cell: a cell of height 100 with a spacing of 10 counts as 110. A
// grid dictates the size of its cells, so the cell itself isn't measured then.
float UmboLoopScrollRect::GetSize(const SceneObject& cell) const {
    Vector2 size = grid ? grid->cellSize : cell.GetComponent<Rectangle>()->get_size();
    return spacing + (horizontal ? size.x : vertical ? size.y : 0);
}

// Adding and removing cells

Ref<SceneObject> UmboLoopScrollRect::InstantiateNextItem(int32_t index) {
    Ref<SceneObject> cell;
    if (prefabSource) {
        cell = prefabSource->GetObject();
    } else if (cellPrefabObject) {
        cell = Scene::Copy(cellPrefabObject);
    } else {
        cell = Scene::New("ScrollCell");
        cell->AddComponent<Rectangle>();
    }
    cell->SetParent(content->get_object(), false);
    cell->SetActive(true);
    // The cell already has its parent and is active when the data source fills it.
    if (dataSource) dataSource->ProvideData(cell, index);
    return cell;
}

void UmboLoopScrollRect::ReturnObject(const Ref<SceneObject>& cell) {
    // Deselect the cell. Otherwise the next item that uses it would be selected.
    Ref<engine::EventSystem> events = engine::EventSystem::get_current();
    // Walks from the selected object up through its parents, because the selection can be a button
    // deep inside the cell.
    for (Ref<SceneObject> selected = events ? events->get_selected() : nullptr; selected;
         selected = selected->get_parent())
        if (selected == cell) events->set_selected(nullptr);
    if (prefabSource) return prefabSource->ReturnObject(cell);
    // The cell must leave the content right here. The loops that empty the content count its
    // children, and RefreshCells expects the next cell to move up.
    cell->SetParent(nullptr, false);
    Scene::Destroy(cell);
}

float UmboLoopScrollRect::NewItemAtEnd() {
    // A result of 0 tells the calling loops that there is nothing more to add. A negative
    // totalCount skips this check, so an endless list can go on.
    if (totalCount >= 0 && itemTypeEnd >= totalCount) return 0;
    float size = 0;
    // With 3 items per row and 7 cells, 3 - 7 % 3 = 2 cells complete the row. With 6 cells, a full
    // row of 3 is added.
    int32_t count =
        itemsPerRow - content->get_object()->get_childCount() % itemsPerRow;  // also fills an incomplete row
    for (int32_t i = 0; i < count; ++i) {
        size = std::max(size, GetSize(*InstantiateNextItem(itemTypeEnd)));
        ++itemTypeEnd;
        if (totalCount >= 0 && itemTypeEnd >= totalCount) break;
    }
    // Rows are removed only beyond 1.5 times the largest row length seen so far, for example 150
    // for rows of 100. A row that was just added to fill a gap is therefore not removed at once.
    threshold = std::max(threshold, size * 1.5f);
    // In a reversed list, a new row at the end pushes the other cells towards the start, and this
    // moves them back. In a normal list they keep their place.
    ShiftContentAfterRowChange(reverseDirection ? GetVector(-size) : Vector2());
    return size;
}

float UmboLoopScrollRect::NewItemAtStart() {
    // Only whole rows are added at the start. An endless list continues into negative item
    // numbers.
    if (totalCount >= 0 && itemTypeStart - itemsPerRow < 0) return 0;
    float size = 0;
    for (int32_t i = 0; i < itemsPerRow; ++i) {
        Ref<SceneObject> cell = InstantiateNextItem(--itemTypeStart);
        // Items are created in descending order and each becomes the first child, which keeps the
        // children sorted by item number.
        cell->set_siblingIndex(0);
        size = std::max(size, GetSize(*cell));
    }
    threshold = std::max(threshold, size * 1.5f);
    ShiftContentAfterRowChange(reverseDirection ? Vector2() : GetVector(size));
    return size;
}

float UmboLoopScrollRect::DeleteItemAtEnd() {
    bool isMoving = isDragging || velocity != Vector2();
    // While the list moves, its end isn't trimmed as long as the first row has cells.
    if (isMoving && totalCount >= 0 && itemTypeStart < itemsPerRow) return 0;
    Ref<SceneObject> cells = content->get_object();
    if (cells->get_childCount() == 0) return 0;
    float size = 0;
    for (int32_t i = 0; i < itemsPerRow; ++i) {
        Ref<SceneObject> cell = cells->GetChild(cells->get_childCount() - 1);
        size = std::max(size, GetSize(*cell));
        ReturnObject(cell);
        // The last row can be incomplete. With 3 items per row and itemTypeEnd = 7, only item 6 is
        // removed, since 6 is a multiple of 3. From 9 on, items 8, 7 and 6 go.
        if (--itemTypeEnd % itemsPerRow == 0 || cells->get_childCount() == 0) break;
    }
    ShiftContentAfterRowChange(reverseDirection ? GetVector(size) : Vector2());
    return size;
}

float UmboLoopScrollRect::DeleteItemAtStart() {
    bool isMoving = isDragging || velocity != Vector2();
    // The counterpart to the check in DeleteItemAtEnd: while the list moves, its start isn't
    // trimmed once the last item, or the one before it, has a cell.
    if (isMoving && totalCount >= 0 && itemTypeEnd >= totalCount - 1) return 0;
    Ref<SceneObject> cells = content->get_object();
    if (cells->get_childCount() == 0) return 0;
    float size = 0;
    for (int32_t i = 0; i < itemsPerRow; ++i) {
        Ref<SceneObject> cell = cells->GetChild(0);
        size = std::max(size, GetSize(*cell));
        ReturnObject(cell);
        ++itemTypeStart;
        if (cells->get_childCount() == 0) break;
    }
    // Without the removed row, the remaining cells of a normal list would jump towards the start
    // by its length, so the content moves the other way.
    ShiftContentAfterRowChange(reverseDirection ? Vector2() : GetVector(-size));
    return size;
}

float UmboLoopScrollRect::AddRow(bool atEnd) { return atEnd ? NewItemAtEnd() : NewItemAtStart(); }
float UmboLoopScrollRect::DeleteRow(bool atEnd) { return atEnd ? DeleteItemAtEnd() : DeleteItemAtStart(); }

int32_t UmboLoopScrollRect::get_itemTypeStart() const { return itemTypeStart; }
int32_t UmboLoopScrollRect::get_itemTypeEnd() const { return itemTypeEnd; }

/// Called after a row was added or removed. Moves the content so that the other cells don't move on the screen.
void UmboLoopScrollRect::ShiftContentAfterRowChange(Vector2 correction) {
    if (dataSource) dataSource->UpdateItemChange(itemTypeStart, itemTypeEnd);
    ShiftContent(correction);
}

void UmboLoopScrollRect::ShiftContent(Vector2 offset) {
    // All three positions must move together. Otherwise LateUpdate would take the jump for a fast
    // drag when it measures the velocity, and a running drag would undo the shift at its next
    // event.
    content->anchoredPosition += offset;
    lastPosition += offset;
    contentStart += offset;
}

/// Adds or removes rows at one end. "missingLength" is the distance between the content and the edge of the view. It is
/// negative if the content extends beyond the edge.
bool UmboLoopScrollRect::AddOrRemoveRows(bool atEnd, float missingLength) {
    float changed = 0, size = 0;
    // The bounds aren't measured again inside the loops, so "changed" keeps count instead. With
    // missingLength = -400, a threshold of 150 and rows of 100, three rows are removed and 100
    // remains beyond the edge. A size of 0 ends either loop.
    if (missingLength > 0) {
        while (missingLength > changed && (size = AddRow(atEnd)) > 0) changed += size;
    } else {
        while (-missingLength > threshold + changed && (size = DeleteRow(atEnd)) > 0) changed += size;
    }
    return changed > 0;
}

bool UmboLoopScrollRect::UpdateItems() {
    // Rows are managed only if exactly one axis is enabled.
    if (horizontal == vertical) return false;
    ReadLayoutSettings();
    Span viewRange = GetRangeAlongAxis(viewBounds), contentRange = GetRangeAlongAxis(contentBounds);
    bool hasChangedAtEnd = AddOrRemoveRows(true, viewRange.end - contentRange.end);
    bool hasChangedAtStart = AddOrRemoveRows(false, contentRange.start - viewRange.start);
    return hasChangedAtEnd || hasChangedAtStart;
}

void UmboLoopScrollRect::UpdateBounds(bool updateItems) {
    if (!content) return;
    viewBounds = GetViewRectangle().get_rect();
    contentBounds = GetBoundsInView(*content);
    // New or removed rows change the size of the content, so the layout has to be updated before
    // the second measurement. Without "updateItems", this method only measures.
    if (updateItems && UpdateItems()) {
        engine::Canvas::UpdateLayout(content);
        contentBounds = GetBoundsInView(*content);
    }
    // If the content is smaller than the view, its pivot decides about its position.
    float freeSpace = viewBounds.width - contentBounds.width;
    if (freeSpace > 0) {
        // The box is enlarged to the length of the view. With pivot.x = 1, a view of 300 and
        // content of 100, x drops by 200 and the right edge stays. CalculateOffset then sees no
        // gap as long as the content rests at that edge of the view.
        contentBounds.x -= freeSpace * content->pivot.x;
        contentBounds.width = viewBounds.width;
    }
    freeSpace = viewBounds.height - contentBounds.height;
    if (freeSpace > 0) {
        contentBounds.y -= freeSpace * content->pivot.y;
        contentBounds.height = viewBounds.height;
    }
}

void UmboLoopScrollRect::SetTotalCount(int32_t count, bool withOffset) {
    totalCount = count;
    RefillCells(withOffset ? itemTypeStart : 0);
}

void UmboLoopScrollRect::ChangeCountWithoutScrolling(int32_t count) {
    // If the first item with a cell no longer exists, or there are no cells yet, there is no
    // position to preserve and the list is built again from offset 0.
    if (count <= itemTypeStart || itemTypeEnd == itemTypeStart) return SetTotalCount(count, false);
    // True if the last old item was visible, and new items are added after it.
    const bool endWasVisible = count > totalCount && itemTypeEnd == totalCount;
    totalCount = count;
    // Uses the new totalCount to return the cells of items that are gone, so the layout update and
    // the height check below see the remaining cells.
    RefreshCells();
    engine::Canvas::UpdateLayout(content);
    if (itemTypeStart > 0 && content->get_height() < GetViewRectangle().get_height()) {
        // Items at the end have disappeared. Move the others to the end of the view, and fill the space before them.
        Span viewRange = GetRangeAlongAxis(GetViewRectangle().get_rect());
        // If the content ends at 450 and the view at 600, the distance is -150 and the content
        // moves by 150 towards the end.
        ShiftContent(GetVector(GetRangeAlongAxis(GetBoundsInView(*content)).end - viewRange.end));
        return UpdateBounds(true);
    }
    if (!endWasVisible) return;
    UpdateBounds(true);
    NewItemAtEnd();  // add a row below the view, so that the player can scroll down
}

/// Adds rows until the view is full. Returns by how much they exceed the view. The result is negative if there aren't
/// enough items.
float UmboLoopScrollRect::AddRowsUntilFull(bool atEnd) {
    Vector2 size = GetViewRectangle().get_size();
    float viewLength = vertical ? size.y : horizontal ? size.x : 0, filledLength = 0;
    while (viewLength > filledLength) {
        float rowLength = AddRow(atEnd);
        // Stops when there are no more items. For a view of 500 and rows of 110, five rows make
        // 550 and the result is 50; with only three items the result is -170.
        if (rowLength <= 0) break;
        filledLength += rowLength;
    }
    return filledLength - viewLength;
}

void UmboLoopScrollRect::RefillCells(int32_t offset) {
    ReadLayoutSettings();
    Ref<SceneObject> cells = content->get_object();
    Log::Info("RefillCells offset={}", offset);
    StopMovement();
    // Both ends of the range start at the same item and the rows grow away from it. A reversed
    // list of 20 items with offset 0 starts at 20 and adds its rows towards item 0.
    itemTypeStart = itemTypeEnd = reverseDirection ? totalCount - offset : offset;
    if (totalCount >= 0 && itemTypeStart % itemsPerRow != 0)
        Log::Warning("Grid will become strange since we can't fill items in the first line");
    while (cells->get_childCount() > 0) ReturnObject(cells->GetChild(cells->get_childCount() - 1));
    AddRowsUntilFull(!reverseDirection);
    if (vertical)
        content->anchoredPosition.y = 0;
    else if (horizontal)
        content->anchoredPosition.x = 0;
    engine::Canvas::UpdateLayout(content);
}

void UmboLoopScrollRect::RefillCellsFromEnd(int32_t offset) {
    ReadLayoutSettings();
    Ref<SceneObject> cells = content->get_object();
    StopMovement();
    itemTypeStart = itemTypeEnd = reverseDirection ? offset : totalCount - offset;
    if (totalCount >= 0 && itemTypeStart % itemsPerRow != 0)
        Log::Warning("Grid will become strange since we can't fill items in the last line");
    while (cells->get_childCount() > 0) ReturnObject(cells->GetChild(cells->get_childCount() - 1));
    // If the rows are 550 long and the view 500, the content is moved by 50, so that the row
    // furthest from the starting item is the one cut off. If there are too few items, the excess
    // is 0 and the content isn't moved.
    float excess = std::max(0.f, AddRowsUntilFull(reverseDirection));
    if (vertical)
        content->anchoredPosition.y = reverseDirection ? -excess : excess;
    else if (horizontal)
        content->anchoredPosition.x = reverseDirection ? excess : -excess;
    engine::Canvas::UpdateLayout(content);
}

void UmboLoopScrollRect::ClearCells() {
    // With totalCount at 0 as well, later updates can't add rows until a new count is set.
    itemTypeStart = itemTypeEnd = totalCount = 0;
    Ref<SceneObject> cells = content->get_object();
    while (cells->get_childCount() > 0) ReturnObject(cells->GetChild(cells->get_childCount() - 1));
}

void UmboLoopScrollRect::RefreshCells() {
    if (!get_isActiveAndEnabled()) return;
    // The range is counted again from its start. With itemTypeStart = 5, four cells and totalCount
    // = 7, items 5 and 6 are updated, two cells are returned and itemTypeEnd becomes 7.
    itemTypeEnd = itemTypeStart;
    Ref<SceneObject> cells = content->get_object();
    for (int i = 0; i < cells->get_childCount();) {
        if (totalCount >= 0 && itemTypeEnd >= totalCount) {
            // The index stays the same, because the next cell moves into this place once the cell
            // has left the content.
            ReturnObject(cells->GetChild(i));
            continue;
        }
        if (dataSource) dataSource->ProvideData(cells->GetChild(i), itemTypeEnd);
        ++itemTypeEnd;
        ++i;
    }
}

// Scrolling to an item

void UmboLoopScrollRect::SrollToCell(int32_t index, float speed) {
    if (totalCount >= 0 && (index < 0 || index >= totalCount)) {
        Log::Warning("invalid index {}", index);
    } else if (speed <= 0) {
        Log::Warning("invalid speed {}", speed);
    } else {
        // Ends an earlier scroll first, so that two routines don't pull the content to different
        // items.
        StopRoutines();
        StartRoutine(ScrollToCell(index, speed));
    }
}

Routine UmboLoopScrollRect::ScrollToCell(int32_t index, float speed) {
    for (bool isMoving = true; isMoving;) {
        co_await NextFrame{};
        // The routine waits while the player drags, and goes on afterwards.
        if (isDragging || !content) continue;
        float step = Time::get_deltaTime() * speed, distance;
        // Without a cell the exact distance to the item is unknown, so the content moves a full
        // step in its direction.
        if (index < itemTypeStart) {
            distance = -step;
        } else if (index >= itemTypeEnd) {
            distance = step;
        } else {
            // Valid only for items that have a cell. The checks before each call make sure of
            // that, for example itemTypeEnd == totalCount before the last item is looked up.
            auto spanOf = [this](int32_t item) {
                return GetRangeAlongAxis(
                    GetBoundsInView(*content->get_object()->GetChild(item - itemTypeStart)->GetComponent<Rectangle>()));
            };
            Span view = GetRangeAlongAxis(GetViewRectangle().get_rect()), cell = spanOf(index);
            // A reversed list lines up the end of the item with the end of the view, a normal list
            // the two starts.
            float offset = reverseDirection ? cell.end - view.end : cell.start - view.start;
            // Stop at the end of the list, even if this item isn't at the beginning of the view.
            bool isLast = offset > 0 && itemTypeEnd == totalCount && !reverseDirection;
            if (isLast && spanOf(totalCount - 1).end < view.end) break;
            bool isFirst = offset < 0 && itemTypeStart == 0 && reverseDirection && totalCount >= 0;
            if (!isLast && isFirst && spanOf(0).start > view.start) break;
            // At a speed of 600 and 0.02 seconds, a step is 12. If 5 remain, the content moves by
            // exactly 5 and the loop ends, instead of swinging around the target.
            isMoving = std::abs(offset) >= step;
            distance = isMoving ? std::copysign(step, offset) : offset;
        }
        ShiftContent(GetVector(distance));
    }
    StopMovement();
    lastPosition = content->anchoredPosition;
}

// Scrolling by pointer, wheel and inertia

Vector2 UmboLoopScrollRect::get_velocity() const { return velocity; }
void UmboLoopScrollRect::set_velocity(Vector2 to) { velocity = to; }
void UmboLoopScrollRect::StopMovement() { velocity = {}; }

Vector2 UmboLoopScrollRect::CalculateOffset(Vector2 delta) const {
    Vector2 offset;
    if (movementType == MovementType::Unrestricted) return offset;
    // Example for x with a view from 0 to 300: content from 20 to 500 gives -20, content from -350
    // to 250 gives 50, and content from -100 to 400 gives 0. If both edges are off, the one where
    // the list begins wins: the left one for x, the top one for y.
    auto getOffset = [](float low, float high, float viewLow, float viewHigh, bool highFirst) {
        float toLow = viewLow - low, toHigh = viewHigh - high;
        if (highFirst) return toHigh > 0 ? toHigh : std::min(0.f, toLow);
        return toLow < 0 ? toLow : std::max(0.f, toHigh);
    };
    const Rect &contentRect = contentBounds, &viewRect = viewBounds;
    if (horizontal)
        offset.x = getOffset(contentRect.x + delta.x, contentRect.x + contentRect.width + delta.x, viewRect.x,
                             viewRect.x + viewRect.width, false);
    if (vertical)
        offset.y = getOffset(contentRect.y + delta.y, contentRect.y + contentRect.height + delta.y, viewRect.y,
                             viewRect.y + viewRect.height, true);
    return offset;
}

void UmboLoopScrollRect::SetContentAnchoredPosition(Vector2 position) {
    if (!horizontal) position.x = content->anchoredPosition.x;
    if (!vertical) position.y = content->anchoredPosition.y;
    // Nothing is measured and no rows change if the position stays the same.
    if (position == content->anchoredPosition) return;
    content->anchoredPosition = position;
    // UpdateBounds measures the world corners of the content, so the object has to take over the
    // new position first.
    content->SyncPositionWithObject();
    UpdateBounds(true);
}

/// Returns how much of the list is outside the view. Estimates the size of items that have no cell.
ScrollArea::Hidden UmboLoopScrollRect::get_hidden() const {
    if (!vertical || totalCount == 0) return {};
    Span viewRange = GetRangeAlongAxis(viewBounds), contentRange = GetRangeAlongAxis(contentBounds);
    Hidden hidden{viewRange.start - contentRange.start, contentRange.end - viewRange.end};
    float itemsBefore = static_cast<float>(itemTypeStart), itemsAfter = static_cast<float>(totalCount - itemTypeEnd);
    // Each item without a cell counts with the length of the threshold: 10 items before the first
    // cell and a threshold of 150 add 1500.
    return {hidden.above + itemsBefore * threshold, hidden.below + itemsAfter * threshold};
}

void UmboLoopScrollRect::ScrollTo(const Rectangle& element) {
    if (!content) return;
    Vector2 offset = GetScrollOffsetToShow(element, GetViewRectangle());
    if (offset == Vector2()) return;
    // Remaining inertia would carry the element out of the view again.
    StopMovement();
    SetContentAnchoredPosition(content->anchoredPosition + offset);
}

void UmboLoopScrollRect::OnPressBeforeDrag(PointerEventRef event) {
    if (event->button == 0) StopMovement();
}

void UmboLoopScrollRect::OnBeginDrag(PointerEventRef event) {
    if (event->button != 0 || !content) return;
    UpdateBounds(false);
    // Uses the point of the press, so the distance the pointer moved before the drag began isn't
    // lost.
    dragStart = GetViewRectangle().ScreenToLocal(event->pressPosition);
    contentStart = content->anchoredPosition;
    isDragging = true;
}

void UmboLoopScrollRect::OnDrag(PointerEventRef event) {
    if (event->button != 0 || !content || !isDragging) return;
    UpdateBounds(false);
    // Calculated from the start of the drag and not from the previous event, so rounding and edge
    // corrections don't add up. ShiftContent keeps contentStart valid when rows change.
    Vector2 position = contentStart + GetViewRectangle().ScreenToLocal(event->position) - dragStart;
    Vector2 offset = CalculateOffset(position - content->anchoredPosition);
    position += offset;
    auto getResistance = [](float overshoot, float viewLength) {
        // The further the pull, the less the content follows, and it stays below one view length.
        // With a view of 400 and a pull of 200 beyond the edge, the content goes about 86 beyond
        // it.
        return std::copysign((1 - 1 / (std::abs(overshoot) * 0.55f / std::max(viewLength, 1.f) + 1)) * viewLength,
                             overshoot);
    };
    if (movementType == MovementType::Elastic) {
        // The position is exactly at the edge by now. The offset points back into the list, so
        // subtracting moves the content outwards.
        if (offset.x != 0) position.x -= getResistance(offset.x, viewBounds.width) * drapRubberScale;
        if (offset.y != 0) position.y -= getResistance(offset.y, viewBounds.height) * drapRubberScale;
    }
    SetContentAnchoredPosition(position);
}

void UmboLoopScrollRect::OnEndDrag(PointerEventRef event) {
    if (event->button == 0) isDragging = false;
}

void UmboLoopScrollRect::OnScroll(PointerEventRef event) {
    if (!content) return;
    UpdateBounds(false);
    Vector2 delta(event->scroll.x, -event->scroll.y);
    if (horizontal != vertical) {  // if the list scrolls along one axis only, both directions of the wheel scroll it
        int axis = horizontal ? 0 : 1;
        float other = CoordinateOf(delta, 1 - axis);
        if (std::abs(other) > std::abs(CoordinateOf(delta, axis))) CoordinateOf(delta, axis) = other;
        CoordinateOf(delta, 1 - axis) = 0;
    }
    delta = delta * scrollSensitivity;
    // Clamped lists are corrected before the move. Elastic ones may go beyond the edge, and
    // LateUpdate pulls them back.
    if (movementType == MovementType::Clamped) delta += CalculateOffset(delta);
    SetContentAnchoredPosition(content->anchoredPosition + delta);
    UpdateBounds(false);
}

/// Moves a value towards its target like a critically damped spring. Updates "speed" for the next call.
static float MoveLikeSpring(float from, float to, float& speed, float smoothTime, float seconds) {
    float omega = 2 / std::max(0.0001f, smoothTime), x = omega * seconds;
    // Approximates exp(-x) with a polynomial. From 0 to 50 with speed 0, smoothTime 0.1 and 0.02
    // seconds, x is 0.4 and decay 0.67, so the result is about 3.1 and the speed 268.
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float change = from - to, step = (speed + omega * change) * seconds;
    speed = (speed - omega * step) * decay;
    float result = to + (change + step) * decay;
    // True while the target isn't passed. Otherwise the value stops exactly at the target with
    // speed 0.
    if ((to - from > 0) != (result > to)) return result;
    speed = 0;
    return to;
}

void UmboLoopScrollRect::LateUpdate() {
    if (!content) return;
    UpdateBounds(false);
    // Unscaled time keeps the motion going at normal speed when the game time is slowed or paused.
    float seconds = Time::get_unscaledDeltaTime();
    Vector2 offset = CalculateOffset({});
    if (!isDragging && (offset != Vector2() || velocity != Vector2())) {
        Vector2 position = content->anchoredPosition;
        for (int axis : {0, 1}) {
            float &speed = CoordinateOf(velocity, axis), &coordinate = CoordinateOf(position, axis),
                  overshoot = CoordinateOf(offset, axis);
            if (movementType == MovementType::Elastic && overshoot != 0) {
                coordinate = MoveLikeSpring(coordinate, coordinate + overshoot, speed, elasticity, seconds);
            } else if (inertia) {
                // The power makes the slowdown independent of the frame rate. With a rate of
                // 0.135, a speed of 1000 drops to 135 after one second, however many frames it
                // takes.
                speed *= std::pow(decelerationRate, seconds);
                // The decay alone would approach 0 without reaching it, and the list would keep
                // creeping.
                if (std::abs(speed) < 1) speed = 0;
                coordinate += speed * seconds;
            } else {
                speed = 0;
            }
        }
        if (velocity != Vector2()) {
            if (movementType == MovementType::Clamped)
                position += CalculateOffset(position - content->anchoredPosition);
            SetContentAnchoredPosition(position);
        }
    }
    if (isDragging && inertia && seconds > 0) {
        Vector2 measured = (content->anchoredPosition - lastPosition) / seconds;
        // Smooths the measured speed, so that a single jerky frame doesn't decide the throw. At
        // 0.02 seconds the weight is 0.2, and a measured 1000 raises a velocity of 0 to 200. The
        // weight is capped at 1 for long frames.
        velocity = Lerp(velocity, measured, std::min(1.f, 10 * seconds));
    }
    HideUnusedScrollbars();
    // Listeners are called only if the position or one of the bounds differs from the last report.
    if (viewBounds == lastViewBounds && contentBounds == lastContentBounds && lastPosition == content->anchoredPosition)
        return;
    UpdateScrollbars(offset);
    onValueChanged({GetNormalizedPosition(0), GetNormalizedPosition(1)});
    lastPosition = content->anchoredPosition;
    lastViewBounds = viewBounds;
    lastContentBounds = contentBounds;
}

// Normalized positions. The length of the whole list is estimated from the items that have cells

Vector2 UmboLoopScrollRect::get_normalizedPosition() {
    UpdateBounds(false);
    return {GetNormalizedPosition(0), GetNormalizedPosition(1)};
}

float UmboLoopScrollRect::GetNormalizedPosition(int axis) const {
    // An endless list, or one without cells, has no meaningful position and reports the middle.
    if (totalCount < 1 || itemTypeEnd <= itemTypeStart) return 0.5f;
    bool isX = axis == 0;
    float contentLength = isX ? contentBounds.width : contentBounds.height,
          viewLength = isX ? viewBounds.width : viewBounds.height;
    // Example: 5 cells with a length of 500 give 100 per item. With 21 items and a view of 400,
    // the list can scroll by 1700. If itemTypeStart is 8 and the content begins 50 before the
    // view, 850 are scrolled, which gives 0.5.
    float itemLength = contentLength / static_cast<float>(itemTypeEnd - itemTypeStart);
    float scrollLength = itemLength * static_cast<float>(totalCount) - viewLength;
    float lengthBefore = itemLength * static_cast<float>(itemTypeStart);
    float scrolledLength =
        isX ? viewBounds.x - contentBounds.x + lengthBefore
            : contentBounds.y + contentBounds.height + lengthBefore - viewBounds.y - viewBounds.height;
    return scrollLength > 0 ? scrolledLength / scrollLength : scrolledLength > 0 ? 1 : 0;
}

void UmboLoopScrollRect::set_horizontalNormalizedPosition(float to) { SetNormalizedPosition(to, 0); }
void UmboLoopScrollRect::set_verticalNormalizedPosition(float to) { SetNormalizedPosition(to, 1); }

void UmboLoopScrollRect::SetNormalizedPosition(float value, int axis) {
    if (totalCount < 1 || itemTypeEnd <= itemTypeStart) return;
    // GetNormalizedPosition reads the stored bounds, so they must be current before the distance
    // is calculated.
    UpdateBounds(false);
    bool isX = axis == 0;
    float contentLength = isX ? contentBounds.width : contentBounds.height,
          viewLength = isX ? viewBounds.width : viewBounds.height;
    float itemLength = contentLength / static_cast<float>(itemTypeEnd - itemTypeStart);
    // With a scrollable length of 1700, going from 0.5 to 0.6 is a distance of 170.
    float distance = (value - GetNormalizedPosition(axis)) * (itemLength * static_cast<float>(totalCount) - viewLength);
    if (std::abs(distance) <= 0.01f) return;
    CoordinateOf(content->anchoredPosition, axis) += isX ? -distance : distance;
    content->SyncPositionWithObject();
    CoordinateOf(velocity, axis) = 0;
    UpdateBounds(true);
}

// Updating scrollbars

void UmboLoopScrollRect::Enabled() {
    if (horizontalScrollbar)
        horizontalScrollbar->onValueChanged.Add(
            {this, "horizontal", [this](float to) { SetNormalizedPosition(to, 0); }});
    if (verticalScrollbar)
        verticalScrollbar->onValueChanged.Add({this, "vertical", [this](float to) {
                                                   // The value 0 of the scrollbar is at the bottom.
                                                   SetNormalizedPosition(1 - to, 1);
                                               }});
    auto layout = content ? content->GetComponent<engine::GridLayout>() : nullptr;
    if (layout && layout->constraint == engine::GridLayout::Constraint::FixedRowCount)
        Log::Error("[UmboLoopScrollRect] unsupported FixedRowCount object name={}", get_name());
}

void UmboLoopScrollRect::Disabled() {
    // The object and the name identify the callback, so they must match those used in Enabled.
    if (horizontalScrollbar) horizontalScrollbar->onValueChanged.Remove({this, "horizontal", nullptr});
    if (verticalScrollbar) verticalScrollbar->onValueChanged.Remove({this, "vertical", nullptr});
    // LateUpdate applies no inertia or spring while isDragging is set, so a drag that is cut off
    // here must not stay active.
    isDragging = false;
    velocity = {};
}

void UmboLoopScrollRect::UpdateScrollbars(Vector2 offset) {
    auto update = [&](const Ref<engine::Scrollbar>& bar, float overshoot, float viewLength, float contentLength,
                      float position) {
        if (!bar) return;
        float visibleShare =
            static_cast<float>(itemTypeEnd - itemTypeStart) / static_cast<float>(std::max(totalCount, 1));
        // If the view shows 400 of a content length of 500, and 5 of 20 items have cells, the size
        // is 0.8 * 0.25 = 0.2. The handle shrinks while the content is beyond an edge.
        bar->set_size(contentLength > 0 && totalCount > 0
                          ? Clamp01((viewLength - std::abs(overshoot)) / contentLength * visibleShare)
                          : 1);
        // With a notification, the scrollbar would call SetNormalizedPosition and move the list in
        // response to its own scrolling.
        bar->SetValueWithoutNotify(position);
    };
    update(horizontalScrollbar, offset.x, viewBounds.width, contentBounds.width, GetNormalizedPosition(0));
    update(verticalScrollbar, offset.y, viewBounds.height, contentBounds.height, 1 - GetNormalizedPosition(1));
}

/// Hides scrollbars that aren't needed, and enlarges the view if it can use their space.
void UmboLoopScrollRect::HideUnusedScrollbars() {
    auto updateScrollbar = [this](const Ref<engine::Scrollbar>& bar, ScrollbarVisibility visibility, bool isNeeded,
                                  float gap, int axis) {
        if (!bar || visibility == ScrollbarVisibility::Permanent) return;
        if (bar->get_object()->get_activeSelf() != isNeeded) bar->get_object()->SetActive(isNeeded);
        if (visibility != ScrollbarVisibility::AutoHideAndExpandViewport || !viewport) return;
        float usedSpace = isNeeded ? CoordinateOf(bar->GetComponent<Rectangle>()->get_size(), axis) + gap : 0;
        // A vertical scrollbar takes up width, so it is called with axis 0. A width of 20 and a
        // gap of 4 set sizeDelta.x to -24, and a hidden scrollbar sets it to 0.
        CoordinateOf(viewport->sizeDelta, axis) = -usedSpace;
    };
    // The small tolerance keeps rounding differences from switching the scrollbar on and off.
    updateScrollbar(verticalScrollbar, verticalScrollbarVisibility, contentBounds.height > viewBounds.height + 0.01f,
                    verticalScrollbarSpacing, 0);
    updateScrollbar(horizontalScrollbar, horizontalScrollbarVisibility, contentBounds.width > viewBounds.width + 0.01f,
                    horizontalScrollbarSpacing, 1);
}

}  // namespace brawl
