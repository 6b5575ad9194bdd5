#pragma once

namespace brawl::engine {

/// A texture that contains the shapes of some objects without their colors. Where shapes overlap, only the most opaque
/// one counts, so that overlapping shapes have one even shadow.
class Silhouettes {
public:
    Silhouettes() = default;
    ~Silhouettes();
    Silhouettes(const Silhouettes&) = delete;
    Silhouettes& operator=(const Silhouettes&) = delete;

    void ResizeTexture(int newWidth, int newHeight);
    /// Clears the texture, and directs all following drawing commands to it. To end this, the caller must bind another
    /// frame buffer and restore the blend equation.
    void ClearAndBindFrameBuffer() const;
    unsigned get_texture() const { return texture; }
    int get_width() const { return width; }
    int get_height() const { return height; }

private:
    unsigned texture = 0, target = 0;
    int width = 0, height = 0;
};

}  // namespace brawl::engine
