#pragma once
#include "engine/canvas/ScrollView.h"

namespace brawl::engine {

/// Stores the names of the events that it receives. Passes each drag on to its list.
class ListItem : public Component, public PointerDrag {
public:
    Ref<ScrollView> list;
    std::string receivedEvents;

    void OnPotentialDrag(PointerEventRef) override { receivedEvents += "potential "; }
    void OnBeginDrag(PointerEventRef event) override {
        receivedEvents += "begin ";
        event->dragged = list->get_object();
        list->OnBeginDrag(event);
    }
    void OnDrag(PointerEventRef) override { receivedEvents += "drag "; }
    void OnEndDrag(PointerEventRef) override { receivedEvents += "end "; }
};

}  // namespace brawl::engine
