#pragma once
#include <box2d/b2_world.h>

#include <vector>

class b2RevoluteJoint;

namespace brawl {
namespace engine {
class HingeJoint;
}

namespace bench {

/// A copy of the current physics world that runs in Box2D alone, without the engine's physics components. Benchmarks
/// compare the copy with the original world, to measure how much time the engine adds.
class Box2DWorldCopy {
public:
    struct BodyPair {
        b2Body *original, *copy;
    };

    Box2DWorldCopy();
    /// Returns whether the engine's world still contains the same bodies and the same number of joints.
    bool HasSameObjectsAsOriginal() const;
    /// Copies the positions and velocities of all bodies from the engine's world.
    void CopyPositionsAndVelocities();
    /// Simulates one fixed step, in the same way as the engine.
    void Step();
    const std::vector<BodyPair>& get_bodies() const { return bodies; }

private:
    struct Motor {
        const engine::HingeJoint* original;
        b2RevoluteJoint* copy;
    };

    void CopyShapes(b2Body& original, b2Body& copy);
    void CopyJoint(b2Joint& original);
    b2Body* FindCopy(const b2Body* original) const;

    b2World world;
    std::vector<BodyPair> bodies;  // in the order of Box2D's own list: the newest body comes first
    std::vector<Motor> motors;
};

}  // namespace bench
}  // namespace brawl
