#include "engine/render/LineRenderer.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace brawl::engine {

namespace {

// These lists are static, so that drawing a line doesn't allocate memory.
std::vector<Vector2> corners, path;

// Replaces each corner of a line with a curve. The curve begins and ends at most `radius` away from the corner.
void RoundCorners(const std::vector<Vector2>& from, float radius, std::vector<Vector2>& to) {
    constexpr int kSteps = 5;
    to.clear();
    to.push_back(from.front());
    for (size_t i = 1; i + 1 < from.size(); ++i) {
        Vector2 joint = from[i], back = from[i - 1] - joint, on = from[i + 1] - joint;
        float backLength = back.get_magnitude(), onLength = on.get_magnitude();
        float reach = std::min({radius, backLength * 0.5f, onLength * 0.5f});
        if (reach < 0.5f) {
            to.push_back(joint);
            continue;
        }
        Vector2 start = joint + back * (reach / backLength), end = joint + on * (reach / onLength);
        for (int step = 0; step <= kSteps; ++step) {
            float t = static_cast<float>(step) / kSteps;
            to.push_back(Lerp(Lerp(start, joint, t), Lerp(joint, end, t), t));
        }
    }
    to.push_back(from.back());
}

}  // namespace

void LineRenderer::set_positionCount(int to) {
    if (to > kMostPoints) throw std::length_error(fmt::format("a line has {} points, {} at most", to, kMostPoints));
    points.resize(std::max(to, 0));
}

void LineRenderer::Capture() {
    bool jumped = get_jumped() || last.size() != points.size();
    for (size_t i = 0; !jumped && i < points.size(); ++i) jumped = Distance(last[i], points[i]) > kLongestWay;
    before.swap(last);
    last = points;
    if (jumped) before = last;
    Visual::Capture();
}

void LineRenderer::PaintLine(Painter& painter, const View& view, const Look& look, Color end) const {
    if (points.empty()) return;
    bool between = view.alpha < 1 && !get_jumped() && before.size() == points.size();
    Placement placement = useWorldSpace ? Placement() : PlacementIn(view);
    corners.clear();
    for (size_t i = 0; i < points.size(); ++i) {
        Vector3 point = between ? Lerp(before[i], points[i], view.alpha) : points[i];
        corners.push_back(view.ToPixel(useWorldSpace ? point : placement.Apply(point)));
    }
    if (loop) corners.push_back(corners.front());
    if (cornerRadius > 0 && corners.size() > 2)
        RoundCorners(corners, cornerRadius * view.scale, path);
    else
        path = corners;

    float length = 0;
    for (size_t i = 1; i < path.size(); ++i) length += (path[i] - path[i - 1]).get_magnitude();
    float radius = width / 2 * view.scale, way = 0;
    auto radiusAt = [&](float t) { return widthCurve.get_keys().empty() ? radius : radius * widthCurve.Evaluate(t); };
    if (path.size() == 1 || length == 0) {
        painter.Circle(path.front(), radiusAt(0), look);
        return;
    }
    Look part = look;
    float radiusBefore = radiusAt(0);
    for (size_t i = 1; i < path.size(); ++i) {
        way += (path[i] - path[i - 1]).get_magnitude();
        float radiusNow = radiusAt(way / length);
        if (end != look.color) part.color = Lerp(look.color, end, way / length);
        painter.Line(path[i - 1], path[i], radiusBefore, radiusNow, part);
        radiusBefore = radiusNow;
    }
}

void LineRenderer::Paint(Painter& painter, const View& view) const {
    Look look = MakeLook(startColor);
    look.lowColor = {0, 0, 0, 0};
    PaintLine(painter, view, look, MakeLook(endColor).color);
}

void LineRenderer::PaintOutline(Painter& painter, const View& view) const {
    Look look = MakeLook(startColor);
    look.lowColor = {0, 0, 0, 0};
    look.outlineColor = look.color = OutlineColorFor(look.color);
    look.outline = outline * view.scale;
    PaintLine(painter, view, look, look.color);
}

}  // namespace brawl::engine
