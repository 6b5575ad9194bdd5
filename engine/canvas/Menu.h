#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/input/ActionSet.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

/// Lets the player use the controls below its object with the keyboard and gamepads:
/// - While the menu is enabled, these devices don't control the game.
/// - If the menu has an owner, only this player's devices can use it.
/// - If several menus are enabled, only the one that was opened last is active.
/// - Controls that don't belong to a menu can only be used with a mouse or finger. A selected text field also receives
///   keys.
class SCRIPT Menu : public Component {
public:
    Ref<Selectable> first;     ///< the control that is selected first; if empty, the topmost one
    bool stickScrolls = true;  ///< the right stick scrolls lists; false if the menu uses this stick for something else
    bool spacePresses = true;  ///< Space presses the selected control; false if the menu uses it for something else
    SCRIPT EventList onBack;   ///< called for Escape and the right face button of a gamepad
    SCRIPT std::shared_ptr<ActionSet> owner;  ///< the player whose devices can use the menu; if empty, all devices can

    /// Returns the menu that keyboard and gamepads currently control, or null.
    SCRIPT static Ref<Menu> get_current();
    /// Lets only this player use menus for one second. The other players may still be fighting, and would press buttons
    /// of the menu by accident. If `player` is empty, all players can use menus.
    static void ReserveFor(const std::shared_ptr<ActionSet>& player);
    /// Returns whether a menu is open that still ignores this gamepad, or keyboard, mouse and touchscreen if `pad` is
    /// empty.
    SCRIPT static bool IsIgnoring(const std::shared_ptr<Gamepad>& pad);
    bool Contains(const SceneObject& control) const;
    /// Returns whether keyboard, mouse and touchscreen can use this menu. Otherwise, only a player with a gamepad can
    /// use it.
    SCRIPT bool get_usesKeyboard() const;
    bool UsesGamepad(const std::shared_ptr<Gamepad>& pad) const;
    /// Returns the state of a key or gamepad button. Ignores devices that can't use this menu. Buttons that were
    /// already held when the menu opened count as released until the player presses them again.
    ControlState ReadInput(const Binding& binding) const;
    /// Returns the control to select when the menu becomes active: the one that was selected last, or otherwise the
    /// first one.
    Ref<SceneObject> FindInitialSelection() const;

    void Enabled() override;
    void Disabled() override;

private:
    friend class EventSystem;
    /// Returns the direction that the player presses (left, right, up or down) as a vector of length 1, or zero.
    Vector2 ReadDirection() const;

    Ref<SceneObject> lastSelected;
    double openedAt = 0;  // unscaled time
};

}  // namespace brawl::engine
