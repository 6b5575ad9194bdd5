#include "engine/physics/ContactDispatcher.h"

#include <box2d/b2_body.h>
#include <box2d/b2_collision.h>
#include <box2d/b2_contact.h>
#include <box2d/b2_fixture.h>

#include "engine/physics/Contact.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Loop.h"
#include "engine/types/Type.h"

namespace brawl::engine {
namespace {

void CallCallback(Component& component, ComponentCallback callback, const Contact& contact) {
    switch (callback) {
        case ComponentCallback::ContactBegin: return component.ContactBegin(contact);
        case ComponentCallback::ContactStay: return component.ContactStay(contact);
        case ComponentCallback::ContactEnd: return component.ContactEnd(contact);
        case ComponentCallback::TriggerEnter: return component.TriggerEnter(contact.collider);
        case ComponentCallback::TriggerStay: return component.TriggerStay(contact.collider);
        default: return component.TriggerExit(contact.collider);
    }
}

/// Calls a contact callback of all components on an object. The callbacks may destroy other components and the object
/// itself.
void CallOnObject(const Ref<SceneObject>& object, ComponentCallback callback, const Contact& contact) {
    for (size_t i = 0; object && i < object->get_components().size(); ++i) {
        Component& component = *object->get_components()[i];
        if (component.get_isActiveAndEnabled() && component.get_type().Overrides(callback))
            Loop::CallAndLogErrors(component, "a contact callback",
                                   [&] { CallCallback(component, callback, contact); });
    }
}

}  // namespace

Rigidbody* ContactDispatcher::GetRigidbodyOf(const Collider& collider) {
    return collider.solverBody ? collider.owner : collider.get_rigidbody().get();
}

ContactDispatcher::ColliderPair& ContactDispatcher::FindOrAddPair(b2Contact& contact) {
    Collider *a = &GetColliderOf(contact.GetFixtureA()), *b = &GetColliderOf(contact.GetFixtureB());
    if (a->get_instanceId() > b->get_instanceId()) std::swap(a, b);
    bool isTrigger = contact.GetFixtureA()->IsSensor() || contact.GetFixtureB()->IsSensor();
    uint64_t key = uint64_t(a->get_instanceId()) << 32 | uint64_t(b->get_instanceId()) << 1 | (isTrigger ? 1 : 0);
    ColliderPair& touch = colliderPairs[key];
    if (!touch.a) {
        touch.a = a;
        touch.b = b;
        touch.isTrigger = isTrigger;
    }
    return touch;
}

void ContactDispatcher::ColliderPair::StoreContact(b2Contact& contact) {
    if (isTouching) return;
    isTouching = true;
    bool inOrder = &GetColliderOf(contact.GetFixtureA()) == a.get();
    b2Body *first = contact.GetFixtureA()->GetBody(), *second = contact.GetFixtureB()->GetBody();
    b2Vec2 change = second->GetLinearVelocity() - first->GetLinearVelocity();
    velocity = FromPlane(inOrder ? change : -change);
    hasPoint = contact.GetManifold()->pointCount > 0;
    if (!hasPoint) return;
    b2WorldManifold manifold;
    contact.GetWorldManifold(&manifold);
    point = FromPlane(manifold.points[0]);
    normal = FromPlane(inOrder ? manifold.normal : -manifold.normal);
}

void ContactDispatcher::OnContactBegin(b2Contact& contact) {
    ColliderPair& touch = FindOrAddPair(contact);
    ++touch.contacts;
    touch.StoreContact(contact);
}

void ContactDispatcher::OnContactEnd(b2Contact& contact) { --FindOrAddPair(contact).contacts; }

/// Returns whether the two shapes of a contact are still near each other. The solver only updates its contacts in the
/// next step, so a contact still exists if code has moved one of the objects away.
static bool StillOverlaps(b2Contact& contact) {
    const b2AABB& a = contact.GetFixtureA()->GetAABB(contact.GetChildIndexA());
    return b2TestOverlap(a, contact.GetFixtureB()->GetAABB(contact.GetChildIndexB()));
}

void ContactDispatcher::StoreExistingContacts(b2Contact* contacts) {
    constexpr uint32_t listens = 1 << int(ComponentCallback::ContactStay) | 1 << int(ComponentCallback::TriggerStay);
    for (b2Contact* contact = contacts; contact; contact = contact->GetNext()) {
        if (!contact->IsTouching() || !StillOverlaps(*contact)) continue;
        const Collider &a = GetColliderOf(contact->GetFixtureA()), &b = GetColliderOf(contact->GetFixtureB());
        if ((a.callbackMask | b.callbackMask) & listens) FindOrAddPair(*contact).StoreContact(*contact);
    }
}

void ContactDispatcher::CallContactCallbacks() {
    for (auto it = colliderPairs.begin(); it != colliderPairs.end();) {
        ColliderPair& touch = it->second;
        bool both = touch.a && touch.b && touch.a->get_isActiveAndEnabled() && touch.b->get_isActiveAndEnabled();
        bool touching = both && (touch.contacts > 0 || touch.isTouching);
        if (!touch.hasReportedBegin && both)
            ReportContactToComponents(touch, ComponentCallback::ContactBegin, ComponentCallback::TriggerEnter);
        else if (touching)
            ReportContactToComponents(touch, ComponentCallback::ContactStay, ComponentCallback::TriggerStay);
        else if (touch.hasReportedBegin && touch.a && touch.b)
            ReportContactToComponents(touch, ComponentCallback::ContactEnd, ComponentCallback::TriggerExit);
        touch.hasReportedBegin = true;
        touch.isTouching = false;
        it = touching || touch.contacts > 0 ? std::next(it) : colliderPairs.erase(it);
    }
}

void ContactDispatcher::ReportContactToComponents(const ColliderPair& touch, ComponentCallback contactCallback,
                                                  ComponentCallback triggerCallback) {
    ComponentCallback callback = touch.isTrigger ? triggerCallback : contactCallback;
    for (bool toB : {false, true}) {
        const Ref<Collider>&own = toB ? touch.b : touch.a, &other = toB ? touch.a : touch.b;
        if (!own || !other || !(own->callbackMask >> static_cast<int>(callback) & 1)) continue;
        Contact contact;
        contact.collider = other;
        contact.rigidbody = GetRigidbodyOf(*other);
        contact.ownCollider = own;
        contact.hasPoint = touch.hasPoint;
        contact.point = touch.point;
        contact.normal = toB ? touch.normal : -touch.normal;
        contact.relativeVelocity = toB ? -touch.velocity : touch.velocity;

        Ref<SceneObject> object = own->get_object(), carrier;
        if (Rigidbody* body = GetRigidbodyOf(*own); body && body->get_object() != object) carrier = body->get_object();
        CallOnObject(object, callback, contact);
        CallOnObject(carrier, callback, contact);
    }
}

}  // namespace brawl::engine
