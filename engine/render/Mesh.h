#pragma once
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Flat polygons whose corners are attached to bones and move with them, for example clothes and armor. Example of a
/// mesh file:
///
///     {"parts": [{"outline": [[{"bone": 0, "at": [0, 0.1, 0.2]}],
///                             [{"bone": 0, "at": [0, -0.3, 0.2], "weight": 0.5},
///                              {"bone": 1, "at": [0, 0.1, 0.2], "weight": 0.5}], …]}]}
///
/// "at" is the position of the corner relative to the bone. A corner can be attached to several bones, whose weights
/// must add up to 1. The renderer that draws the mesh assigns a scene object to each bone number.
class SCRIPT Mesh : public Asset {
public:
    struct BoneWeight {
        int bone = 0;
        Vector3 position;
        float weight = 1;
    };
    using Corner = std::vector<BoneWeight>;
    struct Part {
        std::vector<Corner> outline;
    };

    SCRIPT Mesh() = default;
    void Read(std::string_view bytes) override;

    std::vector<Part> parts;

    SCRIPT int get_subMeshCount() const { return static_cast<int>(parts.size()); }
    /// Adds a copy of one part of another mesh. `boneIndexOffset` is added to the bone numbers of this part, because
    /// the renderer has one list with the bones of both meshes.
    void AppendPart(const Mesh& otherMesh, int partIndex, int boneIndexOffset);
};

}  // namespace brawl::engine
