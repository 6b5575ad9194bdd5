/*
 * Moves bodies along the belt in two ways. ContactStay pushes the touching body directly, and also
 * enters a fighter into treadmillPeople. Update then pushes all body parts of the listed fighters,
 * even those that don't touch the belt, until their time is up.
 */
#include "game/arena/hazards/TreadMill.h"

#include "engine/physics/Rigidbody.h"
#include "game/fighter/core/CharacterInformation.h"

namespace brawl {

constexpr float kBeltForce = 500, kSecondsCarried = 0.3f;

float TreadMill::GetBeltDirectionSign(Vector3 point) {
    // The sign comes from the belt's local space, so it stays correct when the belt is rotated.
    return get_object()->InverseTransformPoint(point).y < 0 ? -1 : 1;
}

/// Pushes a body along the belt. The push grows with the body's drag, so that bodies with different drag move at a
/// similar speed.
void TreadMill::PushAlongBelt(const Ref<Rigidbody>& body, float directionSign) {
    // Example: with a scale of 1, a drag of 5 and a frame of 0.02 seconds, the result is 0.02 *
    // 500 * 5 = 50. A drag below 3 counts as 3.
    float acceleration = Time::get_deltaTime() * kBeltForce * directionSign * scale * Clamp(body->drag, 3, 10);
    body->AddForce(get_object()->get_forward() * acceleration, engine::ForceMode::Acceleration);
}

void TreadMill::ContactBegin(const Contact& contact) { ContactStay(contact); }

void TreadMill::ContactStay(const Contact& contact) {
    if (!contact.rigidbody || contact.rigidbody->isKinematic || !contact.hasPoint) return;
    float direction = GetBeltDirectionSign(contact.point);
    const Ref<SceneObject>& object = contact.rigidbody->get_object();
    Ref<SceneObject> root = object->get_root();
    if (Ref<CharacterInformation> info = root->GetComponent<CharacterInformation>()) {
        if (std::ranges::find(treadmillPeople, info, &TreadmillPerson::info) == treadmillPeople.end())
            treadmillPeople.push_back({info, root->GetComponentsInChildren<Rigidbody>()});
    } else {
        // Other objects are also shifted directly, by 1 unit per second at a scale of 1.
        Vector3 offset = get_object()->get_forward() * (Time::get_deltaTime() * direction * scale);
        object->set_position(object->get_position() + offset);
    }
    PushAlongBelt(contact.rigidbody, direction);
}

void TreadMill::Update() {
    for (TreadmillPerson& person : treadmillPeople) {
        if (!person.rigs.front()) {
            // If the first body is gone, the time is set to its end, so that the entry is removed
            // below, after the loop.
            person.time = kSecondsCarried;
            continue;
        }
        float direction = GetBeltDirectionSign(person.rigs.front()->get_object()->get_position());
        for (const Ref<Rigidbody>& bodyPart : person.rigs)
            if (bodyPart) PushAlongBelt(bodyPart, direction);
        person.time += Time::get_deltaTime();
    }
    std::erase_if(treadmillPeople, [](const auto& person) { return Time::Reached(person.time, kSecondsCarried); });
}

}  // namespace brawl
