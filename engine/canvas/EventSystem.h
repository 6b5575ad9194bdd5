#pragma once
#include <vector>

#include "engine/canvas/PointerEvents.h"
#include "engine/input/Controls.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class Gamepad;
class Menu;
class Selectable;

/// Sends mouse, touch, keyboard and gamepad input to the elements of the user interface. If several event systems are
/// enabled, only the one that was enabled last is active. Without any, the interface receives no input.
class SCRIPT EventSystem : public Component {
public:
    // Runs early, because other components check what the interface has already used.
    static constexpr int Order = -10000;

    SCRIPT static Ref<EventSystem> get_current();

    SCRIPT Ref<SceneObject> get_selected() const { return selected; }
    /// Selects a control for keyboard and gamepad. While the player uses one of these, lists scroll to the selected
    /// control.
    SCRIPT void set_selected(Ref<SceneObject> to);
    /// Returns the selected control if the player can type text into it, otherwise null.
    Ref<Selectable> get_selectedTextField() const;
    SCRIPT bool sendsNavigation = true;  ///< move the selection with arrow keys and sticks, and send confirm and cancel
    /// How far the pointer may move during a click, in pixels of a screen that is 720 pixels high. Fingers need more,
    /// because they can't be held as still as a mouse.
    float dragThreshold = 8, fingerThreshold = 16;
    /// Called when keyboard or gamepad move the selection, when a control is pressed, and when the player leaves a
    /// menu. Used for the sounds of the interface.
    EventList onMove, onPress, onBack;

    /// Returns the element under the pointer and all objects above it in the tree.
    SCRIPT const std::vector<Ref<SceneObject>>& get_hovered() const { return hovered; }
    SCRIPT bool IsHovered(Ref<SceneObject> object) const;
    /// Returns whether the player last used the interface with a mouse or finger, and not with a keyboard or gamepad.
    SCRIPT static bool get_usesPointer();
    /// Returns whether a menu or text field has already handled Escape or the gamepad's right face button in this
    /// frame. Other code should then ignore it.
    SCRIPT bool get_hasHandledBack() const { return hasHandledBack; }
    /// Returns whether the pointer is over the interface. A click then doesn't belong to the scene.
    SCRIPT bool get_isPointerOverInterface() const { return !hovered.empty(); }
    SCRIPT std::shared_ptr<PointerEvent> get_pointer() const { return pointer; }
    /// Returns the pointer with this number, or an unused one if no such finger touches the screen.
    std::shared_ptr<PointerEvent> FindPointer(int pointerId) const;

    // --- Devices that the interface is currently using. The game must ignore their input.
    static bool get_usesKeyboard();
    static bool IsUsing(const std::shared_ptr<Gamepad>& pad);
    /// True from the moment when the button is pressed on an interface element until it is released anywhere.
    static bool IsUsing(MouseControl control);

    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void UpdateHover();
    void UpdateFingers();
    void Press(const PointerEventRef& event, int button);
    void Drag(const PointerEventRef& event);
    bool IsWithinClickRange(const PointerEvent& event) const;
    void Release(const PointerEventRef& event);
    void UpdateNavigation();
    void Navigate(Menu& menu);
    void ScrollWithStick(const Menu& menu);

    Ref<SceneObject> selected;
    std::vector<Ref<SceneObject>> hovered;
    std::shared_ptr<PointerEvent> pointer;
    std::vector<PointerEventRef> fingers;  // additional fingers; the first one is the pointer
    float repeatIn = 0;                    // seconds until a held direction moves the selection again
    Vector2 lastDirection;
    bool hasHandledBack = false;
};

}  // namespace brawl::engine
