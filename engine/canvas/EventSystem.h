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
/// enabled, only the one that was enabled last is active. If none is enabled, the interface receives no input.
class SCRIPT EventSystem : public Component {
public:
    // Runs before other components, so that they can check which input the interface has already used.
    static constexpr int kOrder = -10000;

    SCRIPT static Ref<EventSystem> get_current();
    /// Returns whether the debugger receives the input. There is no current event system then, and the game must ignore
    /// all keys and clicks.
    SCRIPT static bool get_isDebuggerOpen();

    SCRIPT Ref<SceneObject> get_selected() const { return selected; }
    /// Selects the control that receives keyboard and gamepad input. Lists scroll to this control, unless the player
    /// uses a mouse or finger.
    SCRIPT void set_selected(Ref<SceneObject> to);
    /// Returns the selected control if it is a text field, otherwise null.
    Ref<Selectable> get_selectedTextField() const;
    SCRIPT bool sendsNavigation = true;  ///< the keyboard and gamepads can select and press controls
    /// How far a mouse or finger can move during a click before a drag begins. The unit is a pixel on a screen that is
    /// 720 pixels high. Fingers have a higher threshold, because they are less precise.
    float dragThreshold = 8, fingerThreshold = 16;
    /// Called when keyboard or gamepad move the selection or change the value of a button, when the player presses a
    /// control, and when the player presses "back" in a menu. Used for the sounds of the interface.
    EventList onMove, onPress, onBack;

    /// Returns the element under the pointer, followed by all its parents.
    SCRIPT const std::vector<Ref<SceneObject>>& get_hovered() const { return hovered; }
    SCRIPT bool IsHovered(Ref<SceneObject> object) const;
    /// Returns whether the player who can use the open menu last used a mouse or finger, and not the arrow keys or a
    /// gamepad.
    SCRIPT static bool get_usesPointer();
    /// Returns whether a menu or text field has already used Escape or the gamepad's right face button in this frame.
    /// Other code should then ignore this key or button.
    SCRIPT bool get_hasHandledBack() const { return hasHandledBack; }
    /// Returns whether the pointer is over an interface element. If it is, the game should ignore clicks.
    SCRIPT bool get_isPointerOverInterface() const { return !hovered.empty(); }
    SCRIPT std::shared_ptr<PointerEvent> get_pointer() const { return pointer; }
    /// Returns the state of the mouse or finger with this id. If no such finger touches the screen, returns an empty
    /// state.
    std::shared_ptr<PointerEvent> GetPointerState(int pointerId) const;

    // --- Input devices that the interface currently uses. The game must ignore their input.
    static bool get_usesKeyboard();
    static bool IsUsing(const std::shared_ptr<Gamepad>& pad);
    /// Returns whether the last press of this mouse button was on an interface element.
    static bool IsUsing(MouseControl control);

    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void UpdateHoveredElements();
    void SendFingerEventsToInterface();
    void Press(const PointerEventRef& event, int button);
    void Drag(const PointerEventRef& event);
    bool IsBelowDragThreshold(const PointerEvent& event) const;
    void Release(const PointerEventRef& event);
    void SendKeysAndButtonsToInterface();
    void ApplyInputToMenu(Menu& menu);
    void ScrollMenuListWithStick(const Menu& menu);

    Ref<SceneObject> selected;
    std::vector<Ref<SceneObject>> hovered;
    std::shared_ptr<PointerEvent> pointer;
    std::vector<PointerEventRef> fingers;  // all fingers except the first one, which moves `pointer`
    float repeatIn = 0;                    // seconds until a held direction moves the selection again
    Vector2 lastDirection;
    bool hasHandledBack = false;
};

}  // namespace brawl::engine
