#pragma once
#include <cstdint>
#include <vector>

#include "game/Engine.h"

namespace brawl {

/// Divides the touch stick into zones, which are painted on mask images: red marks the zone for up and down, green the
/// zone for left and right. Transparent pixels belong to neither.
class TouchStick {
public:
    struct Mask {
        int width = 0, height = 0;
        std::vector<uint8_t> pixels;  ///< four bytes per pixel: red, green, blue, alpha; the bottom row comes first
    };

    static bool get_Use_new_input();
    static void set_Use_new_input(bool to);
    /// Sets the two mask images. A zone may be painted on either of them. Throws std::invalid_argument if their sizes
    /// differ.
    static void SetMasks(Mask first, Mask second);

    /// Return whether a stick position is in the zone. Both coordinates range from -1 to 1.
    static bool IsInBottomOrTopArea(float x, float y);
    static bool IsInLeftOrRightArea(float x, float y);
};

}  // namespace brawl
