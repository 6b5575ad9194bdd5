#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// A thick line with round ends through points of the world.
class SCRIPT LineRenderer : public Visual {
public:
    static constexpr int kMostPoints = 100000;

    std::vector<Vector3> points;
    bool useWorldSpace = true;  ///< otherwise the points move with the object
    bool loop = false;
    SCRIPT Color startColor;
    SCRIPT Color endColor;  ///< reached in steps: what lies between two points has one colour
    SCRIPT float width = 0.2f;
    Curve widthCurve;        ///< factor from the line's start (0) to its end (1); none = even
    float cornerRadius = 0;  ///< joints bend within this distance instead of breaking

    SCRIPT int get_positionCount() const { return static_cast<int>(points.size()); }
    /// Throws beyond `kMostPoints`, with which no game could go on.
    SCRIPT void set_positionCount(int to);
    /// Throws when there is no such point.
    SCRIPT void SetPosition(int index, Vector3 to) { points.at(index) = to; }
    SCRIPT Vector3 GetPosition(int index) const { return points.at(index); }
    SCRIPT void SetWidth(float to) { width = to; }

    void Capture() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    void PaintLine(Painter& painter, const View& view, const Look& look, Color endColor) const;

    std::vector<Vector3> before, last;  // the points of the last two frames
};

}  // namespace brawl::engine
