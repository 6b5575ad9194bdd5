#pragma once
#include <map>
#include <string>

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"

namespace brawl::engine {

/// A ragdoll of fourteen bodies, with the masses and joints of a fighter. Unlike a fighter, it can't keep its balance.
struct Ragdoll {
    explicit Ragdoll(Vector3 feetPosition, int layer = 0);

    Ref<SceneObject> root;
    std::map<std::string, Ref<Rigidbody>> bodies;
    std::map<std::string, Ref<HingeJoint>> joints;  // the keys are the names of the bodies

    /// Sets the direction in which the ragdoll looks: 1, or -1 to mirror the angles of all joints.
    void SetFacing(float facing);
    float get_maxJointGap() const;
    float get_maxSpeed() const;
};

}  // namespace brawl::engine
