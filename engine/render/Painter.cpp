/*
 * Collects the shapes of a picture as vertices, indices and commands, and draws them with OpenGL
 * in one go. Between Begin and End, the drawing methods first call StartCommandIfNecessary, which
 * opens a new command if the program, texture, effect or clip changes, and then append triangles
 * to it. End uploads everything, draws silhouettes for the shadow and the highlight into textures,
 * and executes the commands. Edges are smoothed in the fragment shader, which calculates the
 * distance of each pixel from the shape's edge. Positions are in pixels, with y pointing upwards.
 */
#include "engine/render/Painter.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <stdexcept>
#include <string>

#include "engine/render/Texture.h"

namespace brawl::engine {

namespace {

constexpr int kShadowDownscale = 4;  // a quarter of the resolution is enough, because shadows are soft
// Widens the fading edge of the shadow's silhouettes, in pixels. An edge with softness 0 then
// fades over 1 + 0 + 5 = 6 pixels, 3 on each side, which is what GetEdgeMargin reserves.
constexpr float kShadowBlur = 5;

// `view` scales and shifts pixels to the range from -1 to 1. The third component of `local` runs
// from 0 to 1 between the two ends of a line, so that the radius can change along it. Colors are
// multiplied by their alpha here, as the blending in End requires.
constexpr const char* kVertexShader = R"(#version 330 core
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 cornerLocal;
layout(location = 2) in vec4 shape;
layout(location = 3) in vec2 cornerUv;
layout(location = 4) in vec3 cornerEdge;
layout(location = 5) in vec4 fillColor;
layout(location = 6) in vec4 rimColor;
uniform vec4 view;
out vec3 local;
out vec2 uv;
flat out vec4 core;
flat out vec3 edge;
out vec4 fill;
flat out vec4 rim;
void main() {
    gl_Position = vec4(position * view.xy + view.zw, 0, 1);
    local = vec3(cornerLocal, cornerLocal.x / max(2 * shape.x, 0.001) + 0.5);
    uv = cornerUv;
    core = shape;
    edge = cornerEdge;
    fill = vec4(fillColor.rgb * fillColor.a, fillColor.a);
    rim = vec4(rimColor.rgb * rimColor.a, rimColor.a);
}
)";

// The variables of the shader:
// - `core`: half the width and height of the shape without its radius, and the radius at both ends
// - `edge`: the width of the outline, the softness and the glow
// - `fill` and `rim`: the colors of the shape and of its outline
// - `away`: the distance from the shape's edge in pixels, negative inside
constexpr const char* kFragmentShader = R"(
in vec3 local;
in vec2 uv;
flat in vec4 core;
flat in vec3 edge;
in vec4 fill;
flat in vec4 rim;
uniform sampler2D image;
uniform float blur;
out vec4 pixel;
#if defined SURROUND
// Draws a line around the shapes in the texture. `core` is the width of the line, in fractions of the picture.
void main() {
    float near = 0;
    for (int i = 0; i < 16; ++i) {
        vec2 way = vec2(cos(i * 0.3927), sin(i * 0.3927)) * core.xy;
        near = max(near, max(texture(image, uv + way).a, texture(image, uv + way * 0.5).a));
    }
    pixel = fill * near * (1 - texture(image, uv).a);
}
#elif defined FLAT
void main() {
    pixel = fill;
#ifdef TEXTURED
    pixel *= texture(image, uv);
#endif
    pixel.a *= 1 - edge.z;
}
#else
void main() {
#ifdef DISTANCE
    float away = (0.5 - texture(image, uv).r) * core.x;
#else
    vec2 beyond = abs(local.xy) - core.xy;
    float away = length(max(beyond, 0)) + min(max(beyond.x, beyond.y), 0) - mix(core.z, core.w, clamp(local.z, 0, 1));
#endif
    float fade = 1 / (1 + edge.y + blur);
    float cover = clamp(0.5 - (away - edge.x) * fade, 0, 1);
    if (edge.y > 0) cover *= cover * (3 - 2 * cover);
    vec4 color = fill;
#ifdef TEXTURED
    color *= texture(image, uv);
#endif
    if (edge.x > 0) color = mix(rim, color, clamp(0.5 - away * fade, 0, 1));
    pixel = color * cover;
    pixel.a *= 1 - edge.z;
}
#endif
)";

unsigned CompileShader(GLenum kind, const std::string& source) {
    unsigned shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    int succeeded = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
    if (!succeeded) {
        char reason[1024] = "";
        glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
        throw std::runtime_error(std::string("can't compile a shader: ") + reason);
    }
    return shader;
}

// `define` selects a variant of the fragment shader. It comes after the #version line, which must
// be the first one, and before the code that tests it.
unsigned LinkProgram(const char* define) {
    unsigned program = glCreateProgram();
    unsigned parts[] = {
        CompileShader(GL_VERTEX_SHADER, kVertexShader),
        CompileShader(GL_FRAGMENT_SHADER, std::string("#version 330 core\n") + define + kFragmentShader)};
    for (unsigned part : parts) glAttachShader(program, part);
    glLinkProgram(program);
    for (unsigned part : parts) glDeleteShader(part);
    int succeeded = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
    if (!succeeded) throw std::runtime_error("can't link a shader program");
    return program;
}

bool HasGradient(const ShapeStyle& style) { return style.lowColor.a > 0; }

// Returns how many pixels the rectangle of a shape must extend beyond the shape's edge. This leaves room for the
// outline, the soft edge and the shadow.
float GetEdgeMargin(const ShapeStyle& style) { return style.outline + (style.softness + kShadowBlur) / 2 + 0.5f; }

Vector2 Perpendicular(Vector2 v) { return {-v.y, v.x}; }

// Rectangles that don't overlap give a size of 0 instead of a negative one: the ranges from 0 to
// 10 and from 20 to 30 have left = 20 and right = 10.
Rect Intersect(const Rect& a, const Rect& b) {
    float left = std::max(a.x, b.x), low = std::max(a.y, b.y);
    float right = std::min(a.x + a.width, b.x + b.width), top = std::min(a.y + a.height, b.y + b.height);
    return {left, low, std::max(0.f, right - left), std::max(0.f, top - low)};
}

}  // namespace

// Needs a current OpenGL context. The defines must be in the order of the values of Program, which
// are the indices of `programs`, `viewLocations` and `blurLocations`.
Painter::Painter() {
    const char* defines[Programs] = {"",
                                     "#define TEXTURED\n",
                                     "#define DISTANCE\n",
                                     "#define FLAT\n",
                                     "#define FLAT\n#define TEXTURED\n",
                                     "#define SURROUND\n"};
    for (int i = 0; i < Programs; ++i) {
        programs[i] = LinkProgram(defines[i]);
        viewLocations[i] = glGetUniformLocation(programs[i], "view");
        // Variants that don't use `blur` get the location -1, which glUniform1f ignores.
        blurLocations[i] = glGetUniformLocation(programs[i], "blur");
    }
    glGenVertexArrays(1, &vertexArray);
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    // The vertex array remembers this binding, so End doesn't bind the index buffer again.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    // Bytes are normalized, so a color value of 255 reaches the shader as 1. An attribute with
    // several numbers reads neighboring fields: `shape` starts at halfX and expects halfY, radius
    // and endRadius directly after it.
    auto setAttribute = [](unsigned location, int count, GLenum type, size_t offset) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                              reinterpret_cast<const void*>(offset));
    };
    setAttribute(0, 2, GL_FLOAT, offsetof(Vertex, x));
    setAttribute(1, 2, GL_FLOAT, offsetof(Vertex, localX));
    setAttribute(2, 4, GL_FLOAT, offsetof(Vertex, halfX));
    setAttribute(3, 2, GL_FLOAT, offsetof(Vertex, u));
    setAttribute(4, 3, GL_FLOAT, offsetof(Vertex, outline));
    setAttribute(5, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
    setAttribute(6, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, outlineColor));
}

Painter::~Painter() {
    for (unsigned program : programs) glDeleteProgram(program);
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
}

void Painter::Begin(int screenWidth, int screenHeight) {
    width = screenWidth;
    height = screenHeight;
    vertices.clear();
    indices.clear();
    commands.clear();
    clips.clear();
    effect = ShapeEffect::Plain;
}

// Shapes share a draw call only with the command directly before them, because later shapes must
// cover earlier ones. Call this before adding indices: the new command starts at the current end
// of `indices`, and the caller increases its count afterwards.
void Painter::StartCommandIfNecessary(Program program, unsigned texture) {
    Rect clip = clips.empty() ? Rect(0, 0, width, height) : clips.back();
    if (!commands.empty()) {
        const Command& last = commands.back();
        if (last.program == program && last.texture == texture && last.effect == effect && last.clip == clip) return;
    }
    commands.push_back({static_cast<uint32_t>(indices.size()), 0, texture, program, effect, clip});
}

Painter::Vertex Painter::CreateSharedVertexData(const ShapeStyle& style) const {
    Vertex vertex{};
    vertex.outline = style.outline;
    vertex.softness = style.softness;
    vertex.glow = style.glow;
    vertex.color = Pack(style.color);
    vertex.outlineColor = Pack(style.outlineColor);
    return vertex;
}

// Adds a rectangle that is larger than the shape by `margin`, so that the soft edge fits in. With
// a half width of 50 and a margin of 3, the factor is 1.06 and localX reaches 53. The limits cut
// off the rectangle below or above, in units of half the height, without changing the shape whose
// distance the shader calculates.
void Painter::AddQuad(const Vertex& baseVertex, const RotatedRect& frame, Vector2 halfSize, float margin,
                      const ShapeStyle& style, const Rect& textureArea, float lowerLimit, float upperLimit) {
    Vector2 marginFactor(halfSize.x > 0 ? 1 + margin / halfSize.x : 1, halfSize.y > 0 ? 1 + margin / halfSize.y : 1);
    uint32_t lowerColor = HasGradient(style) ? Pack(style.lowColor) : baseVertex.color;
    uint32_t firstVertex = static_cast<uint32_t>(vertices.size());
    for (Vector2 corner : {Vector2(-1, -1), Vector2(1, -1), Vector2(1, 1), Vector2(-1, 1)}) {
        Vector2 relativePosition(corner.x * marginFactor.x, Clamp(corner.y * marginFactor.y, lowerLimit, upperLimit));
        Vector2 position = frame.center + frame.right * relativePosition.x + frame.up * relativePosition.y;
        Vertex vertex = baseVertex;
        vertex.x = position.x, vertex.y = position.y;
        vertex.localX = halfSize.x * relativePosition.x, vertex.localY = halfSize.y * relativePosition.y;
        vertex.u = textureArea.x + textureArea.width * (relativePosition.x + 1) / 2;
        vertex.v = textureArea.y + textureArea.height * (relativePosition.y + 1) / 2;
        if (corner.y < 0) vertex.color = lowerColor;
        vertices.push_back(vertex);
    }
    for (uint32_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(firstVertex + corner);
    commands.back().count += 6;
}

void Painter::AddHardEdgedRect(const Rect& rect, const ShapeStyle& style, const Rect& textureArea) {
    RotatedRect frame = RotatedRect::FromRect(rect);
    AddQuad(CreateSharedVertexData(style), frame, {frame.right.x, frame.up.y}, 0, style, textureArea);
}

void Painter::FillRect(const Rect& rect, const ShapeStyle& style) {
    StartCommandIfNecessary(Flat, 0);
    AddHardEdgedRect(rect, style, {});
}

// Treats the line as a box with height 0 that is widened by the radius at its ends. A line of 100
// pixels with radius 5 gets halfX 50 and a rectangle with half size 55 by 5.
void Painter::DrawLine(Vector2 start, Vector2 end, float startRadius, float endRadius, const ShapeStyle& style) {
    StartCommandIfNecessary(Shape, 0);
    Vertex baseVertex = CreateSharedVertexData(style);
    Vector2 difference = end - start;
    float length = difference.get_magnitude();
    // A line without length still needs some direction, and becomes a round dot.
    Vector2 direction = length > 0 ? difference / length : Vector2(1, 0);
    float radius = std::max(startRadius, endRadius);
    baseVertex.halfX = length / 2;
    baseVertex.radius = startRadius;
    baseVertex.endRadius = endRadius;
    Vector2 halfSize(length / 2 + radius, radius);
    AddQuad(baseVertex, {(start + end) / 2, direction * halfSize.x, Perpendicular(direction) * halfSize.y}, halfSize,
            GetEdgeMargin(style), style, {});
}

Painter::Vertex Painter::CreateSharedBoxVertexData(const RotatedRect& frame, float cornerRadius,
                                                   const ShapeStyle& style) const {
    Vertex base = CreateSharedVertexData(style);
    Vector2 half(frame.right.get_magnitude(), frame.up.get_magnitude());
    // The radius is taken out of the box and added again by the shader. A box of 40 by 20 pixels
    // with a huge radius gets radius 10, halfX 10 and halfY 0, so its short sides are half
    // circles.
    base.radius = base.endRadius = std::min({cornerRadius, half.x, half.y});
    base.halfX = half.x - base.radius;
    base.halfY = half.y - base.radius;
    return base;
}

void Painter::DrawBox(const RotatedRect& frame, float cornerRadius, const ShapeStyle& style) {
    StartCommandIfNecessary(Shape, 0);
    Vector2 half(frame.right.get_magnitude(), frame.up.get_magnitude());
    AddQuad(CreateSharedBoxVertexData(frame, cornerRadius, style), frame, half, GetEdgeMargin(style), style, {});
}

// Paints the same box twice, each time cut off at the height where the layer begins. Both
// rectangles keep the full shape, so the layer follows the rounded corners.
void Painter::DrawBoxWithTopLayer(const RotatedRect& frame, float cornerRadius, const ShapeStyle& style,
                                  float layerHeight, Color layerColor) {
    StartCommandIfNecessary(Shape, 0);
    Vector2 halfSize(frame.right.get_magnitude(), frame.up.get_magnitude());
    // Goes from -1 at the lower edge to 1 at the upper one: a layer of 10 pixels on a box with
    // half height 20 starts at 1 - 10 / 20 = 0.5. A layer higher than the box covers all of it.
    float layerStart = halfSize.y > 0 ? Clamp(1 - layerHeight / halfSize.y, -1, 1) : 1;
    AddQuad(CreateSharedBoxVertexData(frame, cornerRadius, style), frame, halfSize, GetEdgeMargin(style), style, {},
            -1e6f, layerStart);
    ShapeStyle layerStyle = style;
    layerStyle.color = layerColor;
    layerStyle.lowColor = {0, 0, 0, 0};
    AddQuad(CreateSharedBoxVertexData(frame, cornerRadius, layerStyle), frame, halfSize, GetEdgeMargin(style),
            layerStyle, {}, layerStart);
}

void Painter::DrawPicture(const RotatedRect& frame, const Texture& texture, const Rect& textureArea,
                          const ShapeStyle& style, float cornerRadius) {
    StartCommandIfNecessary(Textured, texture.get_handle());
    Vector2 half(frame.right.get_magnitude(), frame.up.get_magnitude());
    AddQuad(CreateSharedBoxVertexData(frame, cornerRadius, style), frame, half, GetEdgeMargin(style), style,
            textureArea);
}

// Splits the picture into three by three pieces. The corners keep their size, while the pieces
// between them are stretched. `borderWidths` contains the left, lower, right and upper border, in
// pixels of the texture.
void Painter::DrawNineSlice(const Rect& rect, const Texture& texture, const Rect& part, Vector4 borderWidths,
                            float borderScale, const ShapeStyle& style) {
    StartCommandIfNecessary(FlatTextured, texture.get_handle());
    Vector2 size(texture.get_width(), texture.get_height());
    // If the borders need more room than the rectangle has, they shrink: two borders of 30 pixels
    // in a width of 40 get the factor 40 / 60, so each is 20 pixels wide and nothing is left for
    // the middle column.
    float shrinkX = std::min(1.f, rect.width / std::max(1.f, (borderWidths.x + borderWidths.z) * borderScale));
    float shrinkY = std::min(1.f, rect.height / std::max(1.f, (borderWidths.y + borderWidths.w) * borderScale));
    float xs[] = {rect.x, rect.x + borderWidths.x * borderScale * shrinkX,
                  rect.x + rect.width - borderWidths.z * borderScale * shrinkX, rect.x + rect.width};
    float ys[] = {rect.y, rect.y + borderWidths.y * borderScale * shrinkY,
                  rect.y + rect.height - borderWidths.w * borderScale * shrinkY, rect.y + rect.height};
    float us[] = {part.x, part.x + borderWidths.x, part.x + part.width - borderWidths.z, part.x + part.width};
    float vs[] = {part.y, part.y + borderWidths.y, part.y + part.height - borderWidths.w, part.y + part.height};
    for (float& u : us) u /= size.x;
    for (float& v : vs) v /= size.y;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            Rect piece(xs[column], ys[row], xs[column + 1] - xs[column], ys[row + 1] - ys[row]);
            if (piece.width <= 0 || piece.height <= 0) continue;
            AddHardEdgedRect(piece, style, {us[column], vs[row], us[column + 1] - us[column], vs[row + 1] - vs[row]});
        }
}

// The texture contains distances, where 0.5 is the edge and larger values are inside. With a range
// of 8 pixels, a value of 0.75 means (0.5 - 0.75) * 8 = -2, so 2 pixels inside. There is no
// margin, so an outline must fit into the frame.
void Painter::DrawGlyph(const RotatedRect& frame, unsigned texture, const Rect& textureArea, float distanceRange,
                        const ShapeStyle& style) {
    StartCommandIfNecessary(Distance, texture);
    Vertex baseVertex = CreateSharedVertexData(style);
    // For characters, the shader reads the range of distances from this field.
    baseVertex.halfX = distanceRange;
    AddQuad(baseVertex, frame, {frame.right.get_magnitude(), frame.up.get_magnitude()}, 0, style, textureArea);
}

void Painter::DrawPolygon(std::span<const Vector2> corners, std::span<const uint32_t> triangles,
                          const ShapeStyle& style) {
    size_t count = corners.size();
    if (count < 3) return;
    StartCommandIfNecessary(Shape, 0);

    // The sum is twice the area, positive if the corners run counterclockwise and negative if they
    // run clockwise. Its sign tells which side of an edge is outside.
    float area = 0, low = corners[0].y, high = low;
    for (size_t i = 0; i < count; ++i) {
        Vector2 a = corners[i], b = corners[(i + 1) % count];
        area += a.x * b.y - a.y * b.x;
        low = std::min(low, a.y), high = std::max(high, a.y);
    }
    // Calculate a vector for each corner that points outwards. It is long enough that the corner's two sides move by 1
    // pixel if the corner moves by this vector.
    normals.clear();
    for (size_t i = 0; i < count; ++i) {
        Vector2 before = (corners[i] - corners[(i + count - 1) % count]).get_normalized();
        Vector2 after = (corners[(i + 1) % count] - corners[i]).get_normalized();
        Vector2 sum = before + after;
        Vector2 outward = -Perpendicular(sum) * (area < 0 ? -1.f : 1.f);
        float length = outward.get_magnitude();
        // For a right angle, `outward` is for example (1, -1) with a squared length of 2, so the
        // vector stays (1, -1) and both sides move by 1 pixel. A length of 0.2 would already give
        // a vector of 10 pixels, so sharper corners use the direction across one side instead,
        // which avoids long spikes.
        normals.push_back(length > 0.2f ? outward * (2 / (length * length)) : -Perpendicular(before));
    }

    // Create two vertices for each corner, one inside and one outside of the edge. Each contains its distance from the
    // edge: the shader calculates `localX - halfX`, so that `kFar` has no effect on the result. The polygon inside the
    // inner vertices is filled with `triangles`.
    constexpr float kFar = 1e4f;
    float inner = -style.softness / 2 - 1, outer = GetEdgeMargin(style);
    Vertex base = CreateSharedVertexData(style);
    base.halfX = base.halfY = kFar;
    uint32_t first = static_cast<uint32_t>(vertices.size());
    for (size_t i = 0; i < count; ++i)
        for (float distance : {inner, outer}) {
            Vertex vertex = base;
            Vector2 position = corners[i] + normals[i] * distance;
            vertex.x = position.x, vertex.y = position.y;
            vertex.localX = kFar + distance;
            // Corners can be at any height, so each gets its own mixture. The minimum of 0.001
            // prevents a division by zero for a flat polygon.
            if (HasGradient(style))
                vertex.color =
                    Pack(Lerp(style.lowColor, style.color, (position.y - low) / std::max(high - low, 0.001f)));
            vertices.push_back(vertex);
        }
    for (uint32_t corner : triangles) indices.push_back(first + corner * 2);
    // Adds a strip of two triangles along each side. The modulo connects the last corner with the
    // first one.
    for (uint32_t i = 0; i < count; ++i) {
        uint32_t a = first + i * 2, b = first + (i + 1) % static_cast<uint32_t>(count) * 2;
        for (uint32_t corner : {a, a + 1, b + 1, a, b + 1, b}) indices.push_back(corner);
    }
    commands.back().count += static_cast<uint32_t>(triangles.size() + count * 6);
}

// Draws a band through the points, each with its own radius and color. Neighboring sections share
// their vertices, so unlike separate lines they have no round ends that overlap. Fewer than two
// points draw nothing.
void Painter::DrawRibbon(std::span<const RibbonPoint> points, const ShapeStyle& style) {
    if (points.size() < 2) return;
    StartCommandIfNecessary(Shape, 0);
    constexpr float kFar = 1e4f;
    float margin = GetEdgeMargin(style);
    Vertex vertex = CreateSharedVertexData(style);
    vertex.halfX = vertex.halfY = kFar;
    uint32_t first = static_cast<uint32_t>(vertices.size());
    for (size_t i = 0; i < points.size(); ++i) {
        const RibbonPoint& point = points[i];
        // The direction goes from the previous to the next point, so the band turns evenly at a
        // corner. The first and last points use their only neighbor.
        Vector2 along = points[std::min(i + 1, points.size() - 1)].position - points[i ? i - 1 : 0].position;
        Vector2 across = Perpendicular(along.get_normalized()) * (point.radius + margin);
        vertex.color = Pack(point.color);
        for (float side : {-1.f, 0.f, 1.f}) {
            Vector2 position = point.position + across * side;
            vertex.x = position.x, vertex.y = position.y;
            // The distance is -radius in the center and `margin` at both sides. With radius 10 and
            // margin 3, it rises from -10 to 3 over 13 pixels and is 0 exactly 10 pixels from the
            // center.
            vertex.localX = kFar + (side == 0 ? -point.radius : margin);
            vertices.push_back(vertex);
        }
    }
    for (uint32_t i = 0; i + 1 < points.size(); ++i)
        for (uint32_t side : {0, 1}) {
            uint32_t a = first + i * 3 + side, b = a + 3;
            for (uint32_t corner : {a, a + 1, b + 1, a, b + 1, b}) indices.push_back(corner);
        }
    commands.back().count += static_cast<uint32_t>((points.size() - 1) * 12);
}

// The colors of the corners are already packed. The style fields stay 0, so there is no glow, and
// the edges are not smoothed.
void Painter::DrawTriangles(std::span<const Corner> corners, std::span<const uint32_t> triangles,
                            const Texture* texture) {
    StartCommandIfNecessary(texture ? FlatTextured : Flat, texture ? texture->get_handle() : 0);
    Vertex vertex{};
    uint32_t first = static_cast<uint32_t>(vertices.size());
    for (const Corner& corner : corners) {
        vertex.x = corner.position.x, vertex.y = corner.position.y;
        vertex.u = corner.texturePosition.x, vertex.v = corner.texturePosition.y;
        vertex.color = corner.color;
        vertices.push_back(vertex);
    }
    for (uint32_t corner : triangles) indices.push_back(first + corner);
    commands.back().count += static_cast<uint32_t>(triangles.size());
}

// Limits the new clip to the current one, so nested clips can only get smaller. PopClip must not
// be called without a matching PushClip.
void Painter::PushClip(const Rect& rect) {
    clips.push_back(Intersect(rect, clips.empty() ? Rect(0, 0, width, height) : clips.back()));
}

void Painter::PopClip() { clips.pop_back(); }

bool Painter::IsVisible(const RotatedRect& frame, float margin) const {
    Rect clip = clips.empty() ? Rect(0, 0, width, height) : clips.back();
    // Half the size of the upright rectangle around the rotated one: axes of (3, 4) and (-4, 3)
    // reach 3 + 4 = 7 pixels to each side, plus the margin.
    Vector2 extent(std::abs(frame.right.x) + std::abs(frame.up.x) + margin,
                   std::abs(frame.right.y) + std::abs(frame.up.y) + margin);
    return clip.width > 0 && clip.height > 0 && frame.center.x + extent.x > clip.x &&
           frame.center.x - extent.x < clip.x + clip.width && frame.center.y + extent.y > clip.y &&
           frame.center.y - extent.y < clip.y + clip.height;
}

bool Painter::HasShapesWithEffect(ShapeEffect wantedEffect) const {
    return std::any_of(commands.begin(), commands.end(), [=](const Command& c) { return c.effect == wantedEffect; });
}

Rect Painter::GetAreaOfShapes(ShapeEffect wantedEffect, Vector2 offset, float margin) const {
    Vector2 low(width, height), high;
    for (const Command& command : commands) {
        if (command.effect != wantedEffect) continue;
        for (uint32_t i = command.firstIndex; i < command.firstIndex + command.count; ++i) {
            const Vertex& vertex = vertices[indices[i]];
            low = {std::min(low.x, vertex.x), std::min(low.y, vertex.y)};
            high = {std::max(high.x, vertex.x), std::max(high.y, vertex.y)};
        }
    }
    return Intersect({low.x + offset.x - margin, low.y + offset.y - margin, high.x - low.x + 2 * margin,
                      high.y - low.y + 2 * margin},
                     Rect(0, 0, width, height));
}

// Completes the picture in a fixed order: the overlays are added, all vertices are uploaded, the
// silhouettes are drawn into textures, and then the commands are drawn to the target. Nothing may
// be added after the upload, because the buffers wouldn't contain it.
void Painter::End(const Shadow& shadow, const Highlight& highlight) {
    drawCalls = 0;
    if (vertices.empty()) return;
    bool hasShadow = shadow.strength > 0 && HasShapesWithEffect(ShapeEffect::Caster);
    bool hasHighlight = highlight.width > 0 && HasShapesWithEffect(ShapeEffect::Highlighted);
    // The shadow is drawn just before the first caster, so it falls on the commands before that,
    // while everything later is drawn over it.
    size_t count = commands.size(), firstCaster = 0;
    while (firstCaster < count && commands[firstCaster].effect != ShapeEffect::Caster) ++firstCaster;

    // Add one command each for the shadow and for the highlight. They draw a texture with silhouettes over the screen.
    // Both are at the end of the list, although the shadow is drawn earlier.
    effect = ShapeEffect::Plain;
    auto addOverlay = [&](Program program, const Silhouettes& shapes, const Rect& area, const ShapeStyle& style,
                          Vector2 lineWidth) {
        StartCommandIfNecessary(program, shapes.get_texture());
        RotatedRect frame = RotatedRect::FromRect(area);
        Vertex base = CreateSharedVertexData(style);
        // The SURROUND shader reads the width of the line from these fields, which otherwise
        // contain half the size of a shape.
        base.halfX = lineWidth.x, base.halfY = lineWidth.y;
        AddQuad(base, frame, {frame.right.x, frame.up.y}, 0, style,
                {area.x / width, area.y / height, area.width / width, area.height / height});
    };
    if (hasShadow) {
        casters.ResizeTexture(width / kShadowDownscale, height / kShadowDownscale);
        // White with this alpha becomes the same factor for all four channels, so the strength
        // fades the silhouettes evenly.
        addOverlay(FlatTextured, casters, GetAreaOfShapes(ShapeEffect::Caster, shadow.offset, 0),
                   {.color = {1, 1, 1, shadow.strength}}, {});
    }
    if (hasHighlight) {
        highlighted.ResizeTexture(width, height);
        addOverlay(Surround, highlighted, GetAreaOfShapes(ShapeEffect::Highlighted, {}, highlight.width),
                   {.color = highlight.color}, {highlight.width / width, highlight.width / height});
    }

    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBufferData(GL_ARRAY_BUFFER, vertices.size() * sizeof(Vertex), vertices.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size() * sizeof(uint32_t), indices.data(), GL_STREAM_DRAW);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    // Colors are already multiplied by alpha. For glow, the shader lowers only the alpha: with
    // glow 1 it is 0, so the background stays and the color is added to it.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);

    // The caller may have bound another frame buffer than the screen, so it is remembered while
    // the silhouettes are drawn.
    int target;
    glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
    if (hasShadow) {
        casters.ClearAndBindFrameBuffer();
        DrawSilhouettes(ShapeEffect::Caster, shadow.offset, kShadowBlur);
    }
    if (hasHighlight) {
        highlighted.ClearAndBindFrameBuffer();
        DrawSilhouettes(ShapeEffect::Highlighted, {}, 0);
    }
    glBlendEquation(GL_FUNC_ADD);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target);
    glViewport(0, 0, width, height);
    glEnable(GL_SCISSOR_TEST);
    ExecuteCommands(0, firstCaster);
    if (hasShadow) ExecuteCommands(count, count + 1);
    ExecuteCommands(firstCaster, count);
    // The highlight was added last, whether there is a shadow or not.
    if (hasHighlight) ExecuteCommands(commands.size() - 1, commands.size());
    glDisable(GL_SCISSOR_TEST);
}

// Ignores the clips of the commands. Positions are converted to the range from -1 to 1, so the
// same vertices fit a texture with a lower resolution.
void Painter::DrawSilhouettes(ShapeEffect wantedEffect, Vector2 offset, float blur) {
    for (const Command& command : commands)
        if (command.effect == wantedEffect) ExecuteCommand(command, offset, blur);
}

void Painter::ExecuteCommands(size_t firstCommand, size_t endCommand) {
    for (size_t i = firstCommand; i < endCommand; ++i) {
        // This is a copy, because merging increases its count. Consecutive commands have
        // consecutive indices, so adding up the counts is enough.
        Command command = commands[i];
        // These shapes are drawn only as silhouettes, and the overlay adds the line around them.
        if (command.effect == ShapeEffect::Highlighted) continue;
        // Merge this command with the following ones if they differ only in their effect. The effect no longer matters
        // here.
        for (; i + 1 < endCommand && commands[i + 1].program == command.program &&
               commands[i + 1].texture == command.texture && commands[i + 1].clip == command.clip &&
               commands[i + 1].effect != ShapeEffect::Highlighted;
             ++i)
            command.count += commands[i + 1].count;
        // Rounds both edges instead of the width, so that neighboring clips meet: a clip from 10.4
        // to 20.6 covers the pixels from 10 to 21, and the next one starts at 21.
        int left = std::lround(command.clip.x), low = std::lround(command.clip.y);
        glScissor(left, low, std::lround(command.clip.x + command.clip.width) - left,
                  std::lround(command.clip.y + command.clip.height) - low);
        ExecuteCommand(command, {}, 0);
    }
}

void Painter::ExecuteCommand(const Command& command, Vector2 offset, float blur) {
    Vector2 scale(2.f / width, 2.f / height);
    glUseProgram(programs[command.program]);
    // With a width of 1920, x = 960 becomes 960 * 2 / 1920 - 1 = 0, the center. The offset is in
    // pixels, too.
    glUniform4f(viewLocations[command.program], scale.x, scale.y, offset.x * scale.x - 1, offset.y * scale.y - 1);
    glUniform1f(blurLocations[command.program], blur);
    if (command.texture) glBindTexture(GL_TEXTURE_2D, command.texture);
    glDrawElements(GL_TRIANGLES, command.count, GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(size_t(command.firstIndex) * sizeof(uint32_t)));
    ++drawCalls;
}

}  // namespace brawl::engine
