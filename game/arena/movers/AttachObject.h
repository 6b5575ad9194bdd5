#pragma once
#include "game/Engine.h"

namespace brawl {

/// Ties itself to whatever it is told to, with a rope.
class AttachObject : public Component {
public:
    float limit = 0;   ///< the rope's length
    float spring = 0;  ///< of the stretched rope; 0 = it doesn't stretch

    void Start() override;
    void Update() override;
    /// Once; by name from a weapon that hit somebody, or from an event.
    void Attach(Ref<Rigidbody> body);

private:
    Ref<Rigidbody> rig, otherR;
    Ref<LineRenderer> line;
    bool done = false;
};

}  // namespace brawl
