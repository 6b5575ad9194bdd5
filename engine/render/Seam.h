#pragma once
#include "engine/render/View.h"
#include "engine/scene/Component.h"

namespace brawl::engine {

/// Where two places meet while the view travels from one to the other. Their hills, seas and mist reach far into each
/// other: each is only seen on its own side. What has a `SortingGroup` goes across and isn't cut. What hides the cut
/// hangs below the seam's object, a half on each side.
class Seam : public Component {
public:
    void Enabled() override;
    void Disabled() override;

    /// Whether there is one now.
    static bool IsThere();
    /// The side of the picture where that thing belongs. What it hangs below is nearer to the middle of its place than
    /// itself.
    static Rect SideOf(const SceneObject& thing, const View& view);
};

}  // namespace brawl::engine
