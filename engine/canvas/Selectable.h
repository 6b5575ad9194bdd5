#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/canvas/PointerEvents.h"

namespace brawl::engine {

class Menu;

/// The base class of all controls. A control changes its color and size when the player points at it, presses it or
/// selects it. Controls can be selected with keyboard and gamepad.
class SCRIPT Selectable : public Component, public PointerHover, public PointerPress, public Selection {
public:
    SCRIPT bool interactable = true;
    SCRIPT bool pointersOnly = false;  ///< can't be selected with keyboard or gamepad
    /// If false, a quick second click can press the control that appears at the same place. For example, a double-click
    /// beside two panels closes both.
    bool startsDoubleClick = true;
    Ref<Graphic> target;  ///< the graphic that changes its color; if empty, the one on the same object
    Ref<Graphic> marker;  ///< visible while the control is selected with keyboard or gamepad
    Color normalTint;
    Color highlightedTint{1.12f, 1.12f, 1.12f};
    Color pressedTint{0.82f, 0.82f, 0.82f};
    Color disabledTint{0.6f, 0.6f, 0.6f, 0.6f};
    float fadeTime = 0.08f;          ///< seconds until a change of color and size is about two thirds complete
    float highlightedScale = 1.04f;  ///< the size of the drawn element, compared to its normal size
    float pressedScale = 0.95f;

    /// The controls that are selected next in each direction. If a control isn't set, the nearest one in this direction
    /// is selected.
    Ref<Selectable> up, down, left, right;

    /// Returns whether the player can use the control. A `CanvasGroup` can disable all controls below it.
    SCRIPT bool get_isInteractable() const;
    /// Selects the control and scrolls to it.
    SCRIPT void Select();
    float get_drawnScale() const { return drawnScale; }

    /// Returns the next control in a direction, or null. Only considers visible controls, and controls in the same
    /// scroll list.
    Ref<Selectable> FindNextControl(Vector2 direction, const Menu& menu) const;
    /// Returns the topmost visible control of the menu.
    static Ref<SceneObject> FindControlNearestToTop(const Menu& menu);

    /// Called when the player confirms the control with keyboard or gamepad.
    virtual void OnSubmit() {}
    /// Called when the player presses a direction on the keyboard or gamepad. Returns true if the control itself uses
    /// the direction, like a scroll bar. Otherwise the next control is selected.
    virtual bool TryUseDirection(Vector2 direction) { return false; }
    /// Returns whether the player can type text into the control.
    virtual bool get_takesText() const { return false; }

    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;
    void OnPointerEnter(PointerEventRef event) override;
    void OnPointerExit(PointerEventRef event) override;
    void OnPointerDown(PointerEventRef event) override;
    void OnPointerUp(PointerEventRef event) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    bool isHovered = false, isPressed = false, isSelected = false;

private:
    float drawnScale = 1;
    bool wasInteractable = true;
    int idleFrames = 0;  // the number of frames in which the control wasn't used
};

}  // namespace brawl::engine
