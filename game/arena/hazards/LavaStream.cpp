#include "game/arena/hazards/LavaStream.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/hazards/LavaFlow.h"

namespace brawl {

using engine::Painter;
using engine::View;

namespace {

constexpr float kPi = 3.14159265f;
constexpr float kWavePeriod = 40;        // distance after which the waves of the edge repeat, in units
constexpr float kPointDistance = 0.07f;  // distance between two points of a strand, in units
constexpr float kMouthRadius = 0.18f;    // half the height of the opening from which the lava flows, in units
constexpr float kSurfaceHeight = 0.6f;   // average height of the waves above the position of the pool, in units

/// The stream consists of strands side by side, which end at different heights. Otherwise, its ends would be round or
/// pointed.
struct Strand {
    float right;       // distance from the center of the stream, as a part of the stream's radius
    float shortening;  // how much earlier than the stream it ends, as a part of the torn end
    float seed;        // gives each strand other waves
};
constexpr std::array<Strand, 3> kStrands{{{-0.55f, 0, 0}, {0.1f, 0.2f, 2}, {0.6f, 0.1f, 4}}};

/// A point on the center line of a strand. All values are in units.
struct StrandPoint {
    float y, right, radius;
    float lightRadius;  // of the bright streak inside of the strand
};

// These lists are static, so that drawing doesn't allocate memory.
std::array<std::vector<StrandPoint>, kStrands.size()> strandPoints;
std::vector<Painter::RibbonPoint> ribbon;

/// Returns a smooth value between -1 and 1 for each position along the stream. Each seed results in different waves.
float GetWave(float position, float seed) {
    constexpr float kFrequency = 2 * kPi / kWavePeriod;
    return 0.6f * std::sin(position * 14 * kFrequency + seed) + 0.4f * std::sin(position * 27 * kFrequency + seed * 3);
}

/// Returns how far waves with this speed (in units/s) have moved. The result restarts at 0 after each `kWavePeriod`.
float GetScroll(double time, float speed) { return static_cast<float>(std::fmod(time * speed, kWavePeriod)); }

/// Returns the thickness of a strand near its end, from 0 to 1. Over the distance `length`, the strand tears into drops
/// that become smaller towards the end.
float GetTornEnd(float fromEnd, float length, float seed) {
    const float torn = 1 - Clamp01(fromEnd / length);
    return std::sqrt(Clamp01(1 - torn * (1.4f - GetWave(fromEnd * 3, seed))) * Clamp01(fromEnd / 0.2f));
}

}  // namespace

void LavaStream::Start() {
    flow = GetComponent<LavaFlow>();
    if (splash) splashParticles = splash->GetComponentsInChildren<ParticleSystem>();
}

LavaStream::State LavaStream::GetState() const {
    if (!flow) return {};
    return {flow->startCube->get_position().y, flow->endCube->get_position().y, flow->get_dropSize(),
            pool ? pool->get_position().y + kSurfaceHeight : -1e6f, Time::get_time()};
}

void LavaStream::Update() {
    State state = GetState();
    if (warningDrops) warningDrops->emission = state.dropSize > 0.02f && state.top - state.bottom < 0.05f;
    if (!pool || !splash) return;
    bool isSplashing = state.top > state.surface && state.bottom < state.surface;
    splash->set_position({0, state.surface, flow->startPoint->get_position().z});
    for (const Ref<ParticleSystem>& particles : splashParticles)
        if (particles) particles->emission = isSplashing;
    if (!splashLight) return;
    float& light = splashLight->color.a;
    light = Lerp(light, isSplashing ? 0.6f : 0, Time::get_deltaTime() * 5);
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

float LavaStream::GetFirstDropSize(const State& state) {
    return state.dropSize * Clamp01(1 - (state.top - state.bottom) / 4);
}

void LavaStream::CalculateStrands(const State& state) const {
    for (auto& points : strandPoints) points.clear();
    if (state.top - state.bottom < 0.05f) return;

    // The longer the lava has fallen, the longer are its torn ends. One half of them is outside of the area that hurts.
    const float mouthHeight = mouth->get_position().y, radius = width / 2;
    const float tornTop = Clamp(mouthHeight - state.top, 0.4f, 5);
    const float tornBottom = Clamp(0.4f * (state.top - state.bottom), 0.3f, 3);
    const float top = std::min(state.top + tornTop / 2, mouthHeight - 0.1f);  // hidden behind the drop at the mouth
    const float gap = GetFirstDropSize(state);                                // distance to the first drop, in units
    const float bottom = state.bottom - tornBottom / 2 + gap;
    const float edgeScroll = GetScroll(state.time, 7), lightScroll = GetScroll(state.time, 9);

    for (size_t i = 0; i < kStrands.size(); ++i) {
        const Strand& strand = kStrands[i];
        for (float y = top; y > std::max(bottom, state.surface - 0.4f); y -= kPointDistance) {
            const float thickness =
                GetTornEnd(top - y - strand.shortening * tornTop, tornTop, strand.seed) *
                GetTornEnd(y - bottom - strand.shortening * tornBottom, tornBottom, strand.seed + 1);
            const float right = strand.right + 0.15f * GetWave(y + edgeScroll, strand.seed);
            const float share = (0.45f + 0.1f * GetWave(y + edgeScroll, strand.seed + 1)) * thickness;
            const float light = std::max(0.f, 0.1f + 0.4f * GetWave(y + lightScroll, strand.seed + 5)) * thickness;
            strandPoints[i].push_back({y, radius * right, radius * share, radius * share * light});
        }
    }
}

void LavaStream::Paint(Painter& painter, const View& view) const {
    if (!flow) return;
    const State state = GetInterpolatedState(view);
    CalculateStrands(state);
    const bool flows = !strandPoints[0].empty();
    if (!flows && state.dropSize <= 0) return;
    const float z = flow->startPoint->get_position().z;
    auto toPixel = [&](float y, float right) { return view.WorldToPixel({0, y, z - right}); };

    // The drop at the mouth grows until it is as wide as the stream, and then forms the stream's round upper end.
    const Vector3 mouthPosition = mouth->get_position();
    const float mouthRight = z - mouthPosition.z, dropRadius = width / 2 * state.dropSize;
    const float dropHeight = mouthPosition.y + kMouthRadius * state.dropSize - dropRadius;

    const float top = flows ? strandPoints[0].front().y : dropHeight;
    const float bottom = flows ? strandPoints[0].back().y : dropHeight;
    const float glowRadius = width * 1.5f * view.scale;
    Color glow = glowColor;
    glow.a *= std::max(std::sqrt(state.dropSize), Clamp01((top - bottom) / 3));
    painter.DrawLine(toPixel(top, 0), toPixel(bottom, 0), glowRadius, glowRadius,
                     {.color = glow, .softness = glowRadius * 1.5f});

    // Draws the drop at the mouth and the first falling drop in one color. `share` is the part of their radius that is
    // drawn, and `left` moves them to the left, as a part of their radius.
    auto paintDrops = [&](const Color& layerColor, float left, float share) {
        if (state.dropSize <= 0) return;
        painter.DrawLine(toPixel(mouthPosition.y, mouthRight * 0.7f),
                         toPixel(dropHeight, mouthRight * (1 - state.dropSize) - left * dropRadius),
                         std::min(kMouthRadius, dropRadius) * share * view.scale, dropRadius * share * view.scale,
                         {.color = layerColor});
        const float firstRadius = width / 2 * GetFirstDropSize(state), fallen = state.top - state.bottom;
        if (!flows || firstRadius <= 0) return;
        const float y = dropHeight - fallen, right = -left * firstRadius;
        painter.DrawLine(toPixel(y + std::min(2.2f * firstRadius, fallen), right), toPixel(y, right), 0,
                         firstRadius * share * view.scale, {.color = layerColor});
    };
    // Draws all strands in one color. `getRadius` returns the radius at a point, and `left` moves the strands to the
    // left, as a part of their radius.
    auto paintStrands = [&](const Color& layerColor, float left, auto getRadius) {
        for (const auto& points : strandPoints) {
            ribbon.clear();
            for (const StrandPoint& point : points) {
                const float radius = getRadius(point);
                Color faded = layerColor;
                faded.a *= Clamp01(radius / 0.03f);  // otherwise a thin line would connect the drops
                ribbon.push_back({toPixel(point.y, point.right - left * point.radius), radius * view.scale, faded});
            }
            painter.DrawRibbon(ribbon, {.color = layerColor});
        }
    };
    paintDrops(shadeColor, 0, 1);
    paintStrands(shadeColor, 0, [](const StrandPoint& point) { return point.radius; });
    paintDrops(color, 0.11f, 0.88f);
    paintStrands(color, 0.11f, [](const StrandPoint& point) { return point.radius * 0.84f; });
    paintStrands(lightColor, 0.15f, [](const StrandPoint& point) { return point.lightRadius; });
}

}  // namespace brawl
