#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// Divides a polygon into triangles. Writes three corner indexes for each triangle to `triangles`. The polygon may be
/// concave, but its sides must not cross each other.
void Triangulate(std::span<const Vector2> outline, std::vector<uint32_t>& triangles);

}  // namespace brawl::engine
