#pragma once
#include "engine/canvas/ScrollView.h"

namespace brawl::engine {

/// An item of a scrollable list. It stores the names of the events that it receives, and passes each drag on to the
/// list.
class ListItem : public Component, public PointerDrag {
public:
    Ref<ScrollView> list;
    std::string receivedEvents;

    void OnPressBeforeDrag(PointerEventRef) override { receivedEvents += "press "; }
    void OnBeginDrag(PointerEventRef event) override {
        receivedEvents += "begin ";
        event->dragged = list->get_object();
        list->OnBeginDrag(event);
    }
    void OnDrag(PointerEventRef) override { receivedEvents += "drag "; }
    void OnEndDrag(PointerEventRef) override { receivedEvents += "end "; }
};

}  // namespace brawl::engine
