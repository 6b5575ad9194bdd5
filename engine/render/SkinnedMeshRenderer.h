#pragma once
#include "engine/render/Mesh.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

/// Draws a mesh whose corners move with several scene objects, the bones.
class SCRIPT SkinnedMeshRenderer : public Visual {
public:
    SCRIPT Ref<Mesh> sharedMesh;
    SCRIPT std::vector<Ref<SceneObject>> bones;
    SCRIPT Ref<SceneObject> rootBone;  ///< only for scripts; drawing doesn't need it
    /// The materials of the mesh's parts, in the same order. Parts without an entry use `sharedMaterial`.
    SCRIPT std::vector<Ref<Material>> sharedMaterials;

    void StoreStateForInterpolation() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    /// Calculates the world positions of all corners, one part after the other. Corners with a missing bone move with
    /// the renderer's own object.
    void CalculateMeshCorners(std::vector<Vector3>& corners) const;
    void PaintParts(Painter& painter, const View& view, bool asOutline) const;

    std::vector<Vector3> before, last;  // the last two stored positions of the corners, for interpolation
};

}  // namespace brawl::engine
