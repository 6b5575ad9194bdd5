#include "engine/render/Seam.h"

namespace brawl::engine {

static Ref<Seam> seam;

void Seam::Enabled() { seam = this; }

void Seam::Disabled() {
    if (seam == this) seam = nullptr;
}

bool Seam::IsThere() { return bool(seam); }

Rect Seam::SideOf(const SceneObject& thing, const View& view) {
    float cut = view.ToPixel(seam->get_object()->get_position()).x;
    Ref<SceneObject> parent = thing.get_parent();
    Vector3 place = parent ? parent->get_position() : thing.get_position();
    Rect side = view.pixels;
    if (view.ToPixel(place).x < cut) {
        side.width = cut - side.x;
    } else {
        side.width += side.x - cut;
        side.x = cut;
    }
    return side;
}

}  // namespace brawl::engine
