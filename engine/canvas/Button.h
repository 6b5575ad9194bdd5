#pragma once
#include "engine/canvas/Selectable.h"
#include "engine/types/EventList.h"

namespace brawl::engine {

class SCRIPT Button : public Selectable, public PointerClick {
public:
    SCRIPT EventList onClick;

    /// Triggers `onClick` if the button is interactable.
    SCRIPT void Click();
    void OnPointerClick(PointerEventRef event) override;
    void OnSubmit() override { Click(); }
};

}  // namespace brawl::engine
