#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/input/ActionSet.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

/// Lets the player navigate the controls below its object with the keyboard and gamepads. While the menu is enabled,
/// these devices don't control the game. If the menu has an owner, it uses only this player's devices. If several menus
/// are enabled, only the one that was opened last is active. Controls outside of any menu can only be used with a mouse
/// or finger.
class SCRIPT Menu : public Component {
public:
    Ref<Selectable> first;     ///< the control that is selected first; if empty, the topmost one
    bool stickScrolls = true;  ///< the right stick scrolls lists. False if the menu uses this stick for something else
    SCRIPT EventList onBack;   ///< called for Escape and the right face button of a gamepad
    SCRIPT std::shared_ptr<ActionSet> owner;  ///< the player whose devices can use the menu; if empty, all devices can

    /// Returns the menu that keyboard and gamepads currently control, or null.
    SCRIPT static Ref<Menu> get_current();
    bool Contains(const SceneObject& control) const;
    bool get_usesKeyboard() const;
    bool UsesGamepad(const std::shared_ptr<Gamepad>& pad) const;
    /// Returns the state of a key or button, considering only the devices that can use this menu.
    Push Read(const Binding& binding) const;
    /// Returns the control that was selected before another menu opened, or otherwise the first one.
    Ref<SceneObject> FindInitialSelection() const;

    void Enabled() override;
    void Disabled() override;

private:
    friend class EventSystem;
    Ref<SceneObject> lastSelected;
};

}  // namespace brawl::engine
