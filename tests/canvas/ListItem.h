#pragma once
#include "engine/canvas/ScrollView.h"

namespace brawl::engine {

/// Notes what it hears, and hands drags over to its list.
class ListItem : public Component, public PointerDrag {
public:
    Ref<ScrollView> list;
    std::string heard;

    void OnPotentialDrag(PointerEventRef) override { heard += "potential "; }
    void OnBeginDrag(PointerEventRef event) override {
        heard += "begin ";
        event->dragged = list->get_object();
        list->OnBeginDrag(event);
    }
    void OnDrag(PointerEventRef) override { heard += "drag "; }
    void OnEndDrag(PointerEventRef) override { heard += "end "; }
};

}  // namespace brawl::engine
