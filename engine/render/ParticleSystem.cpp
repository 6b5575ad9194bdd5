/*
 * Simulates short-lived particles and draws them through a `Painter`. `Update` first ages and
 * moves the existing particles, then adds the new ones that bursts and `rate` ask for, and finally
 * remembers the object's position. `Emit` relies on this order, because it derives the inherited
 * velocity from the position of the previous update. Both paint methods share one routine, which
 * changes no particle and blends between each particle's last two positions, so that motion looks
 * smooth between updates.
 */
#include "engine/render/ParticleSystem.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"

namespace brawl::engine {

namespace {

constexpr float kGravity = 9.81f;

// Returns a random number from 0 to 1. Particles use their own random generator, because visual effects must not change
// the random numbers of the game.
float RandomFraction() {
    // The state must not be 0, because the shifts and XORs would then return 0 forever. From any
    // other value they never reach 0.
    static uint32_t state = 0x9e3779b9;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    // A float holds 24 bits exactly, so the result is always less than 1.
    return static_cast<float>(state >> 8) / (1 << 24);
}

float RandomValue(const Range& range) { return range.min + (range.max - range.min) * RandomFraction(); }

// Turns a vector around the x axis. With 90 degrees, (0, 1, 0) becomes (0, 0, 1).
Vector3 Rotate(Vector3 v, float degrees) {
    float angle = degrees / kDegrees, c = std::cos(angle), s = std::sin(angle);
    return {v.x, v.y * c - v.z * s, v.y * s + v.z * c};
}

/// Returns whether a particle hits the ground or a wall on the way between two positions. Movable objects don't count.
bool IsGroundBetween(Vector3 from, Vector3 to) {
    Hit hit;
    const float distance = (to - from).get_magnitude();
    // The distance is checked first, because a particle that hasn't moved would cause a division
    // by zero.
    return distance > 0 && Physics::Raycast(from, (to - from) / distance, hit, distance) && !hit.rigidbody;
}

}  // namespace

void ParticleSystem::Enabled() {
    Visual::Enabled();
    // Otherwise a move while the component was disabled would count as a very high velocity.
    hasLastObjectPosition = false;
    if (playOnEnable) Play();
}

void ParticleSystem::Disabled() {
    Clear();
    playing = false;
    Visual::Disabled();
}

void ParticleSystem::Play() {
    playing = hasPlayed = true;
    cycleTime = pendingParticles = 0;
}

void ParticleSystem::Stop() { playing = false; }

void ParticleSystem::Clear() { particles.clear(); }

void ParticleSystem::Emit(int count) {
    Vector3 objectPosition = get_object()->get_position(), forward = get_object()->get_forward();
    forward.x = 0;
    // If the object faces almost exactly along x, hardly any direction remains in the plane, so
    // the particles fly up instead.
    forward = forward.get_magnitude() > 0.1f ? forward.get_normalized() : Vector3(0, 1, 0);
    Vector3 inheritedVelocity =
        hasLastObjectPosition ? (objectPosition - lastObjectPosition) * (inheritVelocity / Time::kFrame) : Vector3();
    for (; count > 0 && static_cast<int>(particles.size()) < maxParticles; --count) {
        Particle particle;
        // The square root spreads particles evenly over the disc: a quarter of them start within
        // half the radius, which is a quarter of the area. Without it they would crowd at the
        // center.
        particle.position = (movesWithObject ? Vector3() : objectPosition) +
                            Rotate({0, 1, 0}, RandomFraction() * 360) * (radius * std::sqrt(RandomFraction()));
        particle.lastPosition = particle.searchedPosition = particle.position;
        particle.velocity =
            Rotate(forward, (RandomFraction() * 2 - 1) * spread) * (RandomValue(speed) * startSpeedMultiplier) +
            inheritedVelocity;
        particle.age = 0;
        // The minimum prevents a division by zero when the fraction of the life is calculated.
        particle.lifetime = std::max(RandomValue(lifetime), 0.001f);
        particle.size = RandomValue(size) * startSizeMultiplier;
        particle.rotation = (RandomValue(rotation) + startRotationX) * startRotationXMultiplier;
        particle.spin = RandomValue(spin);
        particle.color = startColor;
        particles.push_back(particle);
    }
}

void ParticleSystem::Update() {
    float seconds = Time::get_deltaTime();
    MoveParticles(seconds);
    if (playing && seconds > 0) {
        float next = cycleTime + seconds;
        if (emission) {
            // The interval includes its start but not its end, so a burst at time 0 fires in the
            // first update, and one on the border between two updates isn't fired twice.
            for (const Burst& burst : bursts)
                if (burst.time >= cycleTime && burst.time < next) Emit(burst.count);
            // The fraction is kept for later updates. If `rate * seconds` is 1.5, one particle is
            // created and 0.5 remains, so the next update creates two. Particles beyond
            // `maxParticles` are dropped, not postponed.
            pendingParticles += rate * seconds;
            Emit(static_cast<int>(pendingParticles));
            pendingParticles -= std::floor(pendingParticles);
        }
        cycleTime = next;
        if (cycleTime >= duration) {
            cycleTime = 0;
            playing = looping;
        }
    }
    lastObjectPosition = get_object()->get_position();
    hasLastObjectPosition = true;
    // `hasPlayed` keeps an object alive that is still waiting for its first `Play`.
    if (destroyWhenDone && hasPlayed && !get_isPlaying()) Scene::Destroy(get_object());
}

void ParticleSystem::MoveParticles(float seconds) {
    // The limit stops strong drag from reversing the velocity during a long frame.
    float speedFactor = std::max(0.f, 1 - drag * seconds);
    Vector3 origin = movesWithObject ? get_object()->get_position() : Vector3();
    // Search for the ground only in every second frame, because this takes longer than everything else.
    bool searchesGround = endsAtGround && Time::get_frameCount() % 2 == 0;
    for (Particle& particle : particles) {
        particle.lastPosition = particle.position;
        particle.age += seconds;
        particle.velocity.y -= gravity * kGravity * seconds;
        particle.velocity *= speedFactor;
        particle.position += particle.velocity * seconds;
        particle.rotation += particle.spin * seconds;
        if (!searchesGround) continue;
        // The search starts at the previously searched position, so it also covers the frame that
        // was skipped.
        if (IsGroundBetween(origin + particle.searchedPosition, origin + particle.position))
            particle.age = particle.lifetime;
        particle.searchedPosition = particle.position;
    }
    std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
}

void ParticleSystem::PaintParticles(Painter& painter, const View& view, bool asOutline) const {
    ShapeStyle style = CreateStyle({});
    style.lowColor = {0, 0, 0, 0};
    Color tint = style.color;
    Vector3 origin = movesWithObject ? GetInterpolatedPlacement(view).position : Vector3();
    for (const Particle& particle : particles) {
        float lifeFraction = Clamp01(particle.age / particle.lifetime);
        float extent = particle.size / 2 * view.scale;
        if (!sizeOverLife.get_keys().empty()) extent *= sizeOverLife.Evaluate(lifeFraction);
        if (extent <= 0) continue;
        style.color = particle.color * tint * Lerp(Color(), endTint, lifeFraction);
        if (asOutline) {
            style.color = style.outlineColor = GetOutlineColor(style.color);
            style.outline = outline * view.scale;
        }
        Vector2 center = view.WorldToPixel(origin + Lerp(particle.lastPosition, particle.position, view.interpolation));
        // Dividing by the scale leaves only the direction, so `up` is `extent` pixels long. An
        // `up` of (0, 10) gives a right vector of (10, 0).
        Vector2 up = view.WorldVectorToPixels(Rotate({0, 1, 0}, particle.rotation)) * (extent / view.scale);
        RotatedRect frame{center, {up.y, -up.x}, up};
        if (sprite && sprite->get_texture()) {
            if (!asOutline) painter.DrawPicture(frame, *sprite->get_texture(), sprite->get_textureArea(), style);
        } else if (shape == Shape::Box) {
            painter.DrawBox(frame, 0, style);
        } else if (shape == Shape::Streak) {
            // The thin end trails behind the particle. At a speed of 4 and a `stretch` of 0.05,
            // the streak is 0.2 world units long.
            painter.DrawLine(center - view.WorldVectorToPixels(particle.velocity) * stretch, center, extent * 0.3f,
                             extent, style);
        } else {
            painter.DrawCircle(center, extent, style);
        }
    }
}

void ParticleSystem::Paint(Painter& painter, const View& view) const { PaintParticles(painter, view, false); }

void ParticleSystem::PaintOutline(Painter& painter, const View& view) const { PaintParticles(painter, view, true); }

}  // namespace brawl::engine
