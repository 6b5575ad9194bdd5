#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Bounds.h"

namespace brawl::engine {

/// Solid-looking things: blocks, discs, and any outline given by points. They are seen from the side, so their depth
/// only decides what covers what.
class SCRIPT MeshRenderer : public Visual {
public:
    enum class Shape { Box, Circle, Polygon };

    Shape shape = Shape::Box;
    Vector3 size{1, 1, 1};        ///< of box and circle, along the own axes
    Vector3 offset;               ///< of the middle from the object
    float corner = 0;             ///< rounding of the box
    std::vector<Vector3> points;  ///< of the polygon, in order, in the object's space
    SCRIPT Color color;
    Color lowColor{0, 0, 0, 0};  ///< at the lower edge, for a smooth change of colour; transparent = the same
    Color topColor{0, 0, 0, 0};  ///< of a layer on the upper side: grass, snow; transparent = none
    float topHeight = 0.25f;
    float softness = 0;  ///< the edge fades over this width, half of it outside: light, mist

    SCRIPT Bounds get_bounds() const;

    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    void PaintShape(Painter& painter, const View& view, const Look& look) const;
    void PaintTexture(Painter& painter, const View& view, const Material& material) const;
    Frame FrameIn(const View& view) const;

    mutable std::vector<uint32_t> triangles;  // of the polygon, and the points they were made for
    mutable std::vector<Vector3> triangulated;
};

}  // namespace brawl::engine
