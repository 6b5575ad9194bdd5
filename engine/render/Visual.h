#pragma once
#include <memory>
#include <string>

#include "engine/render/Material.h"
#include "engine/render/Painter.h"
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Keeps all that hangs below a root object together: nothing from elsewhere is drawn between its parts, and one
/// outline runs around them all. The group's own depth, layer and order place it among the others.
class SCRIPT SortingGroup : public Component {
public:
    std::string sortingLayerName = "Default";
    SCRIPT int sortingOrder = 0;

    void Enabled() override;
    void Disabled() override;
};

/// Something the cameras see. Between two game frames it is shown on its way from one to the next.
class SCRIPT Visual : public Component {
public:
    /// Without one, white.
    SCRIPT Ref<Material> sharedMaterial;
    /// What is drawn later covers the earlier: by layer ("Background", "Default", "Foreground"), order, and distance.
    SCRIPT std::string sortingLayerName = "Default";
    SCRIPT int sortingOrder = 0;
    bool castsShadow = false;
    float outline = 0;               ///< its width, in world units
    Color outlineColor{0, 0, 0, 0};  ///< transparent: a dark shade of the own colour

    /// A copy of the shared material for this component alone, made when it is first asked for.
    SCRIPT Ref<Material> get_material();
    SCRIPT void set_material(Ref<Material> to) { sharedMaterial = to; }
    /// Show it at its new place at once, not on the way there. Long ways in one frame are never shown.
    SCRIPT void SkipInterpolation() { jumped = true; }

    void Enabled() override;
    void Disabled() override;

    /// Remembers the state of this game frame.
    virtual void Capture();
    virtual void Paint(Painter& painter, const View& view) const = 0;
    /// Drawn before everything else of the same group.
    virtual void PaintOutline(Painter&, const View&) const {}

    /// Farther than this in one game frame is a jump.
    static constexpr float kLongestWay = 5;

protected:
    Placement PlacementIn(const View& view) const;
    Look MakeLook(Color color) const { return MakeLook(color, sharedMaterial.get()); }
    static Look MakeLook(Color color, const Material* material);
    Color OutlineColorFor(Color color) const;
    bool get_jumped() const { return jumped || !captured; }

private:
    Placement before, last;  // the states of the last two frames
    bool captured = false, jumped = false;
    std::unique_ptr<Material> ownMaterial;
};

}  // namespace brawl::engine
