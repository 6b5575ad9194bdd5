#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/input/ActionSet.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

/// While it is enabled, keyboard and gamepads lead through the controls below its object, and nobody plays with them.
/// One that belongs to a single player takes only that player's devices.
/// Of several the one opened last has them. Controls below none are reached by pointers only.
class SCRIPT Menu : public Component {
public:
    Ref<Selectable> first;                    ///< where the selection begins; empty: at the uppermost control
    bool stickScrolls = true;                 ///< false where the right stick moves something else
    SCRIPT EventList onBack;                  ///< Escape, or the right face button
    SCRIPT std::shared_ptr<ActionSet> owner;  ///< whose devices lead through it; empty: everybody's

    /// The one that keyboard and gamepads lead through now.
    SCRIPT static Ref<Menu> get_current();
    bool Holds(const SceneObject& control) const;
    bool get_hearsKeys() const;
    bool Hears(const std::shared_ptr<Gamepad>& pad) const;
    /// Of the devices that it hears.
    Push Read(const Binding& binding) const;
    /// Where the selection was before another menu opened, or begins.
    Ref<SceneObject> FindStart() const;

    void Enabled() override;
    void Disabled() override;

private:
    friend class EventSystem;
    Ref<SceneObject> lastSelected;
};

}  // namespace brawl::engine
