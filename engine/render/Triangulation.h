#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// Three corner numbers for each triangle that an outline is filled with. It may bend inwards, but not cross itself.
void Triangulate(std::span<const Vector2> outline, std::vector<uint32_t>& triangles);

}  // namespace brawl::engine
