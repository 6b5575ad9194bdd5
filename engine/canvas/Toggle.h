#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class ToggleGroup;

/// A control that is on or off.
class SCRIPT Toggle : public Selectable, public PointerClick {
public:
    bool startsOn = false;
    Ref<Graphic> mark;  ///< an element of its own, seen while it is on with all below it
    SCRIPT Ref<ToggleGroup> group;
    SCRIPT EventList onChanged;  ///< whatever the new state is
    SCRIPT CallbackList<bool> onValueChanged;

    SCRIPT bool get_isOn() const { return isOn; }
    SCRIPT void set_isOn(bool to);
    /// Tells nobody.
    SCRIPT void SetIsOnWithoutNotify(bool to);
    SCRIPT void AddListener(Callback<bool> listener) { onValueChanged.Add(std::move(listener)); }
    SCRIPT void RemoveListener(const Callback<bool>& listener) { onValueChanged.Remove(listener); }

    void Created() override;
    void Enabled() override;
    void OnPointerClick(PointerEventRef event) override;
    void OnSubmit() override;

private:
    void Flip();

    bool isOn = false;
};

/// Of its toggles, one is on.
class SCRIPT ToggleGroup : public Component {
public:
    SCRIPT bool allowsNone = false;

    SCRIPT void SetAllOff();
    SCRIPT Ref<Toggle> get_active() const;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> toggles;  // those that were enabled once
};

}  // namespace brawl::engine
