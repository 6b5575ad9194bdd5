/*
 * Moves a punch's hitbox and reports what it overlaps. InitParams has to run before Fire, because
 * each position is computed from the torso offset and direction stored there. After that, each
 * physics step first moves the box and then passes its contacts to the owner, which ignores
 * repeated hits on a target.
 */
#include "game/fighter/combat/PunchBullet.h"

#include "engine/physics/Physics.h"
#include "game/fighter/combat/PunchForce.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void PunchBullet::InitParams(Ref<PunchForce> owner, Vector3 pos, Vector3 forward, float flySecond, float flySpeed,
                             bool showFist, float scale, float, float impact, float damage) {
    m_owner = owner;
    SceneObject& self = *get_object();
    // Without x, the box turns and flies only in the y-z plane, as m_forward is read back from
    // this pose.
    self.set_pose({pos, Quaternion::LookRotation({0, forward.y, forward.z})});
    m_offset_pos = pos - owner->controller->get_Torso()->get_position();
    m_forward = self.get_forward();
    m_flySeconds = flySecond;
    m_flySpeed = flySpeed;
    if (Ref<SceneObject> fist = self.Find("FistRoot")) fist->SetActive(showFist);
    bulletScale = scale;
    impactForceScale = impact;
    damageScale = damage;
    // The queried box doesn't use this scale; HitTouchedObjects applies bulletScale itself.
    self.set_localScale(self.get_localScale() * scale);
}

void PunchBullet::Fire() {
    if (m_fireSecond >= 0) return;
    m_fireSecond = Time::get_fixedTime();
    UpdatePosition();
}

void PunchBullet::UpdatePosition() {
    float seconds = static_cast<float>(Time::get_fixedTime() - m_fireSecond);
    // With 5 seconds at speed 2, the distance stops growing at 10 units, but the box still follows
    // the torso.
    float distance = std::min(seconds, m_flySeconds) * m_flySpeed;
    get_object()->set_position(m_owner->controller->get_Torso()->get_position() + m_offset_pos + m_forward * distance);
}

void PunchBullet::FixedStep() {
    if (m_fireSecond < 0 || !m_owner) return;
    UpdatePosition();
    HitTouchedObjects();
}

void PunchBullet::HitTouchedObjects() {
    const SceneObject& self = *get_object();
    float angle = SignedAngle(Vector3::forward, m_forward, Vector3::right);
    Vector3 size = halfSize * bulletScale;
    for (const engine::Hit& hit : engine::Physics::OverlapBox(self.get_position(), size, angle)) {
        if (!m_owner) return;
        // The query takes no layer mask, so the layer rules are applied here.
        if (!hit.collider ||
            !engine::Physics::DoLayersCollide(self.get_layer(), hit.collider->get_object()->get_layer()))
            continue;
        Contact contact;
        contact.collider = hit.collider;
        contact.rigidbody = hit.rigidbody;
        contact.hasPoint = true;
        contact.point = hit.point;
        contact.normal = hit.normal;
        m_owner->DoBulletCollisionEnter(contact, impactForceScale, damageScale);
    }
}

}  // namespace brawl
