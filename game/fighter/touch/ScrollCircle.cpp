/*
 * Lets the base class scroll the knob first, then pulls it back to the edge if it has left the
 * circle.
 */
#include "game/fighter/touch/ScrollCircle.h"

#include "game/Engine.h"

namespace brawl {

void ScrollCircle::Start() {
    m_radius = GetComponent<engine::Rectangle>()->get_width() / 2;
    content = get_object()->Find("touch")->GetComponent<engine::Rectangle>();
}

void ScrollCircle::OnDrag(engine::PointerEventRef event) {
    ScrollView::OnDrag(event);
    Vector2 position = content->anchoredPosition;
    // With a radius of 50, (60, 80) becomes (30, 40).
    if (position.get_magnitude() > m_radius) content->anchoredPosition = position.get_normalized() * m_radius;
}

}  // namespace brawl
