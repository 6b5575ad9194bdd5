#pragma once

namespace brawl::engine {

/// A picture beside the screen that takes the shapes of some things, without their colours. Where several lie over each
/// other the most opaque counts, so that they read as one.
class Silhouettes {
public:
    Silhouettes() = default;
    ~Silhouettes();
    Silhouettes(const Silhouettes&) = delete;
    Silhouettes& operator=(const Silhouettes&) = delete;

    void Resize(int width, int height);
    /// All drawing goes here, until another frame buffer is bound and the blending set back.
    void Begin() const;
    unsigned get_texture() const { return texture; }
    int get_width() const { return width; }
    int get_height() const { return height; }

private:
    unsigned texture = 0, target = 0;
    int width = 0, height = 0;
};

}  // namespace brawl::engine
