/*
 * Draws a mesh whose corners follow bones, as flat polygons in screen pixels.
 * `StoreStateForInterpolation` keeps the corner positions of the last two steps, and `PaintParts`
 * blends the older ones with the current ones. All these lists have the corners of all parts in
 * the same order, so one running index fits them.
 */
#include "engine/render/SkinnedMeshRenderer.h"

#include "engine/render/Triangulation.h"

namespace brawl::engine {

namespace {

// These lists are static, so that drawing doesn't allocate memory.
std::vector<Vector3> cornerPositions;
std::vector<Vector2> outlinePixels;
std::vector<uint32_t> triangles;

}  // namespace

void SkinnedMeshRenderer::CalculateMeshCorners(std::vector<Vector3>& corners) const {
    corners.clear();
    if (!sharedMesh) return;
    for (const Mesh::Part& part : sharedMesh->parts)
        for (const Mesh::Corner& corner : part.outline) {
            Vector3 position;
            for (const Mesh::BoneWeight& boneWeight : corner) {
                // A corner with a missing bone follows the component's own object instead.
                bool exists =
                    boneWeight.bone >= 0 && boneWeight.bone < static_cast<int>(bones.size()) && bones[boneWeight.bone];
                const SceneObject& bone = exists ? *bones[boneWeight.bone] : *get_object();
                // If two bones put the corner at x = 2 and x = 6 with weights of 0.75 and 0.25,
                // the result is x = 3.
                position += bone.TransformPoint(boneWeight.position) * boneWeight.weight;
            }
            corners.push_back(position);
        }
}

void SkinnedMeshRenderer::StoreStateForInterpolation() {
    // The old `last` becomes `before`, and the other list's memory is reused.
    before.swap(last);
    CalculateMeshCorners(last);
    bool jumped = get_skipsInterpolation() || before.size() != last.size();
    if (!jumped && !last.empty()) jumped = Distance(before.front(), last.front()) > kMaxInterpolatedDistance;
    // With equal positions in both lists, the mesh appears at its new place without sliding there.
    // Lists of different sizes couldn't be blended corner by corner.
    if (jumped) before = last;
    Visual::StoreStateForInterpolation();
}

void SkinnedMeshRenderer::PaintParts(Painter& painter, const View& view, bool asOutline) const {
    if (!sharedMesh) return;
    CalculateMeshCorners(cornerPositions);
    bool isInterpolated =
        view.interpolation < 1 && !get_skipsInterpolation() && before.size() == cornerPositions.size();
    size_t corner = 0;
    for (size_t i = 0; i < sharedMesh->parts.size(); ++i) {
        outlinePixels.clear();
        for (size_t k = 0; k < sharedMesh->parts[i].outline.size(); ++k, ++corner)
            outlinePixels.push_back(
                view.WorldToPixel(isInterpolated ? Lerp(before[corner], cornerPositions[corner], view.interpolation)
                                                 : cornerPositions[corner]));
        // The loop above has already moved `corner` past this part, so skipping it doesn't shift
        // the later ones.
        if (outlinePixels.size() < 3) continue;
        // Parts without a material of their own use the common one.
        const Ref<Material>& material = i < sharedMaterials.size() ? sharedMaterials[i] : sharedMaterial;
        ShapeStyle style = CreateStyle({}, material.get());
        if (asOutline) {
            style.outlineColor = style.color = GetOutlineColor(style.color);
            style.lowColor = {0, 0, 0, 0};
            style.outline = outline * view.scale;
        }
        Triangulate(outlinePixels, triangles);
        painter.DrawPolygon(outlinePixels, triangles, style);
    }
}

void SkinnedMeshRenderer::Paint(Painter& painter, const View& view) const { PaintParts(painter, view, false); }

void SkinnedMeshRenderer::PaintOutline(Painter& painter, const View& view) const { PaintParts(painter, view, true); }

}  // namespace brawl::engine
