#include "game/arena/hazards/LavaStream.h"

#include <algorithm>
#include <cmath>

#include "engine/render/ParticleSystem.h"
#include "game/arena/hazards/LavaFlow.h"

namespace brawl {

using engine::Painter;
using engine::View;

namespace {

constexpr float kPi = 3.14159265f;
constexpr float kWavePeriod = 40;        // distance after which the waves of the edge repeat, in units
constexpr float kPointDistance = 0.15f;  // distance between two points of the stream, in units
constexpr float kSurfaceHeight = 0.35f;  // average height of the waves above the position of the pool, in units

/// A point on the center line of the stream. All values are in units.
struct StreamPoint {
    float y, right;
    float radius;
    float lightRadius, lightRight;  // of the bright streak inside of the stream
};

// These lists are static, so that drawing doesn't allocate memory.
std::vector<StreamPoint> points;
std::vector<Painter::RibbonPoint> ribbon;

/// Returns a smooth value between -1 and 1 for each position along the stream. Each seed results in different waves.
float GetWave(float position, float seed) {
    constexpr float kFrequency = 2 * kPi / kWavePeriod;
    return 0.6f * std::sin(position * 14 * kFrequency + seed) + 0.4f * std::sin(position * 27 * kFrequency + seed * 3);
}

/// Returns how far waves with this speed (in units/s) have moved. The result restarts at 0 after each `kWavePeriod`.
float GetScroll(double time, float speed) { return static_cast<float>(std::fmod(time * speed, kWavePeriod)); }

/// Returns the width of a rounded end at this distance from its tip, from 0 (at the tip) to 1 (at `length` and beyond).
float GetRoundEnd(float distance, float length) { return std::sqrt(Clamp01(distance / length)); }

}  // namespace

void LavaStream::Start() {
    flow = GetComponent<LavaFlow>();
    if (splash) splashParticles = splash->GetComponentsInChildren<ParticleSystem>();
}

LavaStream::State LavaStream::GetState() const {
    if (!flow) return {};
    return {flow->startCube->get_position().y, flow->endCube->get_position().y, flow->get_dropSize(),
            pool ? pool->get_position().y + kSurfaceHeight : -1e6f, Time::get_preciseTime()};
}

void LavaStream::Update() {
    if (!pool || !splash) return;
    State state = GetState();
    splash->set_position({0, state.surface, flow->startPoint->get_position().z});
    for (const Ref<ParticleSystem>& particles : splashParticles)
        if (particles) particles->emission = state.top > state.surface && state.bottom < state.surface;
}

void LavaStream::StoreStateForInterpolation() {
    before = last;
    last = GetState();
    if (last.top > before.top) before = last;  // new lava begins to flow, so don't move the old one upwards
}

LavaStream::State LavaStream::GetInterpolatedState(const View& view) const {
    State now = GetState();
    float t = view.interpolation;
    if (t >= 1) return now;
    return {Lerp(before.top, now.top, t), Lerp(before.bottom, now.bottom, t), Lerp(before.dropSize, now.dropSize, t),
            Lerp(before.surface, now.surface, t), before.time + (now.time - before.time) * t};
}

void LavaStream::CalculatePoints(const State& state) const {
    points.clear();
    const bool flows = state.top - state.bottom > 0.05f, isConnected = state.dropSize > 0;
    const bool reachesPool = state.bottom < state.surface;
    if (!flows && !isConnected) return;

    const Vector3 mouthPosition = mouth->get_position();
    const float mouthRight = flow->startPoint->get_position().z - mouthPosition.z;
    const float fullRadius = width / 2 * (flows ? 1 : state.dropSize);
    float top = state.top, bottom = std::max(state.bottom, state.surface - 0.4f);
    if (isConnected) {
        top = mouthPosition.y;
        if (!reachesPool) bottom = std::min(bottom, top - 0.1f - 0.7f * state.dropSize);  // a hanging drop
    }
    if (!reachesPool) bottom += fullRadius;  // there, `Paint` draws a circle
    const float length = top - bottom;
    if (length <= 0) return;

    const float edgeScroll = GetScroll(state.time, 7), lightScroll = GetScroll(state.time, 9);
    const int count = std::max(4, static_cast<int>(length / kPointDistance));
    for (int i = 0; i <= count; ++i) {
        StreamPoint point{};
        const float fromTop = length * i / count, fromBottom = length - fromTop;
        point.y = top - fromTop;
        float leftWave = GetWave(point.y + edgeScroll, 0), rightWave = GetWave(point.y + edgeScroll, 2);
        point.radius = fullRadius * (1 + 0.1f * (leftWave + rightWave));
        point.right = fullRadius * 0.1f * (rightWave - leftWave);
        if (isConnected) {  // The lava comes out of the mouth as a thin neck.
            float neck = Clamp01(fromTop / std::min(1.f, length));
            neck = neck * neck * (3 - 2 * neck);
            point.radius = Lerp(0.17f * state.dropSize, point.radius, neck);
            point.right = Lerp(mouthRight, point.right, neck);
        } else {
            point.radius *= 0.1f + 0.9f * GetRoundEnd(fromTop, 1.5f);
        }
        // Above the falling end, the stream is narrower, so that the end looks like a drop.
        if (flows && !reachesPool) point.radius *= 1 - 0.25f * std::sin(Clamp01(fromBottom / 2.5f) * kPi);
        point.lightRadius = std::max(0.f, 0.18f + 0.3f * GetWave(point.y + lightScroll, 4)) * point.radius *
                            GetRoundEnd(fromTop - 0.3f, 0.8f) * GetRoundEnd(fromBottom, 0.8f);
        point.lightRight = point.right + point.radius * (0.2f * GetWave(point.y + lightScroll, 5) - 0.15f);
        points.push_back(point);
    }
}

void LavaStream::Paint(Painter& painter, const View& view) const {
    if (!flow) return;
    const State state = GetInterpolatedState(view);
    CalculatePoints(state);
    if (points.empty()) return;
    const float z = flow->startPoint->get_position().z;
    auto toPixel = [&](float y, float right) { return view.WorldToPixel({0, y, z - right}); };

    Vector2 upper = toPixel(points.front().y, 0), lower = toPixel(points.back().y, 0);
    float glowRadius = width * 1.5f * view.scale;
    Color glow = glowColor;
    glow.a *= std::max(state.dropSize, Clamp01((points.front().y - points.back().y) / 3));
    painter.DrawLine(upper, lower, glowRadius, glowRadius, {.color = glow, .softness = glowRadius * 1.5f});

    auto paintLayer = [&](const Color& layerColor, float thickness) {
        ribbon.clear();
        for (const StreamPoint& point : points)
            ribbon.push_back({toPixel(point.y, point.right - (1 - thickness) * 0.7f * point.radius),
                              point.radius * thickness * view.scale, layerColor});
        painter.DrawRibbon(ribbon, {.color = layerColor});
        for (const auto& end : {ribbon.front(), ribbon.back()})
            painter.DrawCircle(end.position, end.radius, {.color = layerColor});
    };
    paintLayer(shadeColor, 1);
    paintLayer(color, 0.84f);

    ribbon.clear();
    for (const StreamPoint& point : points) {
        Color faded = lightColor;
        faded.a *= Clamp01(point.lightRadius / 0.03f);  // otherwise a thin line would connect the streaks
        ribbon.push_back({toPixel(point.y, point.lightRight), point.lightRadius * view.scale, faded});
    }
    painter.DrawRibbon(ribbon, {.color = lightColor});
}

}  // namespace brawl
