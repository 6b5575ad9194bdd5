#include "engine/canvas/FingerRoom.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Rectangle.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"

namespace brawl::engine {

namespace {

constexpr float kMostGrowth = 1.8f;  // lets a button be 9 mm high on a phone, and no more than a thumb on a tablet
constexpr float kMargin = 12;
constexpr float kFlattest = 465;  // with a list: two rows of pictures are in sight, and some of the third

// Of all panels: a larger one would look out behind the one that lies over it.
bool areForFingers = false;

}  // namespace

void FingerRoom::Created() {
    own = GetComponent<Rectangle>();
    place = own->anchoredPosition;
    delta = own->sizeDelta;
}

void FingerRoom::Start() { hasList = bool(GetComponentInChildren<ScrollArea>(true)); }

/// It stays so while somebody else presses a button.
void FingerRoom::Enabled() { areForFingers = Input::get_usesFingers(); }

void FingerRoom::Update() {
    if (!areForFingers) {
        if (get_object()->get_localScale().y == 1) return;
        get_object()->set_localScale({1, 1, 1});
        own->anchoredPosition = place;
        own->sizeDelta = delta;
        return;
    }
    Ref<Canvas> canvas = GetComponentInParent<Canvas>();
    Vector2 room = canvas->GetComponent<Rectangle>()->get_size() - Vector2(2 * kMargin, 2 * kMargin);
    room.y -= 2 * std::abs(place.y);
    Vector2 size = own->get_size() - own->sizeDelta + delta;
    float height = hasList ? kFlattest : size.y;
    float growth = std::clamp(std::min(room.x * share / size.x, room.y / height), 1.0f, kMostGrowth);
    get_object()->set_localScale({growth, growth, 1});
    own->sizeDelta.y = delta.y + (hasList ? room.y / growth - size.y : 0);

    // What stands near an edge grows away from it.
    float middle = canvas->get_object()->InverseTransformPoint(get_object()->get_position()).x;
    float aside = middle - (own->anchoredPosition.x - place.x);
    float beyond = std::max(std::abs(aside) + (growth * size.x - room.x) / 2, 0.0f);
    own->anchoredPosition.x = place.x - std::copysign(beyond, aside);
}

}  // namespace brawl::engine
