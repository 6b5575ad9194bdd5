/*
 * Measures how long the pointer is held, in real time, and sorts the press into short or long once
 * PressDelayTime is reached.
 */
#include "game/match/menus/UIEvent.h"

namespace brawl {

using engine::PointerEventRef;

float UIEvent::PressDelayTime = 0.2f;

void UIEvent::OnPointerDown(PointerEventRef) {
    m_isDown = true;
    m_isLongPress = false;
    m_lastPointerDownTime = 0;
    onDown.Invoke();
}

void UIEvent::Update() {
    if (!m_isDown) return;
    if (m_isLongPress) return onLongPress.Invoke();
    m_lastPointerDownTime += Time::get_unscaledDeltaTime();
    if (m_lastPointerDownTime < PressDelayTime) return;
    m_isLongPress = true;
    onPressStart.Invoke();
}

void UIEvent::OnPointerUp(PointerEventRef) {
    m_isDown = false;
    if (std::exchange(m_isLongPress, false)) onPressEnd.Invoke();
    onUp.Invoke();
}

void UIEvent::OnPointerClick(PointerEventRef) {
    // OnPointerUp leaves the measured time unchanged, so this test works whether the click arrives
    // before or after it.
    if (m_lastPointerDownTime < PressDelayTime) onClick.Invoke();
}

}  // namespace brawl
