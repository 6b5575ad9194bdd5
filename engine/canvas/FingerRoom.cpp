#include "engine/canvas/FingerRoom.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Rectangle.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

constexpr float kMostGrowth = 1.8f;  // lets a button be 9 mm high on a phone, and no more than a thumb on a tablet
constexpr float kMargin = 12;

/// It stays as it is while somebody else presses a button.
void FingerRoom::Enabled() { isForFingers = Input::get_usesFingers(); }

void FingerRoom::Update() {
    Ref<Rectangle> own = GetComponent<Rectangle>(), panel = own->get_parentRectangle();
    Ref<Canvas> canvas = GetComponentInParent<Canvas>();
    Vector2 room = canvas->GetComponent<Rectangle>()->get_size() - Vector2(2 * kMargin, 2 * kMargin);
    Vector2 size = panel->get_size();
    float height = leastHeight > 0 ? leastHeight : size.y;
    float growth = std::clamp(std::min(room.x * share / size.x, room.y / height), 1.0f, kMostGrowth);
    if (!isForFingers) growth = 1;
    get_object()->set_localScale({growth, growth, 1});
    own->sizeDelta.y = isForFingers && leastHeight > 0 ? room.y / growth - size.y : 0;

    float aside = panel->get_object()->get_localPosition().x;  // what stands near an edge grows away from it
    float beyond = std::max(std::abs(aside) + (growth * size.x - room.x) / 2, 0.0f);
    own->anchoredPosition.x = growth > 1 ? -std::copysign(beyond, aside) : 0;
}

}  // namespace brawl::engine
