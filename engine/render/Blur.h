#pragma once
#include "engine/types/Vector.h"

namespace brawl::engine {

/// Blurs a rectangle of the bound frame buffer, given in pixels. Each step halves the resolution of the remaining
/// details.
void Blur(const Rect& area, int stepCount);

}  // namespace brawl::engine
