#pragma once
#include <vector>

#include "engine/canvas/PointerEvents.h"
#include "engine/input/Controls.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class Gamepad;
class Menu;
class Selectable;

/// Brings pointer, fingers, keyboard and gamepad to the interface's elements. Only the one enabled last does so;
/// without one, no element hears anything.
class SCRIPT EventSystem : public Component {
public:
    static constexpr int Order = -10000;  // before the components that look at what was pressed

    SCRIPT static Ref<EventSystem> get_current();

    SCRIPT Ref<SceneObject> get_selected() const { return selected; }
    /// What isn't under a pointer comes into sight.
    SCRIPT void set_selected(Ref<SceneObject> to);
    /// The selected control, when it takes text.
    Ref<Selectable> get_typesInto() const;
    SCRIPT bool sendsNavigation = true;  ///< arrows, sticks, confirm and cancel
    /// How far a press may move and still click, on a screen that is 720 pixels high. A fingertip wavers.
    float dragThreshold = 8, fingerThreshold = 16;
    EventList onMove, onPress, onBack;  ///< for the interface's sounds: by keys or gamepad, by anything, out of a menu

    /// The element under the pointer and all above it in the tree.
    SCRIPT const std::vector<Ref<SceneObject>>& get_hovered() const { return hovered; }
    SCRIPT bool IsHovered(Ref<SceneObject> object) const;
    /// What the player does on the interface was last done by mouse or finger.
    SCRIPT static bool get_usesPointer();
    /// In this frame Escape or the right face button led out of something, and means nothing else.
    SCRIPT bool get_hasGoneBack() const { return hasGoneBack; }
    /// The pointer is over the interface, so that a press doesn't mean the scene.
    SCRIPT bool get_isPointerOverInterface() const { return !hovered.empty(); }
    SCRIPT std::shared_ptr<PointerEvent> get_pointer() const { return pointer; }
    /// By its number; an idle one when no such finger is on the screen.
    std::shared_ptr<PointerEvent> FindPointer(int pointerId) const;

    // --- What the interface hears itself isn't meant for those who play
    static bool get_takesKeys();
    static bool Takes(const std::shared_ptr<Gamepad>& pad);
    /// From the press on an element until the button is let go, wherever that is.
    static bool Takes(MouseControl control);

    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void UpdateHover();
    void UpdateFingers();
    void Press(const PointerEventRef& event, int button);
    void Drag(const PointerEventRef& event);
    bool IsStillClick(const PointerEvent& event) const;
    void Release(const PointerEventRef& event);
    void UpdateNavigation();
    void Navigate(Menu& menu);
    void ScrollByStick(const Menu& menu);

    Ref<SceneObject> selected;
    std::vector<Ref<SceneObject>> hovered;
    std::shared_ptr<PointerEvent> pointer;
    std::vector<PointerEventRef> fingers;  // beside the first, which is the pointer
    float repeatIn = 0;                    // until a held direction moves the selection again
    Vector2 lastPush;
    bool hasGoneBack = false;
};

}  // namespace brawl::engine
