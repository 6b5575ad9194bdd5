#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "engine/types/Curve.h"

namespace brawl::engine {

/// A value drawn between two bounds for each particle.
struct SCRIPT Range {
    float min = 0, max = 0;
    bool operator==(const Range&) const = default;
};

/// Many small short-lived shapes: dust, sparks, splinters. They leave along the object's forward axis, in the play
/// plane, and are drawn only: nothing in the game depends on them.
class SCRIPT ParticleSystem : public Visual {
public:
    enum class Shape { Circle, Box, Streak };
    struct Burst {
        float time = 0;  ///< seconds after the start of a round
        int count = 10;
    };

    // --- When
    float duration = 1;  ///< of one round, in seconds
    bool looping = false;
    bool playOnEnable = false;
    bool destroyWhenDone = false;  ///< the whole object
    SCRIPT float rate = 0;         ///< particles a second
    std::vector<Burst> bursts;
    int maxParticles = 200;
    SCRIPT bool emission = true;  ///< off: neither rate nor bursts make particles; `Emit` still does

    // --- At birth
    Range lifetime{0.5f, 1};  ///< seconds
    Range speed{2, 4};
    Range size{0.1f, 0.2f};
    Range rotation;             ///< degrees
    Range spin;                 ///< degrees a second
    float spread = 20;          ///< degrees to either side of the direction; 180 = all around
    float radius = 0;           ///< they begin within this distance
    float inheritVelocity = 0;  ///< share of the object's own velocity
    SCRIPT Color startColor;
    SCRIPT float startSpeedMultiplier = 1;
    SCRIPT float startSizeMultiplier = 1;
    SCRIPT float startRotationX = 0;  ///< degrees, added to `rotation`
    SCRIPT float startRotationXMultiplier = 1;

    // --- On the way
    float gravity = 0;          ///< 1 = as heavy as a body
    float drag = 0;             ///< share of the speed lost in a second
    Curve sizeOverLife;         ///< factor, over 0 to 1; none = even
    Color endTint{1, 1, 1, 0};  ///< factor of the colour at the end of life
    bool movesWithObject = false;
    bool endsAtGround = false;  ///< particles vanish where they hit fixed ground, like drops

    // --- Look
    Shape shape = Shape::Circle;
    Ref<Sprite> sprite;
    float stretch = 0.05f;  ///< of streaks: seconds of their way that they cover

    SCRIPT void Play();  ///< begins a new round
    SCRIPT void Stop();  ///< those that live go on
    SCRIPT void Clear();
    SCRIPT void Emit(int count);
    /// Until the last particle is gone.
    SCRIPT bool get_isPlaying() const { return playing || !particles.empty(); }
    SCRIPT int get_particleCount() const { return static_cast<int>(particles.size()); }

    void Enabled() override;
    void Update() override;
    void Disabled() override;
    void Paint(Painter& painter, const View& view) const override;
    void PaintOutline(Painter& painter, const View& view) const override;

private:
    struct Particle {
        Vector3 position, before, velocity;
        float age, lifetime, size, rotation, spin;
        Color color;
    };

    void Move(float seconds);
    void PaintParticles(Painter& painter, const View& view, bool asOutline) const;

    std::vector<Particle> particles;
    bool playing = false, hasPlayed = false;
    float clock = 0, owed = 0;  // time in this round; parts of a particle that the rate owes
    Vector3 placeBefore;
    bool hasPlaceBefore = false;
};

}  // namespace brawl::engine
