#include <cmath>

#include "engine/physics/Joint.h"
#include "engine/types/Random.h"
#include "tests/physics/Arena.h"

namespace brawl::engine {
namespace {

class ChangeTest : public Arena, public testing::WithParamInterface<int> {};

// Changes random objects between the steps and in contact callbacks. Their positions must always stay valid.
TEST_P(ChangeTest, AnythingMayHappenToAnyObject) {
    Random::Seed(GetParam());
    std::vector<Ref<SceneObject>> things;
    auto place = [] { return Vector3(0, Random::Range(0, 6), Random::Range(-4, 4)); };
    auto any = [&] { return things[Random::RangeInt(0, int(things.size()))]; };
    std::function<void()> change = [&] {
        Ref<SceneObject> thing = any();
        if (things.size() < 15 || !thing) {
            thing = Put(place());
            switch (Random::RangeInt(0, 3)) {
                case 0: thing->AddComponent<BoxCollider>(); break;
                case 1: thing->AddComponent<CircleCollider>(); break;
                default: thing->AddComponent<CapsuleCollider>()->radius = 0.2f;
            }
            if (Random::RangeInt(0, 4)) Body(thing, Random::Range(1, 100));
            thing->AddComponent<Witness>()->then = [&](ComponentCallback moment, const Contact&) {
                if (moment != ComponentCallback::ContactStay && Random::RangeInt(0, 20) == 0) change();
            };
            std::erase_if(things, [](const Ref<SceneObject>& t) { return !t; });
            things.push_back(thing);
            return;
        }
        Ref<Rigidbody> body = thing->GetComponent<Rigidbody>();
        Ref<Collider> collider = thing->GetComponent<Collider>();
        Ref<SceneObject> other = any();
        switch (Random::RangeInt(0, 15)) {
            case 0: return Scene::DestroyNow(thing);
            case 1: return Scene::Destroy(thing);
            case 2: return thing->SetActive(!thing->get_activeSelf());
            case 3: return thing->set_position(place());
            case 4: return thing->set_eulerAngles({Random::Range(0, 360), Random::RangeInt(0, 2) * 180.0f, 0});
            case 5:
                return thing->set_localScale(
                    {1, Random::RangeInt(-1, 2) * Random::Range(0.5f, 1.5f), Random::Range(0, 1)});
            case 6:
                for (SceneObject* above = other.get(); above; above = above->get_parent().get())
                    if (above == thing.get()) return;
                return thing->SetParent(Random::RangeInt(0, 2) ? other : nullptr, Random::RangeInt(0, 2));
            case 7: return body ? Scene::DestroyNow(body) : void(Body(thing, 5));
            case 8: return collider ? Scene::DestroyNow(collider) : void(thing->AddComponent<BoxCollider>());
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
                if (Ref<Joint> joint = thing->GetComponent<Joint>()) return Scene::DestroyNow(joint);
                return;
            default:
                if (!body || !other || other == thing) return;
                Ref<Joint> joint;
                if (Random::RangeInt(0, 2))
                    joint = thing->AddComponent<FixedJoint>();
                else if (Random::RangeInt(0, 2))
                    joint = thing->AddComponent<HingeJoint>();
                else
                    joint = thing->AddComponent<RopeJoint>();
                joint->connectedBody = other->GetComponent<Rigidbody>();
                joint->breakForce = 20000;
        }
    };
    things.push_back(nullptr);
    for (int i = 0; i < 4000; ++i) {
        change();
        Run(1);
        for (const Ref<SceneObject>& thing : things)
            if (thing && thing->get_activeInHierarchy()) {
                ASSERT_TRUE(std::isfinite(thing->get_position().get_sqrMagnitude())) << i;
            }
    }
}

// With these random seeds, the test has found broken joints and crashes of the solver.
INSTANTIATE_TEST_SUITE_P(Seeds, ChangeTest, testing::Values(8, 14, 56, 92));

}  // namespace
}  // namespace brawl::engine
