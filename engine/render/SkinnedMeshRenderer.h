#pragma once
#include "engine/render/Mesh.h"
#include "engine/render/Visual.h"

namespace brawl::engine {

/// Shows a mesh that bends with the objects it hangs on.
class SCRIPT SkinnedMeshRenderer : public Visual {
public:
    SCRIPT Ref<Mesh> sharedMesh;
    SCRIPT std::vector<Ref<SceneObject>> bones;
    SCRIPT Ref<SceneObject> rootBone;
    /// One for each part of the mesh; parts beyond the list have `sharedMaterial`.
    SCRIPT std::vector<Ref<Material>> sharedMaterials;

    void Capture() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    /// The places of all corners, part after part. What hangs on a missing bone stays with the own object.
    void Place(std::vector<Vector3>& corners) const;
    void PaintParts(Painter& painter, const View& view, bool asOutline) const;

    std::vector<Vector3> before, last;  // the corners of the last two frames
};

}  // namespace brawl::engine
