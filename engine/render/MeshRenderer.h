#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Bounds.h"

namespace brawl::engine {

/// Draws a box, a circle or a polygon, as seen from the side.
class SCRIPT MeshRenderer : public Visual {
public:
    enum class Shape { Box, Circle, Polygon };

    Shape shape = Shape::Box;
    Vector3 size{1, 1, 1};        ///< size of the box or circle, along the object's axes
    Vector3 offset;               ///< from the object to the center of the box or circle
    float corner = 0;             ///< corner radius of the box
    std::vector<Vector3> points;  ///< corners of the polygon, in order, relative to the object
    SCRIPT Color color;
    Color lowColor{0, 0, 0, 0};  ///< color at the lower edge, for a gradient; transparent: no gradient
    Color topColor{0, 0, 0, 0};  ///< color of a layer on top of the box, such as grass or snow; transparent: no layer
    float topHeight = 0.25f;
    /// The width over which the edge fades out, for light and mist. Half of it is outside of the shape.
    float softness = 0;

    SCRIPT Bounds get_bounds() const;

    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    void PaintShape(Painter& painter, const View& view, const ShapeStyle& style) const;
    void PaintWithTexture(Painter& painter, const View& view, const Material& material) const;
    RotatedRect GetScreenRect(const View& view) const;

    mutable std::vector<uint32_t> triangles;  // triangles of the polygon, calculated for the points in `triangulated`
    mutable std::vector<Vector3> triangulated;
};

}  // namespace brawl::engine
