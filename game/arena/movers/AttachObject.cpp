/*
 * Attach ties this object to a body with a rope joint, and Update then draws a straight line
 * between the two in each frame.
 */
#include "game/arena/movers/AttachObject.h"

#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/LineRenderer.h"

namespace brawl {

void AttachObject::Start() {
    rig = GetComponent<Rigidbody>();
    line = GetComponentInChildren<LineRenderer>();
    if (line) line->set_positionCount(2);
}

void AttachObject::Attach(Ref<Rigidbody> body) {
    // A null body doesn't set "done", so a later call can still attach the rope.
    if (done || !body) return;
    done = true;
    otherR = body;
    auto rope = get_object()->AddComponent<engine::RopeJoint>();
    rope->connectedBody = body;
    rope->length = limit;
    rope->spring = spring;
}

void AttachObject::Update() {
    if (!line || !otherR) return;
    line->SetPosition(0, get_object()->get_position());
    line->SetPosition(1, otherR->get_object()->get_position());
}

}  // namespace brawl
