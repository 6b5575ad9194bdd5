#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// Draws a thick line with round ends through several points.
class SCRIPT LineRenderer : public Visual {
public:
    static constexpr int kMaxPoints = 100000;

    std::vector<Vector3> points;
    bool useWorldSpace = true;  ///< false: the points are relative to the object and move with it
    bool loop = false;          ///< connects the last point with the first one
    SCRIPT Color startColor;
    /// The color at the end of the line. Each section between two points has a single color, which changes from section
    /// to section.
    SCRIPT Color endColor;
    SCRIPT float width = 0.2f;
    Curve widthCurve;        ///< factor for the width, from the line's start (0) to its end (1); empty: constant width
    float cornerRadius = 0;  ///< corners are rounded within this distance, in world units

    SCRIPT int get_positionCount() const { return static_cast<int>(points.size()); }
    /// Throws an exception if there are too many points, because drawing them would make the game unplayable.
    SCRIPT void set_positionCount(int pointCount);
    /// Moves a point. Throws an exception if no point has this index.
    SCRIPT void SetPosition(int pointIndex, Vector3 position) { points.at(pointIndex) = position; }
    SCRIPT Vector3 GetPosition(int pointIndex) const { return points.at(pointIndex); }
    SCRIPT void SetWidth(float newWidth) { width = newWidth; }

    void StoreStateForInterpolation() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    void PaintLine(Painter& painter, const View& view, const ShapeStyle& style, Color lineEndColor) const;

    std::vector<Vector3> before, last;  // the last two stored states of `points`, for interpolation
};

}  // namespace brawl::engine
