#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// The range of a random value, which is chosen for each particle.
struct SCRIPT Range {
    float min = 0, max = 0;
    bool operator==(const Range&) const = default;
};

/// Creates many small shapes that disappear soon, for example dust, sparks and splinters. They fly along the object's
/// forward axis, in the plane of the fight. Particles are only visual, and never influence the game.
class SCRIPT ParticleSystem : public Visual {
public:
    enum class Shape { Circle, Box, Streak };
    struct Burst {
        float time = 0;  ///< seconds after the start of a cycle
        int count = 10;
    };

    // --- Timing
    float duration = 1;  ///< length of a cycle in seconds
    bool looping = false;
    bool playOnEnable = false;
    bool destroyWhenDone = false;  ///< destroys the scene object after the last particle
    SCRIPT float rate = 0;         ///< particles per second
    std::vector<Burst> bursts;
    int maxParticles = 200;
    SCRIPT bool emission = true;  ///< false: only `Emit` creates particles

    // --- Initial values of each particle
    Range lifetime{0.5f, 1};  ///< seconds
    Range speed{2, 4};
    Range size{0.1f, 0.2f};
    Range rotation;  ///< degrees
    Range spin;      ///< degrees per second
    /// The maximum angle between a particle's direction and the forward axis, in degrees. With 180, particles fly in
    /// all directions.
    float spread = 20;
    float radius = 0;           ///< particles start within this distance from the object
    float inheritVelocity = 0;  ///< the part of the object's velocity that is added to the particles, from 0 to 1
    SCRIPT Color startColor;
    SCRIPT float startSpeedMultiplier = 1;
    SCRIPT float startSizeMultiplier = 1;
    SCRIPT float startRotationX = 0;  ///< degrees, added to `rotation`
    SCRIPT float startRotationXMultiplier = 1;

    // --- Changes during the life of a particle
    float gravity = 0;  ///< 1: particles fall like a Rigidbody
    float drag = 0;     ///< part of the speed that is lost per second
    /// A factor for the size, from the start (0) to the end (1) of a particle's life. If the curve is empty, the size
    /// is constant.
    Curve sizeOverLife;
    Color endTint{1, 1, 1, 0};  ///< factor for the color at the end of a particle's life
    bool movesWithObject = false;
    bool endsAtGround = false;  ///< particles disappear when they hit the ground

    // --- Appearance
    Shape shape = Shape::Circle;
    Ref<Sprite> sprite;
    float stretch = 0.05f;  ///< length of a streak: the distance that the particle flies in this time, in seconds

    SCRIPT void Play();  ///< starts a new cycle
    SCRIPT void Stop();  ///< creates no more particles, but keeps the existing ones
    SCRIPT void Clear();
    SCRIPT void Emit(int count);
    /// Returns whether new particles are being created or old ones are still visible.
    SCRIPT bool get_isPlaying() const { return playing || !particles.empty(); }
    SCRIPT int get_particleCount() const { return static_cast<int>(particles.size()); }

    void Enabled() override;
    void Update() override;
    void Disabled() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    struct Particle {
        Vector3 position, lastPosition, velocity;
        Vector3 searchedPosition;  ///< position at the last search for the ground
        float age, lifetime, size, rotation, spin;
        Color color;
    };

    void MoveParticles(float seconds);
    void PaintParticles(Painter& painter, const View& view, bool asOutline) const;

    std::vector<Particle> particles;
    bool playing = false, hasPlayed = false;
    // The time in this cycle in seconds, and the number of particles that must still be created because of `rate`.
    float cycleTime = 0, pendingParticles = 0;
    Vector3 lastObjectPosition;
    bool hasLastObjectPosition = false;
};

}  // namespace brawl::engine
