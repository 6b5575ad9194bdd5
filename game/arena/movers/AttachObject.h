#pragma once
#include "game/Engine.h"

namespace brawl {

/// Connects its object to another body with a rope.
class AttachObject : public Component {
public:
    float limit = 0;   ///< length of the rope
    float spring = 0;  ///< stiffness of the stretched rope; 0 = the rope doesn't stretch

    void Start() override;
    void Update() override;
    /// Connects the rope to a body. Only the first call has an effect. Weapons can name this function as their special
    /// effect.
    void Attach(Ref<Rigidbody> body);

private:
    Ref<Rigidbody> rig, otherR;
    Ref<LineRenderer> line;
    bool done = false;
};

}  // namespace brawl
