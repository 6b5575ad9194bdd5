#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// An image in memory, four bytes a pixel. Row 0 is the lowest, as on the screen.
class SCRIPT Picture {
public:
    Picture() = default;
    /// White. Throws when it is larger than `kLargest` each way, or has no points at all.
    Picture(int width, int height);
    /// From PNG or JPEG bytes; throws when they are damaged, or wider or higher than that. The size is known before
    /// anything is unpacked, and no more memory is taken than such a picture needs.
    static Picture Decode(std::string_view bytes, int largest = kLargestOfStrangers);
    static constexpr int kLargest = 8192, kLargestOfStrangers = 2048;

    SCRIPT int get_width() const { return width; }
    SCRIPT int get_height() const { return height; }
    SCRIPT Color GetPixel(int x, int y) const;
    SCRIPT void SetPixel(int x, int y, Color to);
    /// Between the four nearest pixels; u and v run from 0 to 1, from the lower left corner.
    SCRIPT Color GetPixelBilinear(float u, float v) const;

    SCRIPT std::string EncodePng() const;
    /// As a .png in the player's own folder, or below it. Replaces a file that is there; throws when it can't be
    /// written.
    SCRIPT void Save(const std::string& file) const;

    uint8_t* get_data() { return pixels.data(); }
    const uint8_t* get_data() const { return pixels.data(); }

private:
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

}  // namespace brawl::engine
