#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class ToggleGroup;

/// A control that is on or off.
class SCRIPT Toggle : public Selectable, public PointerClick {
public:
    bool startsOn = false;
    /// Visible while the toggle is on. The graphic needs its own scene object, which is activated and deactivated.
    Ref<Graphic> mark;
    SCRIPT Ref<ToggleGroup> group;
    SCRIPT EventList onChanged;  ///< called for every change, without the new value
    SCRIPT CallbackList<bool> onValueChanged;

    SCRIPT bool get_isOn() const { return isOn; }
    SCRIPT void set_isOn(bool to);
    /// Changes the value without calling `onChanged` and `onValueChanged`.
    SCRIPT void SetIsOnWithoutNotify(bool newValue);
    SCRIPT void AddListener(Callback<bool> listener) { onValueChanged.Add(std::move(listener)); }
    SCRIPT void RemoveListener(const Callback<bool>& listener) { onValueChanged.Remove(listener); }

    void Created() override;
    void Enabled() override;
    void OnPointerClick(PointerEventRef event) override;
    void OnSubmit() override;

private:
    void ToggleState();

    bool isOn = false;
};

/// A group of toggles of which only one can be on. If the player switches on a toggle, the group switches off the
/// others.
class SCRIPT ToggleGroup : public Component {
public:
    SCRIPT bool allowsNone = false;  ///< the player can also switch off the only toggle that is on

    SCRIPT void SetAllOff();
    /// Returns the toggle that is on, or null.
    SCRIPT Ref<Toggle> get_active() const;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> toggles;  // all toggles that have been enabled at least once
};

}  // namespace brawl::engine
