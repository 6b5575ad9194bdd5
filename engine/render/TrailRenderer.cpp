#include "engine/render/TrailRenderer.h"

#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

constexpr float kMinPointDistance = 0.01f;  // minimum distance between two points of the trail

std::vector<Painter::RibbonPoint> ribbon;  // static, so that drawing doesn't allocate memory

}  // namespace

void TrailRenderer::StoreStateForInterpolation() {
    Vector3 position = get_object()->get_position();
    // If the object is moved while the game is paused, clear the trail, because it would never fade.
    float maxDistance = Time::get_deltaTime() > 0 ? kMaxInterpolatedDistance : kMinPointDistance;
    if (get_skipsInterpolation() || (!points.empty() && Distance(points.back().position, position) > maxDistance))
        points.clear();
    const double now = Time::get_time();
    std::erase_if(points, [&](const TrailPoint& point) { return now - point.createdAt >= time; });
    if (emitting && (points.empty() || Distance(points.back().position, position) > kMinPointDistance))
        points.push_back({position, now});
    Visual::StoreStateForInterpolation();
}

void TrailRenderer::Paint(Painter& painter, const View& view) const {
    if (points.size() < 2 || time <= 0) return;
    ShapeStyle style = CreateStyle({});
    Color tint = style.color;
    ribbon.clear();
    const double now = Time::get_time();
    auto addPoint = [&](Vector3 position, double createdAt) {
        float ageFraction = Clamp01(static_cast<float>(now - createdAt) / time);
        ribbon.push_back({view.WorldToPixel(position), width / 2 * view.scale * (1 - ageFraction),
                          Lerp(startColor, endColor, ageFraction) * tint});
    };
    for (size_t i = 0; i + 1 < points.size(); ++i) addPoint(points[i].position, points[i].createdAt);
    if (emitting)
        addPoint(GetInterpolatedPlacement(view).position, now);
    else
        addPoint(points.back().position, points.back().createdAt);
    painter.DrawRibbon(ribbon, style);
}

}  // namespace brawl::engine
