/*
 * Drives the physics engine with a seeded stream of random scene edits and checks that it stays
 * numerically sound. One lambda, `change`, creates, edits or destroys objects. The test loop calls
 * it before each frame, and contact callbacks may call it again in the middle of a step. Both
 * paths share the vector `objects`, whose handles turn null once their objects are destroyed.
 * After each frame, the position of each listed active object must be finite.
 */
#include <cmath>

#include "engine/physics/Joint.h"
#include "engine/types/Random.h"
#include "tests/physics/PhysicsTest.h"

namespace brawl::engine {
namespace {

class ChangeTest : public PhysicsTest, public testing::WithParamInterface<int> {};

// Changes random objects between the steps and in contact callbacks. Their positions must always stay valid.
TEST_P(ChangeTest, RandomChangesKeepAllPositionsValid) {
    // The seed must be set before the first random call, so that each parameter starts its own
    // sequence of edits.
    Random::Seed(GetParam());
    std::vector<Ref<SceneObject>> objects;
    auto place = [] { return Vector3(0, Random::Range(0, 6), Random::Range(-4, 4)); };
    // The upper bound of RangeInt is excluded, so the index fits, but the list must not be empty.
    // The result may be a null handle.
    auto any = [&] { return objects[Random::RangeInt(0, int(objects.size()))]; };
    std::function<void()> change = [&] {
        Ref<SceneObject> object = any();
        // Creates an object while the list is short, or in place of a dead one. At 15 entries with
        // 2 dead, picking a dead one erases both and adds one, which leaves 14. So the list levels
        // off at about 15.
        if (objects.size() < 15 || !object) {
            object = AddObject(place());
            switch (Random::RangeInt(0, 3)) {
                case 0: object->AddComponent<BoxCollider>(); break;
                case 1: object->AddComponent<CircleCollider>(); break;
                default: object->AddComponent<CapsuleCollider>()->radius = 0.2f;
            }
            // Three objects in four get a body. The others stay static colliders.
            if (Random::RangeInt(0, 4)) AddRigidbody(object, Random::Range(1, 100));
            // ContactStay is left out because it repeats while objects touch. One in 20 of the
            // other callbacks nests a change, which may even destroy the object whose callback is
            // running.
            object->AddComponent<ContactRecorder>()->onContact = [&](ComponentCallback callback, const Contact&) {
                if (callback != ComponentCallback::ContactStay && Random::RangeInt(0, 20) == 0) change();
            };
            std::erase_if(objects, [](const Ref<SceneObject>& t) { return !t; });
            objects.push_back(object);
            return;
        }
        Ref<Rigidbody> body = object->GetComponent<Rigidbody>();
        Ref<Collider> collider = object->GetComponent<Collider>();
        Ref<SceneObject> other = any();
        switch (Random::RangeInt(0, 15)) {
            case 0: return Scene::DestroyNow(object);
            case 1: return Scene::Destroy(object);
            case 2: return object->SetActive(!object->get_activeSelf());
            case 3: return object->set_position(place());
            // A y angle of 0 or 180 keeps the object in the plane x = 0, but may turn it to face
            // the other way.
            case 4: return object->set_eulerAngles({Random::Range(0, 360), Random::RangeInt(0, 2) * 180.0f, 0});
            case 5:
                // The integer factor is -1, 0 or 1, so the y scale may be mirrored, flat or
                // normal, for example -1 * 0.8 = -0.8.
                return object->set_localScale(
                    {1, Random::RangeInt(-1, 2) * Random::Range(0.5f, 1.5f), Random::Range(0, 1)});
            case 6:
                // Walks from `other` up to its root. If `object` is on that path, the new parent
                // would close a cycle. A null `other` skips the loop and detaches the object.
                for (SceneObject* above = other.get(); above; above = above->get_parent().get())
                    if (above == object.get()) return;
                return object->SetParent(Random::RangeInt(0, 2) ? other : nullptr, Random::RangeInt(0, 2));
            case 7: return body ? Scene::DestroyNow(body) : void(AddRigidbody(object, 5));
            case 8: return collider ? Scene::DestroyNow(collider) : void(object->AddComponent<BoxCollider>());
            case 9:
                if (collider) collider->isTrigger = !collider->isTrigger;
                return;
            case 10:
                if (collider) collider->set_enabled(!collider->get_enabled());
                return;
            case 11:
                if (body) body->isKinematic = !body->isKinematic;
                return;
            case 12:
                if (body) body->AddForceAtPosition(place() * 10, place(), ForceMode::Impulse);
                return;
            case 13:
                if (Ref<Joint> joint = object->GetComponent<Joint>()) return Scene::DestroyNow(joint);
                return;
            default:
                // `other` may still lack a body. Then `connectedBody` is null, and the joint holds
                // the object to the world instead.
                if (!body || !other || other == object) return;
                Ref<Joint> joint;
                if (Random::RangeInt(0, 2))
                    joint = object->AddComponent<FixedJoint>();
                else if (Random::RangeInt(0, 2))
                    joint = object->AddComponent<HingeJoint>();
                else
                    joint = object->AddComponent<RopeJoint>();
                joint->connectedBody = other->GetComponent<Rigidbody>();
                joint->breakForce = 20000;
        }
    };
    // The null entry gives `any` something to pick in the first call, which then creates the first
    // object and erases this entry.
    objects.push_back(nullptr);
    for (int i = 0; i < 4000; ++i) {
        change();
        RunFrames(1);
        for (const Ref<SceneObject>& object : objects)
            if (object && object->get_activeInHierarchy()) {
                // One NaN or infinite coordinate makes the squared length non-finite too, so a
                // single check covers all three.
                ASSERT_TRUE(std::isfinite(object->get_position().get_sqrMagnitude())) << i;
            }
    }
}

// Earlier versions of the engine had broken joints or crashes with these random seeds.
INSTANTIATE_TEST_SUITE_P(Seeds, ChangeTest, testing::Values(8, 14, 56, 92));

}  // namespace
}  // namespace brawl::engine
