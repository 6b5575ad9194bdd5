#pragma once
#include <memory>

#include "engine/canvas/ScrollView.h"
#include "game/Engine.h"
#include "game/social_ui/list/UmboLoopScrollData.h"

namespace brawl::engine {
class GridLayout;
}

namespace brawl {

/// A scrollable list that only creates cells for visible items and reuses them, so that it can have any number of
/// items. It scrolls along one axis. Its content needs a layout component that arranges the cells in a row or in a
/// grid.
class SCRIPT UmboLoopScrollRect : public engine::ScrollArea, public engine::PointerDrag, public engine::PointerScroll {
public:
    static constexpr int kOrder = 10001;  // runs after the canvas has updated the layout

    enum class MovementType { Unrestricted, Elastic, Clamped };
    enum class ScrollbarVisibility {
        Permanent,
        AutoHide,                  ///< the scrollbar is hidden if the whole content is visible
        AutoHideAndExpandViewport  ///< like AutoHide, and the view uses the space of a hidden scrollbar
    };

    SCRIPT int32_t totalCount = 0;      ///< number of items; negative: endless
    Ref<SceneObject> cellPrefabObject;  ///< copied for each cell if there is no pool (prefabSource)
    bool reverseDirection = false;      ///< true: the list begins scrolled to its last item
    float drapRubberScale = 1;          ///< how far the content can be dragged beyond an edge; 0: not at all
    Ref<engine::Rectangle> content;     ///< the parent of the cells
    Ref<engine::Rectangle> viewport;    ///< the visible area; empty: the rectangle of this object
    bool horizontal = true;             ///< either "horizontal" or "vertical" must be false
    bool vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  ///< approximate time to return from beyond an edge, in seconds
    bool inertia = true;
    float decelerationRate = 0.135f;  ///< share of the speed that remains after one second
    float scrollSensitivity = 1;      ///< distance for one step of the mouse wheel
    Ref<engine::Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility = ScrollbarVisibility::Permanent;
    ScrollbarVisibility verticalScrollbarVisibility = ScrollbarVisibility::Permanent;
    float horizontalScrollbarSpacing = 0, verticalScrollbarSpacing = 0;
    CallbackList<Vector2> onValueChanged;  ///< called with the normalized position after scrolling

    std::shared_ptr<UmboLoopScrollObject> prefabSource;
    std::shared_ptr<UmboLoopScrollData> dataSource;

    /// Changes the number of items and creates all cells again. The view then begins at the first item, or with
    /// "withOffset" at the first item that has a cell now.
    SCRIPT void SetTotalCount(int32_t count, bool withOffset);
    /// Changes the number of items. Only scrolls if a part of the view would be empty otherwise.
    void ChangeCountWithoutScrolling(int32_t count);
    /// Creates all cells again, so that the view begins at this item. A reversed list counts from its end.
    SCRIPT void RefillCells(int32_t offset = 0);
    /// Updates the contents of all cells. Removes cells whose items no longer exist.
    SCRIPT void RefreshCells();

    SCRIPT void StopMovement();

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void OnPressBeforeDrag(engine::PointerEventRef event) override;
    void OnBeginDrag(engine::PointerEventRef event) override;
    void OnDrag(engine::PointerEventRef event) override;
    void OnEndDrag(engine::PointerEventRef event) override;
    void OnScroll(engine::PointerEventRef event) override;

    // --- Only for external scripts and patches
    /// Creates all cells again, so that the view ends this many items before the end of the list.
    SCRIPT void RefillCellsFromEnd(int32_t offset = 0);
    SCRIPT void ClearCells();
    /// Scrolls until this item is at the beginning of the view. "speed" is in units per second.
    SCRIPT void SrollToCell(int32_t index, float speed);
    /// Returns the scroll position: 0 at the first item, 1 at the last.
    SCRIPT Vector2 get_normalizedPosition();
    SCRIPT void set_horizontalNormalizedPosition(float to);
    SCRIPT void set_verticalNormalizedPosition(float to);
    SCRIPT int32_t get_itemTypeStart() const;
    SCRIPT int32_t get_itemTypeEnd() const;
    SCRIPT Vector2 get_velocity() const;
    SCRIPT void set_velocity(Vector2 to);

protected:
    Hidden get_hidden() const override;
    void ScrollTo(const engine::Rectangle& element) override;

private:
    /// A range along the scroll axis. Items with higher numbers have higher positions.
    struct Span {
        float start, end;
    };

    const engine::Rectangle& GetViewRectangle() const;
    engine::Rect GetBoundsInView(const engine::Rectangle& element) const;
    Span GetRangeAlongAxis(const engine::Rect& box) const;
    /// Returns the offset that scrolls the content by this distance towards items with higher numbers.
    Vector2 GetVector(float size) const;
    float GetSize(const SceneObject& cell) const;
    void ReadLayoutSettings();

    Ref<SceneObject> InstantiateNextItem(int32_t index);
    void ReturnObject(const Ref<SceneObject>& cell);
    float NewItemAtEnd();
    float NewItemAtStart();
    float DeleteItemAtEnd();
    float DeleteItemAtStart();
    void ShiftContentAfterRowChange(Vector2 correction);
    float AddRow(bool atEnd);
    float DeleteRow(bool atEnd);
    bool UpdateItems();
    bool AddOrRemoveRows(bool atEnd, float missingLength);
    float AddRowsUntilFull(bool atEnd);

    void UpdateBounds(bool updateItems);
    void ShiftContent(Vector2 offset);
    void SetContentAnchoredPosition(Vector2 position);
    /// Returns the offset that moves the content back to the edge of the view if it is beyond this edge after moving by
    /// "delta".
    Vector2 CalculateOffset(Vector2 delta) const;
    float GetNormalizedPosition(int axis) const;
    void SetNormalizedPosition(float value, int axis);
    void UpdateScrollbars(Vector2 offset);
    void HideUnusedScrollbars();
    Routine ScrollToCell(int32_t index, float speed);

    int32_t itemTypeStart = 0, itemTypeEnd = 0;  // the range of items that have cells
    float threshold = 0;  // cells are removed when they are further outside the view than this distance
    float spacing = 0;
    int32_t itemsPerRow = 0;  // number of items in a row; 0 until the layout was read
    Ref<engine::GridLayout> grid;
    engine::Rect contentBounds, viewBounds, lastContentBounds, lastViewBounds;  // relative to the pivot of the view
    Vector2 velocity, lastPosition, dragStart, contentStart;
    bool isDragging = false;
};

}  // namespace brawl
