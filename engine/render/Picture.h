#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/types/Vector.h"

namespace brawl::engine {

/// An image in memory with four bytes per pixel: red, green, blue and opacity. Row 0 is the lowest.
class SCRIPT Picture {
public:
    Picture() = default;
    /// Creates a white picture. Throws an exception if a side is shorter than 1 pixel or longer than 8192 pixels.
    Picture(int width, int height);
    /// Reads a picture from the bytes of a PNG or JPEG file. Throws an exception if the file is damaged, or if the
    /// picture is wider or higher than `maxSidePixels`. The size is checked before the picture is decoded, and the
    /// decoder's memory is limited.
    static Picture Decode(std::string_view pictureBytes, int maxSidePixels = kMaxUntrustedSize);
    static constexpr int kMaxSize = 8192, kMaxUntrustedSize = 2048;

    SCRIPT int get_width() const { return width; }
    SCRIPT int get_height() const { return height; }
    SCRIPT Color GetPixel(int x, int y) const;
    SCRIPT void SetPixel(int x, int y, Color color);
    /// Returns the color at a position between the pixels, interpolated from the four nearest ones. `u` and `v` run
    /// from 0 to 1, starting in the lower left corner.
    SCRIPT Color GetPixelBilinear(float u, float v) const;

    SCRIPT std::string EncodePng() const;
    /// Saves the picture as a .png file in the player's folder. An existing file is replaced. Throws an exception if
    /// the file can't be written.
    SCRIPT void Save(const std::string& fileName) const;

    uint8_t* get_data() { return pixels.data(); }
    const uint8_t* get_data() const { return pixels.data(); }

private:
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

}  // namespace brawl::engine
