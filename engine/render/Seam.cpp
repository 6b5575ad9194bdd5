/*
 * Remembers the seam that was enabled last, and splits the view at its horizontal position so that
 * the renderer can clip to one side.
 */
#include "engine/render/Seam.h"

namespace brawl::engine {

static Ref<Seam> activeSeam;

void Seam::Enabled() { activeSeam = this; }

void Seam::Disabled() {
    // Another seam may have taken over already, and must stay active.
    if (activeSeam == this) activeSeam = nullptr;
}

bool Seam::IsAnyEnabled() { return bool(activeSeam); }

Rect Seam::GetScreenAreaOnSideOf(const SceneObject& object, const View& view) {
    float seamX = view.WorldToPixel(activeSeam->get_object()->get_position()).x;
    Ref<SceneObject> parent = object.get_parent();
    Vector3 position = parent ? parent->get_position() : object.get_position();
    Rect side = view.pixels;
    // If the view starts at 100 with a width of 800 and the seam is at 300, the left side is 200
    // wide and the right side 600.
    if (view.WorldToPixel(position).x < seamX) {
        side.width = seamX - side.x;
    } else {
        side.width += side.x - seamX;
        side.x = seamX;
    }
    return side;
}

}  // namespace brawl::engine
