#pragma once
#include <vector>

#include "engine/render/Visual.h"
#include "game/Engine.h"

namespace brawl::engine {
class MeshRenderer;
}

namespace brawl {

class LavaFlow;

/// Draws the lava of the `LavaFlow` on the same object, as a stream with torn ends. The stream is as large as the area
/// that hurts fighters. Before the lava falls, a glow and small drops warn of it.
class LavaStream : public engine::Visual {
public:
    Color color, shadeColor, lightColor;    ///< colors of the middle, the right side and the hottest parts
    Color glowColor{0, 0, 0, 0};            ///< light around the stream
    float width = 0.9f;                     ///< average width of the stream
    Ref<SceneObject> mouth;                 ///< the opening from which the lava flows
    Ref<SceneObject> pool;                  ///< the lava pool into which the stream falls; empty: none
    Ref<ParticleSystem> warningDrops;       ///< creates drops before the lava falls
    Ref<SceneObject> splash;                ///< contains particle systems. Moved to where the stream reaches the pool
    Ref<engine::MeshRenderer> splashLight;  ///< light on the pool during the splash

    void Start() override;
    void Update() override;
    void StoreStateForInterpolation() override;
    void Paint(engine::Painter& painter, const engine::View& view) const override;

private:
    struct State {
        float top = 0, bottom = 0;  // heights of the upper and the lower end
        float dropSize = 0;         // see `LavaFlow::get_dropSize`
        float surface = 0;          // height at which the stream reaches the pool
        double time = 0;            // game time in seconds
    };

    /// Returns the size of the drop that falls ahead of the stream, from 0 to 1. The drop shrinks as the stream grows.
    static float GetFirstDropSize(const State& state);
    State GetState() const;
    State GetInterpolatedState(const engine::View& view) const;
    void CalculateStrands(const State& state) const;

    Ref<LavaFlow> flow;
    std::vector<Ref<ParticleSystem>> splashParticles;
    State before, last;  // the last two stored states
};

}  // namespace brawl
