#pragma once
#include <cstdint>
#include <vector>

#include "game/Engine.h"

namespace brawl {

/// Zones painted on the touch stick: red marks up and down, green left and right, alpha the stick's own area.
class TouchStick {
public:
    struct Mask {
        int width = 0, height = 0;
        std::vector<uint8_t> pixels;  ///< red, green, blue, alpha; rows from the bottom up
    };

    static bool get_Use_new_input();
    static void set_Use_new_input(bool to);
    /// Either one may carry either zone. Throws when they differ in size.
    static void SetMasks(Mask first, Mask second);

    /// For a stick position of -1 to 1 each way.
    static bool IsInBottomOrTopArea(float x, float y);
    static bool IsInLeftOrRightArea(float x, float y);
};

}  // namespace brawl
