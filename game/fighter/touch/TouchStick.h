#pragma once
#include <cstdint>
#include <vector>

#include "game/Engine.h"

namespace brawl {

/// Divides the touch stick into zones. They are painted on mask images: the zone for up and down is red, and the zone
/// for left and right is green. Transparent pixels belong to no zone.
class TouchStick {
public:
    struct ZoneImage {
        int width = 0, height = 0;
        std::vector<uint8_t> pixels;  ///< four bytes per pixel: red, green, blue, alpha; the bottom row comes first
    };

    static bool get_Use_new_input();
    static void set_Use_new_input(bool to);
    /// Sets the two mask images. A zone may be painted on either of them. Throws std::invalid_argument if their sizes
    /// differ.
    static void SetTouchZoneImages(ZoneImage baseImage, ZoneImage additionalImage);

    /// Returns whether a stick position is in the zone for up and down. Both coordinates range from -1 to 1.
    static bool IsInBottomOrTopArea(float x, float y);
    static bool IsInLeftOrRightArea(float x, float y);
};

}  // namespace brawl
