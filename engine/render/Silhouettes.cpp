/*
 * Manages a texture and the frame buffer for drawing into it; `ResizeTexture` creates both, so it
 * must run before `ClearAndBindFrameBuffer`.
 */
#include "engine/render/Silhouettes.h"

#include <epoxy/gl.h>

namespace brawl::engine {

Silhouettes::~Silhouettes() {
    if (!texture) return;
    glDeleteTextures(1, &texture);
    glDeleteFramebuffers(1, &target);
}

void Silhouettes::ResizeTexture(int newWidth, int newHeight) {
    // Allocates new storage only if the size has changed, so this can be called for each frame.
    if (texture && width == newWidth && height == newHeight) return;
    width = newWidth;
    height = newHeight;
    if (!texture) {
        glGenTextures(1, &texture);
        glGenFramebuffers(1, &target);
    }
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    // Reading the texture returns black with the stored opacity.
    int swizzle[] = {GL_ZERO, GL_ZERO, GL_ZERO, GL_ALPHA};
    glTexParameteriv(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_RGBA, swizzle);
    // The default filter needs mipmaps, which this texture doesn't have.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

void Silhouettes::ClearAndBindFrameBuffer() const {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    glViewport(0, 0, width, height);
    // Otherwise an old clipping area would limit the clearing.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    // Keeps the larger value instead of adding. Opacities of 0.3 and 0.8 give 0.8 in either order.
    glBlendEquation(GL_MAX);
}

}  // namespace brawl::engine
