#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl {

/// Tells a short press from a long one.
class SCRIPT UIEvent : public Component, public engine::PointerPress, public engine::PointerClick {
public:
    static float PressDelayTime;  ///< real seconds from which on a press is long
    SCRIPT engine::EventList onClick, onDown, onUp, onPressStart, onPressEnd;
    SCRIPT engine::EventList onLongPress;  ///< in every frame of it

    void Update() override;
    void OnPointerDown(engine::PointerEventRef event) override;
    void OnPointerUp(engine::PointerEventRef event) override;
    void OnPointerClick(engine::PointerEventRef event) override;

private:
    bool m_isDown = false, m_isLongPress = false;
    float m_lastPointerDownTime = 0;
};

/// Stands on some templates, and does nothing.
class AnyInputEvent : public Component {
public:
    engine::EventList anyInputEvent;
};

}  // namespace brawl
