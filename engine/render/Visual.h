#pragma once
#include <memory>
#include <string>

#include "engine/render/Material.h"
#include "engine/render/Painter.h"
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Draws a root object and its children as a unit. Other objects aren't drawn between its parts, and a common outline
/// surrounds all parts. The position, layer and order of the group decide whether it covers other objects.
class SCRIPT SortingGroup : public Component {
public:
    std::string sortingLayerName = "Default";
    SCRIPT int sortingOrder = 0;

    void Enabled() override;
    void Disabled() override;
};

/// The base class of all components that the cameras can see. Between two game frames, their positions are
/// interpolated.
class SCRIPT Visual : public Component {
public:
    /// The material, which other objects may share. Without a material, the component is drawn in its own colors.
    SCRIPT Ref<Material> sharedMaterial;
    /// Objects that are drawn later cover earlier ones. The order depends first on the layer ("Background", "Default"
    /// or "Foreground"), then on `sortingOrder`, and then on the distance from the camera.
    SCRIPT std::string sortingLayerName = "Default";
    SCRIPT int sortingOrder = 0;
    bool castsShadow = false;
    float outline = 0;               ///< width of the outline in world units; 0: none
    Color outlineColor{0, 0, 0, 0};  ///< transparent: a darker shade of the object's own color

    /// Returns a material that only this component uses. If `sharedMaterial` is another one, first replaces it by a
    /// copy.
    SCRIPT Ref<Material> get_material();
    SCRIPT void set_material(Ref<Material> to) { sharedMaterial = to; }
    /// Shows the object immediately at its new position, instead of moving it there smoothly. Long movements in one
    /// frame are always shown in this way.
    SCRIPT void SkipInterpolationOnce() { skipsInterpolation = true; }

    void Enabled() override;
    void Disabled() override;

    /// Stores the current position for interpolation, see `Renderer::StoreStateForInterpolation`.
    virtual void StoreStateForInterpolation();
    virtual void Paint(Painter& painter, const View& view) const = 0;
    /// Draws the outline. The renderer calls this function before it draws the filling of any component in the same
    /// sorting group.
    virtual void PaintOutline(Painter&, const View&) const {}

    /// Movements beyond this distance in one game frame (in world units) aren't interpolated.
    static constexpr float kMaxInterpolatedDistance = 5;

protected:
    Placement GetInterpolatedPlacement(const View& view) const;
    ShapeStyle CreateStyle(Color color) const { return CreateStyle(color, sharedMaterial.get()); }
    static ShapeStyle CreateStyle(Color color, const Material* material);
    Color GetOutlineColor(Color color) const;
    bool get_skipsInterpolation() const { return skipsInterpolation || !captured; }

private:
    Placement before, last;  // the last two stored positions
    // `captured` is true if `last` contains a position.
    bool captured = false, skipsInterpolation = false;
    std::unique_ptr<Material> ownMaterial;
};

}  // namespace brawl::engine
