#pragma once
#include <vector>

#include "engine/scene/Object.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Flat pieces whose corners hang on bones and bend with them: clothes, armour.
///
///     {"parts": [{"outline": [[{"bone": 0, "at": [0, 0.1, 0.2]}],
///                             [{"bone": 0, "at": [0, -0.3, 0.2], "weight": 0.5},
///                              {"bone": 1, "at": [0, 0.1, 0.2], "weight": 0.5}], …]}]}
///
/// `at` is the corner's place in the space of the bone; the renderer that shows the mesh says which object each bone
/// is.
class SCRIPT Mesh : public Asset {
public:
    struct Hold {
        int bone = 0;
        Vector3 at;
        float weight = 1;
    };
    using Corner = std::vector<Hold>;
    struct Part {
        std::vector<Corner> outline;
    };

    SCRIPT Mesh() = default;
    void Read(std::string_view bytes) override;

    std::vector<Part> parts;

    SCRIPT int get_subMeshCount() const { return static_cast<int>(parts.size()); }
    /// Adds one part of another mesh, whose bones begin at `firstBone` in the list of this one's renderer.
    void Append(const Mesh& other, int part, int firstBone);
};

}  // namespace brawl::engine
