#include "game/arena/hazards/TreadMill.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/core/CharacterInformation.h"

namespace brawl {

constexpr float kBeltForce = 500, kSecondsCarried = 0.3f;

float TreadMill::SideOf(Vector3 point) { return get_object()->InverseTransformPoint(point).y < 0 ? -1 : 1; }

/// Pushes a body along the belt. The push grows with the body's drag, so that bodies with different drag move at a
/// similar speed.
void TreadMill::Push(const Ref<Rigidbody>& body, float side) {
    float strength = Time::get_deltaTime() * kBeltForce * side * scale * Clamp(body->drag, 3, 10);
    body->AddForce(get_object()->get_forward() * strength, engine::ForceMode::Acceleration);
}

void TreadMill::ContactBegin(const Contact& contact) { ContactStay(contact); }

void TreadMill::ContactStay(const Contact& contact) {
    if (!contact.rigidbody || contact.rigidbody->isKinematic || !contact.hasPoint) return;
    float side = SideOf(contact.point);
    const Ref<SceneObject>& touching = contact.rigidbody->get_object();
    Ref<SceneObject> root = touching->get_root();
    if (Ref<CharacterInformation> info = root->GetComponent<CharacterInformation>()) {
        if (std::ranges::find(treadmillPeople, info, &TreadmillPerson::info) == treadmillPeople.end())
            treadmillPeople.push_back({info, root->GetComponentsInChildren<Rigidbody>()});
    } else {
        Vector3 step = get_object()->get_forward() * (Time::get_deltaTime() * side * scale);
        touching->set_position(touching->get_position() + step);
    }
    Push(contact.rigidbody, side);
}

void TreadMill::Update() {
    for (TreadmillPerson& person : treadmillPeople) {
        if (!person.rigs.front()) {
            person.time = kSecondsCarried;
            continue;
        }
        float side = SideOf(person.rigs.front()->get_object()->get_position());
        for (const Ref<Rigidbody>& part : person.rigs)
            if (part) Push(part, side);
        person.time += Time::get_deltaTime();
    }
    std::erase_if(treadmillPeople, [](const auto& person) { return Time::Reached(person.time, kSecondsCarried); });
}

}  // namespace brawl
