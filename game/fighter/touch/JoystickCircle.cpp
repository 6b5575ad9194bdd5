/*
 * Turns touches into a target position, toward which LateUpdate moves the knob smoothly in each
 * frame. Start must run first, because it measures the radius that limits the target. The arrow
 * follows the actual position of the knob, not the finger, so it is refreshed after the knob has
 * moved. The ring highlight doesn't use the joystick directly but reads the movement values of a
 * Controller.
 */
#include "game/fighter/touch/JoystickCircle.h"

#include <cmath>

#include "engine/canvas/Image.h"
#include "engine/types/Smoothing.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

using engine::PointerEventRef;

// --- JoystickCircle

void JoystickCircle::Start() {
    m_radius = GetComponent<engine::Rectangle>()->get_width() / 2;
    if (content) m_targetPosition = content->anchoredPosition;
    if (indicate) indicate->get_object()->SetActive(false);
}

Vector2 JoystickCircle::GetLocalPosition(const PointerEventRef& event) {
    if (!event) engine::NullReference::Throw(typeid(engine::PointerEvent));
    return GetComponent<engine::Rectangle>()->ScreenToLocal(event->position);
}

void JoystickCircle::FixTargetPosition(Vector2 wantedPosition) {
    float length = wantedPosition.get_magnitude();
    // With a radius of 100, (300, 400) has the length 500 and is scaled by 0.2 to (60, 80).
    m_targetPosition = length > m_radius ? wantedPosition * (m_radius / length) : wantedPosition;
}

void JoystickCircle::OnPointerDown(PointerEventRef event) {
    if (!offsetMove) FixTargetPosition(GetLocalPosition(event));
}

void JoystickCircle::OnBeginDrag(PointerEventRef event) {
    m_offsetStartPosition = GetLocalPosition(event);
    m_contentStartPosition = content ? content->anchoredPosition : Vector2();
    // With offsetMove, the target starts at the knob's current position, so that grabbing the knob
    // doesn't make it jump.
    FixTargetPosition(offsetMove ? m_contentStartPosition : m_offsetStartPosition);
}

void JoystickCircle::OnDrag(PointerEventRef event) {
    Vector2 finger = GetLocalPosition(event);
    FixTargetPosition(offsetMove ? m_contentStartPosition + finger - m_offsetStartPosition : finger);
}

void JoystickCircle::OnPointerUp(PointerEventRef) { m_targetPosition = {}; }
void JoystickCircle::OnEndDrag(PointerEventRef) { m_targetPosition = {}; }

void JoystickCircle::Disabled() {
    // The velocity must be cleared too, or SmoothDamp would continue the old movement later.
    m_targetPosition = m_velocity = {};
    if (content) content->anchoredPosition = {};
}

void JoystickCircle::LateUpdate() {
    if (!content) return;
    content->anchoredPosition =
        engine::SmoothDamp(content->anchoredPosition, m_targetPosition, m_velocity, smoothTime, Time::get_deltaTime());
    RefreshIndicate();
}

void JoystickCircle::RefreshIndicate() {
    if (!indicate) return;
    Vector2 push = content->anchoredPosition;
    float length = push.get_magnitude();
    SceneObject& arrow = *indicate->get_object();
    // The arrow is hidden up to a length of 0.1, which also keeps the division by length below
    // away from zero.
    arrow.SetActive(length * length > 0.01f);
    if (!arrow.get_activeSelf()) return;
    indicate->get_rectangle()->anchoredPosition = push * (m_radius / length);
    // atan2(x, y) measures clockwise from up: a push to the right gives 90, so the arrow turns by
    // -90 degrees.
    arrow.set_localEulerAngles({0, 0, -std::atan2(push.x, push.y) * engine::kDegrees});
    indicate->color.a = Clamp(length / m_radius, indicateAlphaRange.x, indicateAlphaRange.y);
}

// --- operation_direction

void operation_direction::Update() {
    Ref<Controller> player = fighter ? fighter : Controller::instance;
    if (!ring || !player) return;
    float x = player->GetPlayerActionsMovementX(), y = player->GetPlayerActionsMovementY();
    bool isActive = std::abs(x) >= 0.05f || std::abs(y) >= 0.05f;
    ring->set_enabled(isActive);
    // The image shows a quarter of the ring, clockwise from its start. Rotate the image so that the middle of this
    // quarter points in the direction of the stick.
    if (isActive) ring->get_object()->set_localEulerAngles({0, 0, 45 - std::atan2(x, y) * engine::kDegrees});
}

}  // namespace brawl
