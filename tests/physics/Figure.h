#pragma once
#include <map>
#include <string>

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"

namespace brawl::engine {

/// A ragdoll of fourteen bodies, with the masses and joints of a fighter. Unlike a fighter, it can't keep its balance.
struct Figure {
    explicit Figure(Vector3 feet, int layer = 0);

    Ref<SceneObject> root;
    std::map<std::string, Ref<Rigidbody>> bodies;
    std::map<std::string, Ref<HingeJoint>> joints;  // the keys are the names of the bodies

    void Face(float facing);
    float get_widestGap() const;
    float get_fastest() const;
};

}  // namespace brawl::engine
