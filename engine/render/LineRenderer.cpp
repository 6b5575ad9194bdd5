/*
 * Draws a line through a list of points as a chain of straight sections whose width and color can
 * change along the way. `Paint` and `PaintOutline` differ only in the style they prepare, and both
 * pass it to `PaintLine`. That method blends the points between two states, converts them to
 * pixels, closes and rounds the path if requested, and then draws it section by section. The lists
 * `corners` and `path` are shared by all lines and overwritten by each call, so two lines can't be
 * painted at the same time.
 */
#include "engine/render/LineRenderer.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

namespace brawl::engine {

namespace {

// These lists are static, so that drawing a line doesn't allocate memory.
std::vector<Vector2> corners, path;

// Replaces each corner of a line with a curve. The curve begins and ends at most `radius` away from the corner.
void RoundCorners(const std::vector<Vector2>& points, float radius, std::vector<Vector2>& result) {
    constexpr int kSteps = 5;
    result.clear();
    result.push_back(points.front());
    for (size_t i = 1; i + 1 < points.size(); ++i) {
        Vector2 corner = points[i], toPrevious = points[i - 1] - corner, toNext = points[i + 1] - corner;
        float previousLength = toPrevious.get_magnitude(), nextLength = toNext.get_magnitude();
        // Half of each neighboring section is the limit, so that the curves at its two ends can't
        // overlap. With a radius of 8 and a section of 10 pixels, both curves stop at 5, in the
        // middle.
        float cutLength = std::min({radius, previousLength * 0.5f, nextLength * 0.5f});
        // This also catches repeated points, whose length of 0 would be a divisor below.
        if (cutLength < 0.5f) {
            result.push_back(corner);
            continue;
        }
        Vector2 start = corner + toPrevious * (cutLength / previousLength),
                end = corner + toNext * (cutLength / nextLength);
        for (int step = 0; step <= kSteps; ++step) {
            float t = static_cast<float>(step) / kSteps;
            result.push_back(Lerp(Lerp(start, corner, t), Lerp(corner, end, t), t));
        }
    }
    result.push_back(points.back());
}

}  // namespace

void LineRenderer::set_positionCount(int pointCount) {
    if (pointCount > kMaxPoints)
        throw std::length_error(fmt::format("a line can have at most {} points, not {}", kMaxPoints, pointCount));
    points.resize(std::max(pointCount, 0));
}

void LineRenderer::StoreStateForInterpolation() {
    // The sizes are compared first, because the loop reads `last` with the indices of `points`.
    bool jumped = get_skipsInterpolation() || last.size() != points.size();
    for (size_t i = 0; !jumped && i < points.size(); ++i)
        jumped = Distance(last[i], points[i]) > kMaxInterpolatedDistance;
    before.swap(last);
    last = points;
    // With two equal states, the line appears at its new place instead of sliding there.
    if (jumped) before = last;
    Visual::StoreStateForInterpolation();
}

void LineRenderer::PaintLine(Painter& painter, const View& view, const ShapeStyle& style, Color lineEndColor) const {
    if (points.empty()) return;
    bool isInterpolated = view.interpolation < 1 && !get_skipsInterpolation() && before.size() == points.size();
    Placement placement = useWorldSpace ? Placement() : GetInterpolatedPlacement(view);
    corners.clear();
    for (size_t i = 0; i < points.size(); ++i) {
        Vector3 point = isInterpolated ? Lerp(before[i], points[i], view.interpolation) : points[i];
        corners.push_back(view.WorldToPixel(useWorldSpace ? point : placement.LocalToWorld(point)));
    }
    // The closing point must be added before rounding, which leaves both ends of the list
    // unchanged.
    if (loop) corners.push_back(corners.front());
    if (cornerRadius > 0 && corners.size() > 2)
        RoundCorners(corners, cornerRadius * view.scale, path);
    else
        path = corners;

    float length = 0;
    for (size_t i = 1; i < path.size(); ++i) length += (path[i] - path[i - 1]).get_magnitude();
    float radius = width / 2 * view.scale, distance = 0;
    auto radiusAt = [&](float t) { return widthCurve.get_keys().empty() ? radius : radius * widthCurve.Evaluate(t); };
    // If all points coincide, the fractions below would be 0 / 0, so a dot is drawn.
    if (path.size() == 1 || length == 0) {
        painter.DrawCircle(path.front(), radiusAt(0), style);
        return;
    }
    ShapeStyle sectionStyle = style;
    float radiusBefore = radiusAt(0);
    // Sections of 30 and 10 pixels end at the fractions 0.75 and 1. Each has a single color, the
    // one at its end.
    for (size_t i = 1; i < path.size(); ++i) {
        distance += (path[i] - path[i - 1]).get_magnitude();
        float radiusNow = radiusAt(distance / length);
        if (lineEndColor != style.color) sectionStyle.color = Lerp(style.color, lineEndColor, distance / length);
        painter.DrawLine(path[i - 1], path[i], radiusBefore, radiusNow, sectionStyle);
        radiusBefore = radiusNow;
    }
}

void LineRenderer::Paint(Painter& painter, const View& view) const {
    ShapeStyle style = CreateStyle(startColor);
    style.lowColor = {0, 0, 0, 0};
    PaintLine(painter, view, style, CreateStyle(endColor).color);
}

void LineRenderer::PaintOutline(Painter& painter, const View& view) const {
    ShapeStyle style = CreateStyle(startColor);
    style.lowColor = {0, 0, 0, 0};
    style.outlineColor = style.color = GetOutlineColor(style.color);
    style.outline = outline * view.scale;
    // Equal start and end colors keep the outline in one color.
    PaintLine(painter, view, style, style.color);
}

}  // namespace brawl::engine
