#include "engine/render/TrailRenderer.h"

#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

constexpr float kStep = 0.01f;  // minimum distance between two points of the trail

std::vector<Painter::RibbonPoint> band;  // static, so that drawing doesn't allocate memory

}  // namespace

void TrailRenderer::StoreStateForInterpolation() {
    Vector3 place = get_object()->get_position();
    // If the object is moved while the game is paused, clear the trail, because it would never fade.
    float longest = Time::get_deltaTime() > 0 ? kMaxInterpolatedDistance : kStep;
    if (get_skipsInterpolation() || (!knots.empty() && Distance(knots.back().place, place) > longest)) knots.clear();
    for (Knot& knot : knots) knot.age += Time::get_deltaTime();
    std::erase_if(knots, [this](const Knot& knot) { return knot.age >= time; });
    if (emitting && (knots.empty() || Distance(knots.back().place, place) > kStep)) knots.push_back({place, 0});
    Visual::StoreStateForInterpolation();
}

void TrailRenderer::Paint(Painter& painter, const View& view) const {
    if (knots.size() < 2 || time <= 0) return;
    ShapeStyle look = CreateStyle({});
    Color tint = look.color;
    band.clear();
    auto add = [&](Vector3 place, float age) {
        float share = Clamp01(age / time);
        band.push_back(
            {view.WorldToPixel(place), width / 2 * view.scale * (1 - share), Lerp(startColor, endColor, share) * tint});
    };
    for (size_t i = 0; i + 1 < knots.size(); ++i) add(knots[i].place, knots[i].age);
    if (emitting)
        add(GetInterpolatedPlacement(view).position, 0);
    else
        add(knots.back().place, knots.back().age);
    painter.DrawRibbon(band, look);
}

}  // namespace brawl::engine
