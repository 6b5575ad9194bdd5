#pragma once
#include <memory>

#include "engine/canvas/ScrollView.h"
#include "game/Engine.h"
#include "game/social_ui/list/UmboLoopScrollData.h"

namespace brawl::engine {
class GridLayout;
}

namespace brawl {

/// A list of any length that has cells only for the items in sight and a few beside them. It scrolls along one axis;
/// its content carries a layout that puts the cells one after another, or side by side in a grid.
class SCRIPT UmboLoopScrollRect : public engine::ScrollArea, public engine::PointerDrag, public engine::PointerScroll {
public:
    static constexpr int Order = 10001;  // after the canvas has arranged what is to be scrolled

    enum class MovementType { Unrestricted, Elastic, Clamped };
    enum class ScrollbarVisibility {
        Permanent,
        AutoHide,                  ///< seen only while there is something to scroll
        AutoHideAndExpandViewport  ///< and the view takes its place meanwhile
    };

    SCRIPT int32_t totalCount = 0;      ///< negative: endless
    Ref<SceneObject> cellPrefabObject;  ///< copied for each cell when there is no pool
    bool reverseDirection = false;      ///< begins at the other end
    float drapRubberScale = 1;          ///< how hard an edge pulls back
    Ref<engine::Rectangle> content;     ///< its children are the cells
    Ref<engine::Rectangle> viewport;    ///< empty: the own rectangle
    bool horizontal = true;             ///< of the two, one must be off
    bool vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  ///< seconds, about, of the way back from an edge
    bool inertia = true;
    float decelerationRate = 0.135f;  ///< share of the speed that is left after a second
    float scrollSensitivity = 1;      ///< units for one notch of the wheel
    Ref<engine::Scrollbar> horizontalScrollbar, verticalScrollbar;
    ScrollbarVisibility horizontalScrollbarVisibility = ScrollbarVisibility::Permanent;
    ScrollbarVisibility verticalScrollbarVisibility = ScrollbarVisibility::Permanent;
    float horizontalScrollbarSpacing = 0, verticalScrollbarSpacing = 0;
    CallbackList<Vector2> onValueChanged;  ///< the normalized position

    std::shared_ptr<UmboLoopScrollObject> prefabSource;
    std::shared_ptr<UmboLoopScrollData> dataSource;

    /// Makes all cells anew, from the first item or from the first that has a cell.
    SCRIPT void SetTotalCount(int32_t count, bool withOffset);
    /// The same list has so many items now. It stands still, unless that would leave it empty.
    void ChangeTotalCount(int32_t count);
    /// Makes all cells anew, so that the view begins at this item; a reversed list counts from its end.
    SCRIPT void RefillCells(int32_t offset = 0);
    /// So that the view ends so many items before the end.
    SCRIPT void RefillCellsFromEnd(int32_t offset = 0);
    /// Fills the cells again, and drops those of items that are no more.
    SCRIPT void RefreshCells();
    SCRIPT void ClearCells();
    /// At so many units a second, until the item stands at the view's beginning.
    SCRIPT void SrollToCell(int32_t index, float speed);

    SCRIPT void StopMovement();
    /// From 0 at the first item to 1 at the last, whatever the direction.
    SCRIPT Vector2 get_normalizedPosition();
    SCRIPT void set_horizontalNormalizedPosition(float to);
    SCRIPT void set_verticalNormalizedPosition(float to);
    SCRIPT int32_t get_itemTypeStart() const;
    SCRIPT int32_t get_itemTypeEnd() const;
    SCRIPT Vector2 get_velocity() const;
    SCRIPT void set_velocity(Vector2 to);

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void OnPotentialDrag(engine::PointerEventRef event) override;
    void OnBeginDrag(engine::PointerEventRef event) override;
    void OnDrag(engine::PointerEventRef event) override;
    void OnEndDrag(engine::PointerEventRef event) override;
    void OnScroll(engine::PointerEventRef event) override;

protected:
    Hidden get_hidden() const override;
    void ScrollTo(const engine::Rectangle& element) override;

private:
    /// A stretch along the axis; it grows with the items' numbers.
    struct Span {
        float start, end;
    };

    const engine::Rectangle& View() const;
    engine::Rect BoxOf(const engine::Rectangle& element) const;
    Span Along(const engine::Rect& box) const;
    /// Moves the content towards items with higher numbers.
    Vector2 GetVector(float size) const;
    float GetSize(const SceneObject& cell) const;
    void ReadLayout();

    Ref<SceneObject> InstantiateNextItem(int32_t index);
    void ReturnObject(const Ref<SceneObject>& cell);
    float NewItemAtEnd();
    float NewItemAtStart();
    float DeleteItemAtEnd();
    float DeleteItemAtStart();
    void RowChanged(Vector2 correction);
    float AddRow(bool atEnd);
    float DeleteRow(bool atEnd);
    bool UpdateItems();
    bool UpdateSide(bool atEnd, float missing);
    float Fill(bool atEnd);

    void UpdateBounds(bool updateItems);
    void Shift(Vector2 way);
    void SetContentAnchoredPosition(Vector2 position);
    Vector2 CalculateOffset(Vector2 delta) const;
    float NormalizedPosition(int axis) const;
    void SetNormalizedPosition(float value, int axis);
    void UpdateScrollbars(Vector2 offset);
    void MakeRoomForScrollbars();
    Routine ScrollToCell(int32_t index, float speed);

    int32_t itemTypeStart = 0, itemTypeEnd = 0;  // the window of items that have cells
    float threshold = 0;                         // how far cells may reach out of the view
    float spacing = 0;
    int32_t perRow = 0;  // 0: the layout was not read yet
    Ref<engine::GridLayout> grid;
    engine::Rect contentBounds, viewBounds, lastContentBounds, lastViewBounds;  // from the view's pivot
    Vector2 velocity, lastPosition, dragStart, contentStart;
    bool isDragging = false;
};

}  // namespace brawl
