#include "engine/render/Visual.h"

#include "engine/render/Renderer.h"

namespace brawl::engine {

void SortingGroup::Enabled() { Renderer::Add(this); }

void SortingGroup::Disabled() { Renderer::Remove(this); }

void Visual::Enabled() {
    captured = false;
    Renderer::Add(this);
}

void Visual::Disabled() { Renderer::Remove(this); }

Ref<Material> Visual::get_material() {
    if (!ownMaterial || sharedMaterial != ownMaterial.get()) {
        ownMaterial.reset(sharedMaterial ? sharedMaterial->CreateCopy() : new Material);
        sharedMaterial = ownMaterial.get();
    }
    return sharedMaterial;
}

void Visual::StoreStateForInterpolation() {
    Placement now = Placement::FromObject(*get_object());
    before = get_skipsInterpolation() || Distance(last.position, now.position) > kMaxInterpolatedDistance ? now : last;
    last = now;
    captured = true;
    skipsInterpolation = false;
}

// Reads the current position from the object instead of using `last`. When a frame is drawn, both are usually equal. If
// a script takes a picture in the middle of a game frame, the picture shows the current position.
Placement Visual::GetInterpolatedPlacement(const View& view) const {
    Placement now = Placement::FromObject(*get_object());
    return view.interpolation >= 1 || get_skipsInterpolation() ? now : Lerp(before, now, view.interpolation);
}

Color Visual::GetOutlineColor(Color color) const {
    if (outlineColor.a > 0) return outlineColor;
    return {color.r * 0.3f, color.g * 0.3f, color.b * 0.3f, color.a};
}

ShapeStyle Visual::CreateStyle(Color color, const Material* material) {
    ShapeStyle style;
    style.color = color;
    if (!material) return style;
    style.color = color * material->get_color();
    style.glow = material->GetFloat("glow");
    if (float shade = material->GetFloat("shade"))
        style.lowColor = style.color * Color(1 - shade, 1 - shade, 1 - shade);
    return style;
}

}  // namespace brawl::engine
