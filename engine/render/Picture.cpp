/*
 * Converts between PNG or JPEG bytes and an array of RGBA bytes, and reads or changes single
 * pixels in between. The stb decoder is compiled in here with its memory functions replaced, so
 * `Decode` can set a limit for each thread before it runs the decoder. Pixels are stored from the
 * lowest row up, while stb works from the top down, so decoding and encoding both reverse the
 * rows.
 */
#include "engine/render/Picture.h"

#include <fmt/format.h>
#include <stb/stb_image_write.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

#include "engine/scene/Application.h"
#include "engine/store/AtomicFile.h"

// The largest block of memory that the picture decoder may allocate. Without this limit, a small file could claim to
// contain gigabytes of pixels.
static thread_local size_t largestBlock = 0;
// With a null `old`, `realloc` works like `malloc`, so one function serves both macros. The limit
// applies to each block, not to their sum. A refused block looks to the decoder like a lack of
// memory.
static void* Allocate(void* old, size_t size) { return size <= largestBlock ? std::realloc(old, size) : nullptr; }

// stb_image requires these three macros together, defined before its implementation is included.
#define STBI_MALLOC(size) Allocate(nullptr, size)
#define STBI_REALLOC(old, size) Allocate(old, size)
#define STBI_FREE(block) std::free(block)
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>

namespace brawl::engine {

namespace {

// Clamping comes first, so that values outside 0 to 1 can't wrap around. 0.5 becomes 127.5 and is
// rounded to 128.
uint8_t ToByte(float value) { return static_cast<uint8_t>(std::lround(Clamp01(value) * 255)); }

void AppendTo(void* text, void* data, int size) {
    static_cast<std::string*>(text)->append(static_cast<const char*>(data), size);
}

}  // namespace

Picture::Picture(int width, int height) : width(width), height(height) {
    if (width < 1 || height < 1 || width > kMaxSize || height > kMaxSize)
        throw std::invalid_argument(fmt::format("can't create a picture of {} x {} pixels; each side can have 1 to {}",
                                                width, height, kMaxSize));
    pixels.resize(size_t(width) * height * 4, 255);
}

Picture Picture::Decode(std::string_view pictureBytes, int maxSidePixels) {
    const auto* data = reinterpret_cast<const uint8_t*>(pictureBytes.data());
    int length = static_cast<int>(pictureBytes.size()), width, height, channels;
    // This also takes back the higher limit that an earlier call on the same thread has left.
    largestBlock = 1 << 20;  // enough to read the size of the picture
    if (!stbi_info_from_memory(data, length, &width, &height, &channels))
        throw std::runtime_error(std::string("this isn't a PNG or JPEG picture: ") + stbi_failure_reason());
    if (width > maxSidePixels || height > maxSidePixels)
        throw std::runtime_error(fmt::format("the picture has {} x {} pixels, but each side can have at most {}", width,
                                             height, maxSidePixels));
    // A picture of 2048 x 2048 pixels raises the limit by 64 MiB.
    largestBlock += size_t(width) * height * 16;  // up to 8 bytes per pixel, and the decoder may need twice as much
    // The 4 makes stb convert to four channels, whatever the file contains.
    uint8_t* rows = stbi_load_from_memory(data, length, &width, &height, &channels, 4);
    if (!rows) throw std::runtime_error(std::string("the picture is damaged: ") + stbi_failure_reason());
    Picture picture(width, height);
    size_t stride = size_t(width) * 4;
    for (int y = 0; y < height; ++y)
        std::memcpy(picture.pixels.data() + y * stride, rows + (height - 1 - y) * stride, stride);
    stbi_image_free(rows);
    return picture;
}

Color Picture::GetPixel(int x, int y) const {
    // An empty picture has no valid index to clamp to.
    if (pixels.empty()) return {0, 0, 0, 0};
    x = std::clamp(x, 0, width - 1);
    y = std::clamp(y, 0, height - 1);
    const uint8_t* p = &pixels[(size_t(y) * width + x) * 4];
    return {p[0] / 255.f, p[1] / 255.f, p[2] / 255.f, p[3] / 255.f};
}

void Picture::SetPixel(int x, int y, Color color) {
    // Unlike `GetPixel`, this ignores positions outside. It also covers the empty picture, whose
    // sides are 0.
    if (x < 0 || y < 0 || x >= width || y >= height) return;
    uint8_t* p = &pixels[(size_t(y) * width + x) * 4];
    p[0] = ToByte(color.r), p[1] = ToByte(color.g), p[2] = ToByte(color.b), p[3] = ToByte(color.a);
}

Color Picture::GetPixelBilinear(float u, float v) const {
    // Pixel centers lie at half positions. With a width of 4, u = 0.5 gives x = 1.5, halfway
    // between pixels 1 and 2. At u = 0, x is -0.5 and `left` is -1, which `GetPixel` clamps to the
    // edge.
    float x = u * width - 0.5f, y = v * height - 0.5f;
    int left = static_cast<int>(std::floor(x)), low = static_cast<int>(std::floor(y));
    Color lower = Lerp(GetPixel(left, low), GetPixel(left + 1, low), x - left);
    Color upper = Lerp(GetPixel(left, low + 1), GetPixel(left + 1, low + 1), x - left);
    return Lerp(lower, upper, y - low);
}

std::string Picture::EncodePng() const {
    std::string png;
    // Write the rows in reverse order, because the first row of a PNG file is at the top.
    const uint8_t* top = pixels.data() + size_t(height - 1) * width * 4;
    // The negative stride moves stb back by one row at a time. For 2 x 3 pixels, it reads at
    // offsets 16, 8 and 0.
    if (pixels.empty() || !stbi_write_png_to_func(AppendTo, &png, width, height, 4, top, -width * 4))
        throw std::runtime_error("can't save an empty picture");
    return png;
}

void Picture::Save(const std::string& fileName) const {
    std::filesystem::path file = Application::GetWritablePath(fileName);
    // Refuse other file types. Otherwise a script could overwrite the player's settings, which are in the same folder.
    if (file.extension() != ".png")
        throw std::runtime_error("can't save a picture as \"" + fileName + "\": the name must end with .png");
    std::filesystem::create_directories(file.parent_path());
    // The picture is encoded before `ReplaceFile` starts, so a failure there leaves an existing
    // file as it was.
    ReplaceFile(file, EncodePng());
}

}  // namespace brawl::engine
