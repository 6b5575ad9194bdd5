/*
 * Builds a ragdoll from a JSON file and measures how well it holds together. The constructor first
 * creates a capsule with a rigidbody for each entry, then links them with hinges that find their
 * bodies by name. The tests steer and inspect the result through the two maps, while the objects
 * hang below one root that can be moved or destroyed as a whole.
 */
#include "tests/physics/Ragdoll.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/scene/Scene.h"

namespace brawl::engine {
namespace {

// The array must hold at least three numbers, because operator[] on a constant value doesn't check
// the index.
Vector3 ReadVector(const nlohmann::json& json) { return {json[0], json[1], json[2]}; }

}  // namespace

Ragdoll::Ragdoll(Vector3 feetPosition, int layer) : root(Scene::New("ragdoll")) {
    auto data = nlohmann::json::parse(std::ifstream(TEST_DATA_DIR "/ragdoll.json"));
    for (const auto& part : data["bodies"]) {
        Ref<SceneObject> object = Scene::New(part["name"], root);
        object->set_position(feetPosition + ReadVector(part["center"]));
        object->set_layer(layer);
        Ref<CapsuleCollider> shape = object->AddComponent<CapsuleCollider>();
        shape->radius = part["capsule"]["radius"];
        shape->halfLength = part["capsule"]["halfLength"];
        shape->friction = part["friction"];
        shape->group = 1;
        shape->solidInGroup = part["solidAgainstFighters"];
        Ref<Rigidbody> body = object->AddComponent<Rigidbody>();
        body->mass = part["weight"];
        body->drag = part["drag"];
        body->angularDrag = part["angularDrag"];
        body->maxAngularVelocity = data["spinLimit"];
        // The name is the key for the joints below, so a name used twice would replace the earlier
        // body.
        bodies[part["name"]] = body;
    }
    for (const auto& link : data["joints"]) {
        // The names must match bodies from the first loop: operator[] would add an empty entry for
        // an unknown one.
        Ref<SceneObject> object = bodies[link["body"]]->get_object();
        Ref<HingeJoint> joint = object->AddComponent<HingeJoint>();
        joint->connectedBody = bodies[link["connectedTo"]];
        // The file gives anchors relative to the feet, but the joint needs them in the body's own
        // space, so the object must already be in its place.
        joint->anchor = object->InverseTransformPoint(feetPosition + ReadVector(link["anchor"]));
        joint->useLimits = true;
        joint->lowerLimit = link["limitsDegrees"][0];
        joint->upperLimit = link["limitsDegrees"][1];
        if (link.contains("drive")) {
            joint->restAngle = link["drive"]["restDegrees"];
            joint->speedPerRadian = link["drive"]["speedPerRadian"];
            joint->maxTorque = link["drive"]["maxTorque"];
        }
        joints[link["body"]] = joint;
    }
}

// Limits of -20 and 50 become -50 and 20 when mirrored. Joints with symmetric limits are left
// alone, since their range stays the same.
void Ragdoll::SetFacing(float facing) {
    for (auto& [name, joint] : joints)
        if (joint->lowerLimit != -joint->upperLimit) joint->facing = facing;
}

float Ragdoll::get_maxJointGap() const {
    float widest = 0;
    for (const auto& [name, joint] : joints) widest = std::max(widest, joint->get_anchorDistance());
    return widest;
}

// Looks only at linear velocities; spinning in place doesn't count.
float Ragdoll::get_maxSpeed() const {
    float fastest = 0;
    for (const auto& [name, body] : bodies) fastest = std::max(fastest, body->get_velocity().get_magnitude());
    return fastest;
}

}  // namespace brawl::engine
