#pragma once
#include "engine/canvas/ScrollView.h"

namespace brawl {

/// A joystick on the touch screen. Players can drag its knob, the child object "touch", within a circle.
class SCRIPT ScrollCircle : public engine::ScrollView {
public:
    SCRIPT float m_radius = 0;

    void Start() override;
    void OnDrag(engine::PointerEventRef event) override;
};

}  // namespace brawl
