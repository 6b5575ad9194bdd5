#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/render/Silhouettes.h"
#include "engine/types/Ref.h"
#include "engine/types/Vector.h"

namespace brawl::engine {

class Font;
class Texture;

/// How a shape is filled. Widths are in pixels.
struct Look {
    Color color;
    Color lowColor{0, 0, 0, 0};  ///< at the lower edge, for a gradient; transparent black means "the same"
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;   ///< around the shape
    float softness = 0;  ///< the edge fades over this width
    float glow = 0;      ///< 0 covers what lies behind, 1 only adds light to it
};

/// A rectangle that may be turned: its centre, and the way from there to the middle of its right and upper sides.
struct Frame {
    Vector2 centre, right, up;

    static Frame Of(const Rect& rect) {
        Vector2 half(rect.width / 2, rect.height / 2);
        return {Vector2(rect.x, rect.y) + half, {half.x, 0}, {0, half.y}};
    }
};

/// What shapes throw on everything behind them.
struct Shadow {
    Vector2 offset;
    float strength = 0;  ///< 0 = none
};

/// A line around things, over everything else.
struct Highlight {
    Color color;
    float width = 0;  ///< pixels
};

/// Collects flat shapes and draws them in a few calls, in the order they came. Positions are pixels from the lower left
/// corner. Each pixel knows its distance from the shape's edge: that gives smooth edges, outlines and soft shadows
/// without multisampling.
class Painter {
public:
    Painter();
    ~Painter();
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    void Begin(int width, int height);

    /// With hard edges: the cheapest way to cover much of the screen.
    void Fill(const Rect& rect, const Look& look);
    /// With round ends; the radius may change on the way.
    void Line(Vector2 from, Vector2 to, float fromRadius, float toRadius, const Look& look);
    void Circle(Vector2 centre, float radius, const Look& look) { Line(centre, centre, radius, radius, look); }
    void Box(const Frame& frame, float cornerRadius, const Look& look);
    /// The upper part of the box, down to a height in pixels, has a colour of its own: grass on earth.
    void LayeredBox(const Frame& frame, float cornerRadius, const Look& look, float layer, Color layerColor);
    /// Any simple outline, against the clock, with its triangles. `corners` may be mirrored.
    void Polygon(std::span<const Vector2> corners, std::span<const uint32_t> triangles, const Look& look);
    /// A band through points that fades from one to the next. Unlike lines, it covers each place only once.
    struct Knot {
        Vector2 place;
        float radius;
        Color color;
    };
    void Ribbon(std::span<const Knot> knots, const Look& look);
    struct Corner {
        Vector2 place, part;  ///< on the screen, and in the texture
        uint32_t color;       ///< see `Pack`
    };
    /// Four bytes, red in the lowest.
    static uint32_t Pack(const Color& color) {
        auto byte = [](float value) { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5f); };
        return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
    }
    /// Triangles with a colour for each corner and hard edges.
    void Triangles(std::span<const Corner> corners, std::span<const uint32_t> triangles, const Texture* texture);
    /// `part` of the texture, in fractions from its lower left corner.
    void Picture(const Frame& frame, const Texture& texture, const Rect& part, const Look& look,
                 float cornerRadius = 0);
    /// Borders (left, lower, right, upper, in pixels of the texture) keep their size times `scale`.
    /// `part` is in pixels of the texture, too.
    void NineSlice(const Rect& rect, const Texture& texture, const Rect& part, Vector4 border, float scale,
                   const Look& look);
    /// A character from a distance texture; `range` is how many pixels the texture's values span.
    void Glyph(const Frame& frame, unsigned texture, const Rect& part, float range, const Look& look);

    /// Only what lies within is drawn from now on, until the matching call. Rectangles inside each other are cut.
    void PushClip(const Rect& rect);
    void PopClip();
    /// Whether some of a rectangle, with a margin in pixels around it, lies within.
    bool IsSeen(const Frame& frame, float margin) const;

    enum class Role : uint8_t {
        Plain,
        Caster,      ///< throws a shadow on everything drawn before the first caster
        Highlighted  ///< isn't drawn itself, only the line around it
    };
    /// Of all shapes from now on.
    void SetRole(Role to) { role = to; }

    /// Draws everything into the bound frame buffer.
    void End(const Shadow& shadow = {}, const Highlight& highlight = {});
    int get_drawCalls() const { return drawCalls; }

private:
    enum Program : uint8_t { Shape, Textured, Distance, Flat, FlatTextured, Surround, Programs };
    struct Vertex {
        float x, y;
        float localX, localY;  // from the shape's middle, in pixels
        float halfX, halfY;    // of the core that the radius is laid around
        float radius, endRadius;
        float u, v;
        float outline, softness, glow;
        uint32_t color, outlineColor;
    };
    struct Command {
        uint32_t firstIndex, count;
        unsigned texture;
        Program program;
        Role role;
        Rect clip;
    };

    void Use(Program program, unsigned texture);
    Vertex Prepare(const Look& look) const;
    /// `from` and `to` cut it at fractions of its height, -1 to 1.
    void Quad(const Vertex& base, const Frame& frame, Vector2 half, float margin, const Look& look, const Rect& part,
              float from = -1e6f, float to = 1e6f);
    Vertex PrepareBox(const Frame& frame, float cornerRadius, const Look& look) const;
    /// What the screen shows, or only the shapes of one role.
    void DrawCommands(size_t from, size_t to);
    void DrawShapes(Role of, Vector2 offset, float blur);
    void DrawCommand(const Command& command, Vector2 offset, float blur);
    void Patch(const Rect& rect, const Look& look, const Rect& part);
    bool Has(Role wanted) const;
    /// The rectangle around all shapes of a role.
    Rect AreaOf(Role wanted, Vector2 offset, float margin) const;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Command> commands;
    std::vector<Rect> clips;
    std::vector<Vector2> normals;  // reused by Polygon
    int width = 0, height = 0;
    Role role = Role::Plain;
    int drawCalls = 0;

    unsigned programs[Programs] = {}, viewPlaces[Programs] = {}, blurPlaces[Programs] = {};
    unsigned vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    Silhouettes casters, highlighted;
};

}  // namespace brawl::engine
