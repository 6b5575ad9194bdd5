#pragma once
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// The border between two arenas while the camera moves from one to the other. The backgrounds of the arenas overlap,
/// so each background is only drawn on its own side of the border. Objects with a `SortingGroup` can cross the border
/// and aren't cut. The seam's children are decorations that hide the border, one half on each side.
class Seam : public Component {
public:
    void Enabled() override;
    void Disabled() override;

    /// Returns whether there is an enabled seam in the scene.
    static bool IsAnyEnabled();
    /// Returns the part of the picture on the object's side of the seam. This depends on the position of the object's
    /// parent, because the parent is closer to the center of its arena.
    static Rect GetScreenAreaOnSideOf(const SceneObject& object, const View& view);
};

}  // namespace brawl::engine
