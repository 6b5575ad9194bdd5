/*
 * Blurs a part of the bound draw frame buffer with blits alone, without a shader. The function
 * remembers the binding, fits a chain of off-screen buffers to the size of the area, copies down
 * and up this chain, and binds the frame buffer again. The chain is kept between calls, so that
 * repeated calls with the same area size and step count allocate nothing.
 */
#include "engine/render/Blur.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <vector>

namespace brawl::engine {

namespace {

struct SmallerBuffer {
    int width = 0, height = 0;
    unsigned frameBuffer = 0, renderBuffer = 0;

    // The caller passes at least 1 for both sizes, so the first call never matches the initial 0
    // and creates the buffers. Later calls only replace the storage. This changes the frame buffer
    // binding.
    void Resize(int newWidth, int newHeight) {
        if (newWidth == width && newHeight == height) return;
        width = newWidth;
        height = newHeight;
        if (!frameBuffer) {
            glGenFramebuffers(1, &frameBuffer);
            glGenRenderbuffers(1, &renderBuffer);
        }
        glBindRenderbuffer(GL_RENDERBUFFER, renderBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, renderBuffer);
    }
};

}  // namespace

// Copies the picture to smaller and smaller buffers, and then back to its full size. The linear filter of each copy
// mixes neighboring pixels. This is good enough for a blurred picture behind a menu.
void Blur(const Rect& area, int stepCount) {
    static std::vector<SmallerBuffer> smallerBuffers;
    int screenBuffer;
    // Must run before `Resize`, which binds other frame buffers.
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &screenBuffer);
    // The scissor test would clip the blits. It is still off when the function returns.
    glDisable(GL_SCISSOR_TEST);
    int left = static_cast<int>(area.x), low = static_cast<int>(area.y);
    int width = static_cast<int>(area.width), height = static_cast<int>(area.height);
    // Limit the number of steps, so that the smallest buffer has one pixel.
    stepCount = std::min(stepCount, static_cast<int>(std::bit_width(unsigned(std::max(width, height)))));
    if (smallerBuffers.size() < static_cast<size_t>(stepCount)) smallerBuffers.resize(stepCount);
    // An area of 1280 x 720 gets buffers of 640 x 360, 320 x 180 and so on. A narrow area stays at
    // 1 pixel in its short direction.
    for (int i = 0; i < stepCount; ++i)
        smallerBuffers[i].Resize(std::max(1, width >> (i + 1)), std::max(1, height >> (i + 1)));

    struct BufferArea {
        unsigned frameBuffer;
        int left, low, right, high;
    };
    auto getArea = [&](int step) {
        if (step == 0) return BufferArea{static_cast<unsigned>(screenBuffer), left, low, left + width, low + height};
        const SmallerBuffer& smallerBuffer = smallerBuffers[step - 1];
        return BufferArea{smallerBuffer.frameBuffer, 0, 0, smallerBuffer.width, smallerBuffer.height};
    };
    auto copyBetweenSteps = [&](int fromStep, int toStep) {
        BufferArea from = getArea(fromStep), to = getArea(toStep);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from.frameBuffer);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.frameBuffer);
        glBlitFramebuffer(from.left, from.low, from.right, from.high, to.left, to.low, to.right, to.high,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
    };
    // Step 0 is the area itself. With 2 steps, the copies go from 0 to 1, 1 to 2, 2 to 1 and 1 to
    // 0.
    for (int i = 0; i < stepCount; ++i) copyBetweenSteps(i, i + 1);
    for (int i = stepCount; i > 0; --i) copyBetweenSteps(i, i - 1);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(screenBuffer));
}

}  // namespace brawl::engine
