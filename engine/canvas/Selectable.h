#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/canvas/PointerEvents.h"

namespace brawl::engine {

class Menu;

/// A control: it answers the pointer with its looks, and keyboard and gamepad can reach it.
class SCRIPT Selectable : public Component, public PointerHover, public PointerPress, public Selection {
public:
    SCRIPT bool interactable = true;
    SCRIPT bool pointersOnly = false;  ///< keyboard and gamepads pass it by
    Ref<Graphic> target;               ///< takes the tints; empty: the own one
    Ref<Graphic> marker;               ///< seen while keyboard or gamepad have it selected
    Color normalTint;
    Color highlightedTint{1.12f, 1.12f, 1.12f};
    Color pressedTint{0.82f, 0.82f, 0.82f};
    Color disabledTint{0.6f, 0.6f, 0.6f, 0.6f};
    float fadeTime = 0.08f;          ///< seconds
    float highlightedScale = 1.04f;  ///< of the whole element, as it is drawn
    float pressedScale = 0.95f;

    /// Where the selection goes from here; empty: to the nearest control on that side.
    Ref<Selectable> up, down, left, right;

    /// Also off while a group above it is.
    SCRIPT bool get_isInteractable() const;
    /// And scrolls to it.
    SCRIPT void Select();
    float get_drawnScale() const { return drawnScale; }

    /// Only what the player sees, or what a list that both stand in can scroll to.
    Ref<Selectable> FindNext(Vector2 direction, const Menu& menu) const;
    /// The uppermost control that the player sees.
    static Ref<SceneObject> FindStart(const Menu& menu);

    /// Confirmed by keyboard or gamepad.
    virtual void OnSubmit() {}
    /// True when the control itself uses the direction.
    virtual bool OnMove(Vector2 direction) { return false; }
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
    bool wasOn = true;
    int restingFor = 0;  // frames in which nothing happened to it
};

}  // namespace brawl::engine
