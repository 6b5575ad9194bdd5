#pragma once
#include <box2d/b2_world.h>

#include <vector>

class b2RevoluteJoint;

namespace brawl {
namespace engine {
class HingeJoint;
}

namespace bench {

/// The bodies, shapes and joints of the physics layer's world once more, in a solver without a layer.
class BareWorld {
public:
    struct Twin {
        b2Body *original, *body;
    };

    BareWorld();
    /// Whether the layer still has the bodies and joints that were copied.
    bool Fits() const;
    /// Puts the bodies where those of the layer are, and makes them as fast.
    void Match();
    /// One fixed step.
    void Step();
    const std::vector<Twin>& get_twins() const { return twins; }

private:
    struct Drive {
        const engine::HingeJoint* joint;
        b2RevoluteJoint* hinge;
    };

    void CopyShapes(b2Body& original, b2Body& to);
    void CopyJoint(b2Joint& original);
    b2Body* TwinOf(const b2Body* original) const;

    b2World world;
    std::vector<Twin> twins;  // the newest first, like the solver's own list
    std::vector<Drive> drives;
};

}  // namespace bench
}  // namespace brawl
