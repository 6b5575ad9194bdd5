#pragma once
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Softens a part of the picture that is being drawn; each step halves the details that stay.
void Blur(const Rect& pixels, int steps);

}  // namespace brawl::engine
