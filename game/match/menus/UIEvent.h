#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl {

/// Distinguishes short and long presses of a button, and calls an event for each.
class SCRIPT UIEvent : public Component, public engine::PointerPress, public engine::PointerClick {
public:
    static float PressDelayTime;  ///< real seconds after which a press counts as long
    /// "onClick" is called after a short press, "onPressStart" and "onPressEnd" at the beginning and end of a long one.
    SCRIPT engine::EventList onClick, onDown, onUp, onPressStart, onPressEnd;
    SCRIPT engine::EventList onLongPress;  ///< called in every frame of a long press

    void Update() override;
    void OnPointerDown(engine::PointerEventRef event) override;
    void OnPointerUp(engine::PointerEventRef event) override;
    void OnPointerClick(engine::PointerEventRef event) override;

private:
    bool m_isDown = false, m_isLongPress = false;
    float m_lastPointerDownTime = 0;  // duration of the press in real seconds
};

/// This component has no effect. It exists because some templates contain it.
class AnyInputEvent : public Component {
public:
    engine::EventList anyInputEvent;
};

}  // namespace brawl
