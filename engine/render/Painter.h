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

/// The colors and edges of a shape. All widths are in pixels.
struct ShapeStyle {
    Color color;
    Color lowColor{0, 0, 0, 0};  ///< color at the lower edge, for a gradient; transparent: no gradient
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;   ///< width of the line around the shape
    float softness = 0;  ///< the edge fades out over this width
    float glow = 0;      ///< 0 covers the background, 1 only adds light to it
};

/// A rectangle that can be rotated. `right` and `up` are the vectors from its center to the middle of its right and
/// upper sides.
struct RotatedRect {
    Vector2 center, right, up;

    static RotatedRect FromRect(const Rect& rect) {
        Vector2 half(rect.width / 2, rect.height / 2);
        return {Vector2(rect.x, rect.y) + half, {half.x, 0}, {0, half.y}};
    }
};

/// The shadow that shapes cast on everything behind them.
struct Shadow {
    Vector2 offset;
    float strength = 0;  ///< 0: no shadow
};

/// A line around highlighted shapes, which is drawn over everything else.
struct Highlight {
    Color color;
    float width = 0;  ///< pixels
};

/// Collects two-dimensional shapes, and draws them in the same order with a few calls to the graphics driver. Positions
/// are in pixels from the lower left corner. The shaders calculate the distance of each pixel from the edge of its
/// shape. This gives smooth edges, outlines and soft shadows without multisampling.
class Painter {
public:
    Painter();
    ~Painter();
    Painter(const Painter&) = delete;
    Painter& operator=(const Painter&) = delete;

    void Begin(int screenWidth, int screenHeight);

    /// Fills a rectangle with hard edges. This is the fastest way to cover a large area.
    void FillRect(const Rect& rect, const ShapeStyle& style);
    /// Draws a line with round ends. The two ends can have a different radius.
    void DrawLine(Vector2 start, Vector2 end, float startRadius, float endRadius, const ShapeStyle& style);
    void DrawCircle(Vector2 center, float radius, const ShapeStyle& style) {
        DrawLine(center, center, radius, radius, style);
    }
    void DrawBox(const RotatedRect& frame, float cornerRadius, const ShapeStyle& style);
    /// Draws a box whose upper part has another color, for example earth with grass. `layerHeight` is the height of the
    /// upper part in pixels.
    void DrawBoxWithTopLayer(const RotatedRect& frame, float cornerRadius, const ShapeStyle& style, float layerHeight,
                             Color layerColor);
    /// Draws a polygon. `triangles` contains three corner indexes for each triangle, as calculated by `Triangulate`.
    void DrawPolygon(std::span<const Vector2> corners, std::span<const uint32_t> triangles, const ShapeStyle& style);
    struct RibbonPoint {
        Vector2 position;
        float radius;
        Color color;
    };
    /// Draws a band through several points, whose width and color change from point to point. Its sections don't
    /// overlap, so a transparent ribbon has no darker spots at its points, as a series of lines would have.
    void DrawRibbon(std::span<const RibbonPoint> points, const ShapeStyle& style);
    struct Corner {
        Vector2 position, texturePosition;  ///< position on the screen in pixels, and in the texture from 0 to 1
        uint32_t color;                     ///< as returned by `Pack`
    };
    /// Converts a color to four bytes, with red in the lowest one.
    static uint32_t Pack(const Color& color) {
        auto byte = [](float value) { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5f); };
        return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
    }
    /// Draws triangles with hard edges and a color for each corner. `texture` may be null.
    void DrawTriangles(std::span<const Corner> corners, std::span<const uint32_t> triangles, const Texture* texture);
    /// Draws a part of a texture. `textureArea` is in fractions of the texture's size, from its lower left corner.
    void DrawPicture(const RotatedRect& frame, const Texture& texture, const Rect& textureArea, const ShapeStyle& style,
                     float cornerRadius = 0);
    /// Draws a part of a texture. Its borders keep their width while its center is stretched. `borderWidths` contains
    /// the widths of the left, lower, right and upper border. They are multiplied by `borderScale`. `borderWidths` and
    /// `part` are in pixels of the texture.
    void DrawNineSlice(const Rect& rect, const Texture& texture, const Rect& part, Vector4 borderWidths,
                       float borderScale, const ShapeStyle& style);
    /// Draws a character from a font texture. The texture contains the distances from the character's edge.
    /// `distanceRange` is the difference between the greatest and the smallest distance, in pixels on the screen.
    void DrawGlyph(const RotatedRect& frame, unsigned texture, const Rect& textureArea, float distanceRange,
                   const ShapeStyle& style);

    /// Limits drawing to a rectangle until the matching call of `PopClip`. Nested rectangles limit it to their
    /// intersection.
    void PushClip(const Rect& rect);
    void PopClip();
    /// Returns whether a part of this rectangle is inside the current clip rectangle. `margin` enlarges the rectangle
    /// on all sides, in pixels.
    bool IsVisible(const RotatedRect& frame, float margin) const;

    enum class ShapeEffect : uint8_t {
        Plain,
        Caster,      ///< casts a shadow on everything that was drawn before the first caster
        Highlighted  ///< only a line around the shape is drawn
    };
    /// Sets the effect of all shapes that are added from now on.
    void SetShapeEffect(ShapeEffect newEffect) { effect = newEffect; }

    /// Draws all collected shapes into the bound frame buffer.
    void End(const Shadow& shadow = {}, const Highlight& highlight = {});
    int get_drawCalls() const { return drawCalls; }

private:
    /// The shader programs. `Shape`, `Textured` and `Distance` draw smooth edges; `Distance` is for characters from a
    /// font texture. `Flat` and `FlatTextured` draw hard edges. `Surround` draws a line around silhouettes.
    enum Program : uint8_t { Shape, Textured, Distance, Flat, FlatTextured, Surround, Programs };
    struct Vertex {
        float x, y;
        float localX, localY;  // position relative to the center of the shape, in pixels
        float halfX, halfY;    // half the size of the shape without its radius
        float radius, endRadius;
        float u, v;
        float outline, softness, glow;
        uint32_t color, outlineColor;
    };
    struct Command {
        uint32_t firstIndex, count;
        unsigned texture;
        Program program;
        ShapeEffect effect;
        Rect clip;
    };

    void StartCommandIfNecessary(Program program, unsigned texture);
    Vertex CreateSharedVertexData(const ShapeStyle& style) const;
    /// Adds a rectangle. `lowerLimit` and `upperLimit` limit it vertically, from -1 (lower edge) to 1 (upper edge).
    void AddQuad(const Vertex& baseVertex, const RotatedRect& frame, Vector2 halfSize, float margin,
                 const ShapeStyle& style, const Rect& textureArea, float lowerLimit = -1e6f, float upperLimit = 1e6f);
    Vertex CreateSharedBoxVertexData(const RotatedRect& frame, float cornerRadius, const ShapeStyle& style) const;
    /// Draws a range of commands on the screen. Highlighted shapes are skipped.
    void ExecuteCommands(size_t firstCommand, size_t endCommand);
    /// Draws only the shapes with this effect, to get their silhouettes.
    void DrawSilhouettes(ShapeEffect wantedEffect, Vector2 offset, float blur);
    void ExecuteCommand(const Command& command, Vector2 offset, float blur);
    void AddHardEdgedRect(const Rect& rect, const ShapeStyle& style, const Rect& textureArea);
    bool HasShapesWithEffect(ShapeEffect wantedEffect) const;
    /// Returns the rectangle around all shapes with this effect.
    Rect GetAreaOfShapes(ShapeEffect wantedEffect, Vector2 offset, float margin) const;

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Command> commands;
    std::vector<Rect> clips;
    std::vector<Vector2> normals;  // temporary list for drawing polygons
    int width = 0, height = 0;
    ShapeEffect effect = ShapeEffect::Plain;
    int drawCalls = 0;

    unsigned programs[Programs] = {}, viewLocations[Programs] = {}, blurLocations[Programs] = {};
    unsigned vertexArray = 0, vertexBuffer = 0, indexBuffer = 0;
    Silhouettes casters, highlighted;
};

}  // namespace brawl::engine
