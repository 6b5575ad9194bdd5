/*
 * Redraws a fighter's face each frame from the state of components on the fighter's root object,
 * which Start looks up. LateUpdate first puts the face on the head, then moves the eyes and pupils
 * within it. It ends by choosing between open, closed and dead eyes.
 */
#include "game/fighter/skins/Face.h"

#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"

namespace brawl {

void Face::Start() {
    Ref<SceneObject> root = get_object()->get_root();
    controller = root->GetComponent<Controller>();
    info = root->GetComponent<CharacterInformation>();
    health = root->GetComponent<HealthHandler>();
    untilBlink = Random::Range(1, 4);
}

void Face::LateUpdate() {
    SceneObject& self = *get_object();
    self.set_pose(head->get_pose());
    float faceOffset = controller->GetLookDirection() ? -turn : turn;
    // Converts the aim to the local space of the face, so the head's pose must already be set.
    Vector3 pupilOffset = self.InverseTransformDirection(controller->get_Aimer()->get_forward()) * pupilReach;
    // UpdateBlinkTimer stands first so that && can't skip it. The timer keeps running while the
    // fighter is hurt or dead.
    bool isHurt = health->sinceDamage < 0.35f, isDead = info->isDead,
         isClosed = UpdateBlinkTimer() && !isHurt && !isDead;
    for (size_t i = 0; i < eyes.size(); ++i) {
        Vector3 position = eyes[i]->get_localPosition();
        float eyeDistance = 0.075f * (i == 0 ? 1 : -1);
        eyes[i]->set_localPosition({position.x, position.y, faceOffset + eyeDistance});
        eyes[i]->set_localScale({1, isHurt ? 1.35f : 1, 1});
        eyes[i]->SetActive(!isClosed && !isDead);
        pupils[i]->set_localPosition({-0.01f, pupilOffset.y, pupilOffset.z});
    }
    closedEyes->SetActive(isClosed);
    deadEyes->SetActive(isDead);
    for (const Ref<SceneObject>& replacement : {closedEyes, deadEyes})
        replacement->set_localPosition({0, 0, faceOffset});
}

/// Advances the timer of the blinking. Returns whether the eyes are closed.
bool Face::UpdateBlinkTimer() {
    constexpr float kBlink = 0.12f;
    untilBlink -= Time::get_deltaTime();
    // The eyes stay closed while the timer runs from 0 down to -0.12. Then the next pause is
    // drawn.
    if (untilBlink < -kBlink) untilBlink = Random::Range(1.5f, 5);
    return untilBlink < 0;
}

}  // namespace brawl
