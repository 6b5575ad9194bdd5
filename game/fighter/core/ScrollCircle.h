#pragma once
#include "engine/canvas/ScrollView.h"

namespace brawl {

/// A round joystick on the screen: its knob, the child "touch", can be dragged within the ring.
class SCRIPT ScrollCircle : public engine::ScrollView {
public:
    SCRIPT float m_radius = 0;

    void Start() override;
    void OnDrag(engine::PointerEventRef event) override;
};

}  // namespace brawl
