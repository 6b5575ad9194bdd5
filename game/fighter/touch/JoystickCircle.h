#pragma once
#include "engine/canvas/PointerEvents.h"
#include "game/Engine.h"

namespace brawl {

namespace engine {
class Rectangle;
}

class Controller;

/// A joystick on the touch screen. Its value is the position of the knob relative to the center.
class SCRIPT JoystickCircle : public Component, public engine::PointerPress, public engine::PointerDrag {
public:
    SCRIPT Ref<engine::Rectangle> content;  ///< the knob
    SCRIPT float smoothTime = 0.1f;         ///< seconds in which the knob follows the finger
    /// True: the knob moves by the same distance as the finger. False: the knob jumps to the finger.
    SCRIPT bool offsetMove = false;
    SCRIPT Ref<engine::Image> indicate;          ///< an arrow at the edge that shows the direction
    SCRIPT Vector2 indicateAlphaRange{0.2f, 1};  ///< minimum and maximum opacity of the arrow

    void Start() override;
    void LateUpdate() override;
    void Disabled() override;
    SCRIPT void OnPointerDown(engine::PointerEventRef event) override;
    SCRIPT void OnPointerUp(engine::PointerEventRef event) override;
    SCRIPT void OnBeginDrag(engine::PointerEventRef event) override;
    SCRIPT void OnDrag(engine::PointerEventRef event) override;
    SCRIPT void OnEndDrag(engine::PointerEventRef event) override;

private:
    Vector2 GetLocalPosition(const engine::PointerEventRef& event);
    /// Sets the position to which the knob moves. The knob can't leave the circle.
    void FixTargetPosition(Vector2 wantedPosition);
    void RefreshIndicate();

    float m_radius = 0;
    Vector2 m_targetPosition, m_velocity, m_contentStartPosition, m_offsetStartPosition;
};

/// Highlights a quarter of the ring around a joystick, in the direction in which the player pushes the stick.
class SCRIPT operation_direction : public Component {
public:
    Ref<engine::Image> ring;         ///< an image with the fill mode "Around" that shows a quarter of the ring
    SCRIPT Ref<Controller> fighter;  ///< the player's fighter; if empty, the fighter that was created last

    void Update() override;
};

}  // namespace brawl
