#include "engine/render/Blur.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <vector>

namespace brawl::engine {

namespace {

struct Level {
    int width = 0, height = 0;
    unsigned target = 0, texture = 0;

    void Fit(int toWidth, int toHeight) {
        if (toWidth == width && toHeight == height) return;
        width = toWidth;
        height = toHeight;
        if (!target) {
            glGenFramebuffers(1, &target);
            glGenRenderbuffers(1, &texture);
        }
        glBindRenderbuffer(GL_RENDERBUFFER, texture);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
        glBindFramebuffer(GL_FRAMEBUFFER, target);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, texture);
    }
};

}  // namespace

// Copies the picture to smaller and smaller buffers, and then back to its full size. The linear filter of each copy
// mixes neighboring pixels. This is good enough for a blurred picture behind a menu.
void Blur(const Rect& pixels, int steps) {
    static std::vector<Level> levels;
    int screen;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &screen);
    glDisable(GL_SCISSOR_TEST);
    int left = static_cast<int>(pixels.x), low = static_cast<int>(pixels.y);
    int width = static_cast<int>(pixels.width), height = static_cast<int>(pixels.height);
    // The smallest buffer has one pixel.
    steps = std::min(steps, static_cast<int>(std::bit_width(unsigned(std::max(width, height)))));
    if (levels.size() < static_cast<size_t>(steps)) levels.resize(steps);
    for (int i = 0; i < steps; ++i) levels[i].Fit(std::max(1, width >> (i + 1)), std::max(1, height >> (i + 1)));

    struct Place {
        unsigned target;
        int left, low, right, high;
    };
    auto place = [&](int step) {
        if (step == 0) return Place{static_cast<unsigned>(screen), left, low, left + width, low + height};
        const Level& level = levels[step - 1];
        return Place{level.target, 0, 0, level.width, level.height};
    };
    auto copy = [&](int fromStep, int toStep) {
        Place from = place(fromStep), to = place(toStep);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from.target);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.target);
        glBlitFramebuffer(from.left, from.low, from.right, from.high, to.left, to.low, to.right, to.high,
                          GL_COLOR_BUFFER_BIT, GL_LINEAR);
    };
    for (int i = 0; i < steps; ++i) copy(i, i + 1);
    for (int i = steps; i > 0; --i) copy(i, i - 1);
    glBindFramebuffer(GL_FRAMEBUFFER, static_cast<unsigned>(screen));
}

}  // namespace brawl::engine
