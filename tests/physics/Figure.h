#pragma once
#include <map>
#include <string>

#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"

namespace brawl::engine {

/// A jointed figure of fourteen bodies, as heavy and loose as those that fight. Nothing holds it up.
struct Figure {
    explicit Figure(Vector3 feet, int layer = 0);

    Ref<SceneObject> root;
    std::map<std::string, Ref<Rigidbody>> bodies;
    std::map<std::string, Ref<HingeJoint>> joints;  // by the body they are on

    void Face(float facing);
    float get_widestGap() const;
    float get_fastest() const;
};

}  // namespace brawl::engine
