/*
 * Makes an object follow an invisible anchor instead of becoming a child of the body itself. Stick
 * creates the anchor once, Update copies its position and gradually its rotation, and the object
 * disappears when the anchor is destroyed or inactive.
 */
#include "game/arena/shots/StickyObject.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/body/BodyPart.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void StickyObject::Stick(Ref<Rigidbody> hitRig, Quaternion rotation, Ref<Controller> shooter) {
    if (std::exchange(done, true)) return;
    stickObject = Scene::New("anchor");
    stickObject->set_pose({get_object()->get_position(), rotation});
    hitR = hitRig;
    // Without a body, the anchor has no parent and stays where it is, for example in the ground.
    if (!hitRig) return;
    stickObject->set_parent(hitRig->get_object());
    if (Ref<TargetHolder> target = GetComponent<TargetHolder>(); target && shooter) target->Set(hitRig, shooter);
}

Ref<Rigidbody> StickyObject::get_hitR() { return hitR; }

void StickyObject::Update() {
    if (!stickObject) {
        if (done) Scene::Destroy(get_object());  // the anchor was destroyed together with the body
        return;
    }
    SceneObject& self = *get_object();
    self.set_position(stickObject->get_position() + Vector3::right * offset);
    if (!ignoreRotation)
        self.set_rotation(
            Quaternion::Slerp(self.get_rotation(), stickObject->get_rotation(), Time::get_deltaTime() * rotationSpeed));
    if (!stickObject->get_activeInHierarchy()) Scene::Destroy(get_object());
}

// The anchor may be a child of the body, so it wouldn't disappear together with this object.
void StickyObject::Destroyed() { Scene::Destroy(stickObject); }

void TargetHolder::Set(Ref<Rigidbody> body, Ref<Controller> shooter) {
    rig = body;
    part = body->GetComponent<BodyPart>();
    controller = shooter;
}

}  // namespace brawl
