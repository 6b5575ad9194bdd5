/*
 * Gives the physics tests a component that logs contact callbacks and a fixture that builds scenes
 * and advances the engine. The callback overrides feed one record function, which stores the event
 * and then calls an optional hook of the test. The fixture's helpers build on each other: boxes
 * and balls start as plain objects, get a collider and then a body. Scene and gravity are global,
 * so TearDown has to reset them for the next test.
 */
#pragma once
#include <gmock/gmock.h>

#include <vector>

#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/types/TypeTable.h"

namespace brawl::engine {

/// Records all contact callbacks that it receives.
class ContactRecorder : public Component {
public:
    struct Event {
        ComponentCallback callback;
        // A copy, so tests can still read it after the callback has returned.
        Contact contact;
    };
    std::vector<Event> events;
    // Optional. It may throw, change the scene or destroy the recorder's own object.
    std::function<void(ComponentCallback, const Contact&)> onContact;

    void ContactBegin(const Contact& contact) override { RecordCallback(ComponentCallback::ContactBegin, contact); }
    void ContactStay(const Contact& contact) override { RecordCallback(ComponentCallback::ContactStay, contact); }
    void ContactEnd(const Contact& contact) override { RecordCallback(ComponentCallback::ContactEnd, contact); }
    // Triggers supply only the other collider. It becomes the `collider` of the contact, so the
    // remaining fields carry no information about the trigger.
    void TriggerEnter(Ref<Collider> other) override { RecordCallback(ComponentCallback::TriggerEnter, {other}); }
    void TriggerStay(Ref<Collider> other) override { RecordCallback(ComponentCallback::TriggerStay, {other}); }
    void TriggerExit(Ref<Collider> other) override { RecordCallback(ComponentCallback::TriggerExit, {other}); }

    int CountCallbacks(ComponentCallback callback) const {
        return std::count_if(events.begin(), events.end(), [&](const Event& e) { return e.callback == callback; });
    }

private:
    void RecordCallback(ComponentCallback callback, const Contact& contact) {
        // Stores the event before the hook runs, so it isn't lost if the hook throws. Nothing may
        // touch the recorder after the hook, which may have destroyed it.
        events.push_back({callback, contact});
        if (onContact) onContact(callback, contact);
    }
};

/// The base class of the physics tests. Each test starts with an empty scene and normal gravity, and adds objects to
/// it.
class PhysicsTest : public testing::Test {
protected:
    void TearDown() override {
        while (!Scene::get_roots().empty()) Scene::DestroyNow(Scene::get_roots().back());
        // Runs one frame on the empty scene, so that the loop sees the removals before the next
        // test adds objects.
        Loop::RunFrame();
        Physics::set_gravity({0, -9.81f, 0});
    }

    static Ref<SceneObject> AddObject(Vector3 position, Ref<SceneObject> parent = nullptr) {
        Ref<SceneObject> object = Scene::New("object", parent);
        object->set_position(position);
        return object;
    }
    static Ref<SceneObject> AddStaticBox(Vector3 position, Vector3 size) {
        Ref<SceneObject> object = AddObject(position);
        object->AddComponent<BoxCollider>()->size = size;
        return object;
    }
    static Ref<Rigidbody> AddBox(Vector3 position, float mass = 1, float size = 1) {
        Ref<SceneObject> object = AddObject(position);
        // `size` sets only the height and depth. The width along x stays 1, so boxes at the same x
        // always overlap on that axis.
        object->AddComponent<BoxCollider>()->size = {1, size, size};
        return AddRigidbody(object, mass);
    }
    static Ref<Rigidbody> AddBall(Vector3 position, float mass = 1, float radius = 0.5f) {
        Ref<SceneObject> object = AddObject(position);
        object->AddComponent<CircleCollider>()->radius = radius;
        return AddRigidbody(object, mass);
    }
    static Ref<Rigidbody> AddRigidbody(Ref<SceneObject> object, float mass) {
        Ref<Rigidbody> body = object->AddComponent<Rigidbody>();
        body->mass = mass;
        // Without drag, the angular speeds in the tests follow from torques, motors and contacts
        // alone.
        body->angularDrag = 0;
        return body;
    }
    // The expected values in the tests count each frame as 0.02 seconds, so 50 frames are one
    // second.
    static void RunFrames(int frameCount) {
        for (int i = 0; i < frameCount; ++i) Loop::RunFrame();
    }
};

}  // namespace brawl::engine
