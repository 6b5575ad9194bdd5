#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/Callback.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class SCRIPT Button : public Selectable, public PointerClick {
public:
    SCRIPT EventList onClick;
    /// Called with -1 or 1 when the player presses left or right, for buttons that show a value. Without listeners,
    /// left and right select another control.
    SCRIPT CallbackList<int> onValueStep;

    /// Triggers `onClick` if the button is interactable.
    SCRIPT void Click();
    void OnPointerClick(PointerEventRef event) override;
    void OnSubmit() override { Click(); }
    bool TryUseDirection(Vector2 direction) override;
};

}  // namespace brawl::engine
