/*
 * Turns solver contacts, which exist for each pair of shapes, into begin, stay and end callbacks
 * for each pair of colliders. Solver events change a count in a map of pairs and store the first
 * contact of the step; contacts that already exist are stored by a separate pass over the solver's
 * list. CallContactCallbacks then picks a callback from the count and flags of each pair, reports
 * it to both sides and clears the stored flag for the next step.
 */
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

// Trigger callbacks receive only the other collider, without point, normal or velocity.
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
    // The index and the size are checked again in each round, because a callback can change the
    // list of components or destroy the object.
    for (size_t i = 0; object && i < object->get_components().size(); ++i) {
        Component& component = *object->get_components()[i];
        if (component.get_isActiveAndEnabled() && component.get_type().Overrides(callback))
            Loop::CallAndLogErrors(component, "a contact callback",
                                   [&] { CallCallback(component, callback, contact); });
    }
}

}  // namespace

// The result can be null, for example for static ground.
Rigidbody* ContactDispatcher::GetRigidbodyOf(const Collider& collider) {
    return collider.solverBody ? collider.owner : collider.get_rigidbody().get();
}

ContactDispatcher::ColliderPair& ContactDispatcher::FindOrAddPair(b2Contact& contact) {
    Collider *a = &GetColliderOf(contact.GetFixtureA()), *b = &GetColliderOf(contact.GetFixtureB());
    // The solver can report the two shapes in either order. Sorting by id gives both orders the
    // same key.
    if (a->get_instanceId() > b->get_instanceId()) std::swap(a, b);
    bool isTrigger = contact.GetFixtureA()->IsSensor() || contact.GetFixtureB()->IsSensor();
    // Ids 5 and 9 give 5 << 32 | 18, or 19 in the lowest bits for a trigger, so a trigger and a
    // solid contact of the same colliders are separate pairs. The id of b must stay below 2^31, or
    // it would run into the bits of a.
    uint64_t key = uint64_t(a->get_instanceId()) << 32 | uint64_t(b->get_instanceId()) << 1 | (isTrigger ? 1 : 0);
    ColliderPair& pair = colliderPairs[key];
    if (!pair.a) {
        pair.a = a;
        pair.b = b;
        pair.isTrigger = isTrigger;
    }
    return pair;
}

void ContactDispatcher::ColliderPair::StoreContact(b2Contact& contact) {
    if (hasStoredContact) return;
    hasStoredContact = true;
    // The solver's normal points from its first shape to its second, which may be b and a here.
    // Both vectors are negated in that case.
    bool inOrder = &GetColliderOf(contact.GetFixtureA()) == a.get();
    b2Body *first = contact.GetFixtureA()->GetBody(), *second = contact.GetFixtureB()->GetBody();
    b2Vec2 relativeVelocity = second->GetLinearVelocity() - first->GetLinearVelocity();
    velocity = FromPlane(inOrder ? relativeVelocity : -relativeVelocity);
    // Sensors have no manifold points, so point and normal keep their previous values.
    hasPoint = contact.GetManifold()->pointCount > 0;
    if (!hasPoint) return;
    b2WorldManifold manifold;
    contact.GetWorldManifold(&manifold);
    point = FromPlane(manifold.points[0]);
    normal = FromPlane(inOrder ? manifold.normal : -manifold.normal);
}

void ContactDispatcher::OnContactBegin(b2Contact& contact) {
    ColliderPair& pair = FindOrAddPair(contact);
    ++pair.contacts;
    pair.StoreContact(contact);
}

// The pair stays in the map even at zero, because CallContactCallbacks still has to report the
// end.
void ContactDispatcher::OnContactEnd(b2Contact& contact) { --FindOrAddPair(contact).contacts; }

/// Returns whether the two shapes of a contact are still near each other. The solver only updates its contacts in the
/// next step, so a contact still exists if code has moved one of the objects away.
static bool StillOverlaps(b2Contact& contact) {
    // Compares only bounding boxes, so shapes that are close but apart can still count as
    // overlapping.
    const b2AABB& a = contact.GetFixtureA()->GetAABB(contact.GetChildIndexA());
    return b2TestOverlap(a, contact.GetFixtureB()->GetAABB(contact.GetChildIndexB()));
}

void ContactDispatcher::StoreExistingContacts(b2Contact* contacts) {
    constexpr uint32_t kStayCallbacks =
        1 << int(ComponentCallback::ContactStay) | 1 << int(ComponentCallback::TriggerStay);
    for (b2Contact* contact = contacts; contact; contact = contact->GetNext()) {
        if (!contact->IsTouching() || !StillOverlaps(*contact)) continue;
        const Collider &a = GetColliderOf(contact->GetFixtureA()), &b = GetColliderOf(contact->GetFixtureB());
        // Other pairs don't need fresh data: their count alone keeps them touching.
        if ((a.callbackMask | b.callbackMask) & kStayCallbacks) FindOrAddPair(*contact).StoreContact(*contact);
    }
}

void ContactDispatcher::CallContactCallbacks() {
    for (auto it = colliderPairs.begin(); it != colliderPairs.end();) {
        ColliderPair& pair = it->second;
        bool areBothActive = pair.a && pair.b && pair.a->get_isActiveAndEnabled() && pair.b->get_isActiveAndEnabled();
        bool touching = areBothActive && (pair.contacts > 0 || pair.hasStoredContact);
        // This doesn't require a current contact. If a contact begins and ends within one step,
        // its count is 0 again, but the beginning is still reported now and the end in the next
        // call.
        if (!pair.hasReportedBegin && areBothActive)
            ReportContactToComponents(pair, ComponentCallback::ContactBegin, ComponentCallback::TriggerEnter);
        else if (touching)
            ReportContactToComponents(pair, ComponentCallback::ContactStay, ComponentCallback::TriggerStay);
        else if (pair.hasReportedBegin && pair.a && pair.b)
            ReportContactToComponents(pair, ComponentCallback::ContactEnd, ComponentCallback::TriggerExit);
        pair.hasReportedBegin = true;
        pair.hasStoredContact = false;
        // A positive count keeps a pair with inactive colliders, so that a later OnContactEnd
        // finds the count it has to lower.
        it = touching || pair.contacts > 0 ? std::next(it) : colliderPairs.erase(it);
    }
}

void ContactDispatcher::ReportContactToComponents(const ColliderPair& pair, ComponentCallback contactCallback,
                                                  ComponentCallback triggerCallback) {
    ComponentCallback callback = pair.isTrigger ? triggerCallback : contactCallback;
    for (bool toB : {false, true}) {
        const Ref<Collider>&own = toB ? pair.b : pair.a, &other = toB ? pair.a : pair.b;
        // Checked for each side, because the callbacks of the first side may have destroyed a
        // collider.
        if (!own || !other || !(own->callbackMask >> static_cast<int>(callback) & 1)) continue;
        Contact contact;
        contact.collider = other;
        contact.rigidbody = GetRigidbodyOf(*other);
        contact.ownCollider = own;
        contact.hasPoint = pair.hasPoint;
        contact.point = pair.point;
        // If b falls at 3 onto a, the pair stores normal (0, 1) and velocity (0, -3). Then b
        // receives (0, 1) and (0, 3), while a receives (0, -1) and (0, -3).
        contact.normal = toB ? pair.normal : -pair.normal;
        contact.relativeVelocity = toB ? -pair.velocity : pair.velocity;

        // Both objects are looked up before any callback runs, because a callback may destroy the
        // collider. bodyObject stays empty if the body is on the same object, which would
        // otherwise be called twice.
        Ref<SceneObject> object = own->get_object(), bodyObject;
        if (Rigidbody* body = GetRigidbodyOf(*own); body && body->get_object() != object)
            bodyObject = body->get_object();
        CallOnObject(object, callback, contact);
        CallOnObject(bodyObject, callback, contact);
    }
}

}  // namespace brawl::engine
