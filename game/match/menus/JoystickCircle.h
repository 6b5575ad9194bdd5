#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Rectangle;
}

class Controller;

/// A stick on the screen. How far its knob stands from the middle is its value.
class SCRIPT JoystickCircle : public Component, public engine::PointerPress, public engine::PointerDrag {
public:
    SCRIPT Ref<engine::Rectangle> content;  ///< the knob
    SCRIPT float smoothTime = 0.1f;         ///< seconds in which it follows the finger
    SCRIPT bool offsetMove = false;         ///< the knob moves as far as the finger, instead of to it
    SCRIPT Ref<engine::Image> indicate;     ///< an arrow on the rim
    SCRIPT Vector2 indicateAlphaRange{0.2f, 1};

    void Start() override;
    void LateUpdate() override;
    void Disabled() override;
    SCRIPT void OnPointerDown(engine::PointerEventRef event) override;
    SCRIPT void OnPointerUp(engine::PointerEventRef event) override;
    SCRIPT void OnBeginDrag(engine::PointerEventRef event) override;
    SCRIPT void OnDrag(engine::PointerEventRef event) override;
    SCRIPT void OnEndDrag(engine::PointerEventRef event) override;

private:
    Vector2 LocalOf(const engine::PointerEventRef& event);
    void FixTargetPosition(Vector2 wanted);
    void RefreshIndicate();

    float m_radius = 0;
    Vector2 m_targetPosition, m_velocity, m_contentStartPosition, m_offsetStartPosition;
};

/// Lights the quarter of a stick's ring towards which the player steers.
class SCRIPT operation_direction : public Component {
public:
    Ref<engine::Image> ring;         ///< filled "Around" by a quarter
    SCRIPT Ref<Controller> fighter;  ///< the player's; empty: the one made last

    void Update() override;
};

}  // namespace brawl
