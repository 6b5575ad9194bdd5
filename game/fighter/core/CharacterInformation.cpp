/*
 * Keeps the timers and ground state of a fighter up to date, which other components read and
 * partly reset. Start gives the rigid bodies a ground checker; in each frame, Update combines the
 * results of these checkers and then advances the timers. Landing effects, the overhang and the
 * lying state are derived from the same contacts and timers.
 */
#include "game/fighter/core/CharacterInformation.h"

#include "engine/audio/AudioClip.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Material.h"
#include "engine/render/ParticleSystem.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/core/CheckForGroundCollision.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/lua/CSCallback.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

void CharacterInformation::Start() {
    Ref<SceneObject> body = get_object()->get_root()->GetChild(0);
    // The checkers must be added before they are collected below. The list is not refreshed later,
    // so a body that joins the fighter afterwards doesn't count for the ground check.
    for (const Ref<Rigidbody>& rig : body->GetComponentsInChildren<Rigidbody>())
        rig->get_object()->AddComponent<CheckForGroundCollision>();
    groundCheckers = GetComponentsInChildren<CheckForGroundCollision>();
    headTransform = FindPart<Head>(get_object());
    landParts = FindPart<LandParticle>(get_object());
}

void CharacterInformation::Update() {
    float dt = Time::get_deltaTime();
    // While the fighter is dead, this holds the timer near -10, so that it never counts as having
    // got up.
    if (isDead) sinceFallen = -10;
    CheckIfGrounded();
    sinceFallen += dt;
    sinceJumped += dt;
    sinceWall += dt;
    sinceGrabbed = (isBeingGrabbed ? 0 : sinceGrabbed + dt) + dt;
    sinceThrown += dt;
    if (isGrounded) {
        // The time in the air must be tested before it is reset. Controller::Jump sets
        // sinceGrounded to 1, so even a short jump ends with these effects, while a drop of 0.3
        // seconds from an edge doesn't show them.
        if (sinceGrounded > 0.4f) PlayLandingEffects();
        sinceGrounded = 0;
    } else {
        sinceGrounded += dt;
    }
}

void CharacterInformation::PlayLandingEffects() {
    if (landParts)
        for (const Ref<ParticleSystem>& dust : landParts->GetComponentsInChildren<ParticleSystem>()) {
            dust->get_object()->set_position(landPosition);
            dust->Play();
        }
    AudioManager::PlayFrom(get_object(), landClips, 0.4f);
    ScreenshakeHandler::Shake({0, -0.01f, 0});
}

void CharacterInformation::CheckIfGrounded() {
    isGrounded = false;
    for (const Ref<CheckForGroundCollision>& checker : groundCheckers) {
        if (!checker || !checker->isGrounded) continue;
        float distance = Distance(headTransform->get_position(), checker->collisionPosition);
        // The first contact found replaces the distance left over from the previous frame; after
        // that, only a contact nearer to the head does.
        if (distance < shortestDistanceFromHeadToGround || !isGrounded) {
            shortestDistanceFromHeadToGround = distance;
            landPosition = checker->collisionPosition;
        }
        if (sinceJumped > 0.2f) {  // Ignore the ground just after a jump, while the feet still touch it.
            isGrounded = true;
            canMultiJump = false;
            jumpedTimes = 0;
        }
    }
    // Affects only isGrounded. Without a real contact, landPosition and the jump counters keep
    // their values.
    if (alwaysStand) isGrounded = true;
}

float CharacterInformation::get_overhang() {
    // The limits start in reverse order, so that they stay reversed if nothing is touched, which
    // gives 0 below. Left means a larger z: with contacts at z = 1 and z = 3, a torso at z = 4
    // gives 1, and a torso at z = 0.5 gives -0.5.
    float leftmostContact = -std::numeric_limits<float>::infinity(), rightmostContact = -leftmostContact;
    for (const Ref<CheckForGroundCollision>& checker : groundCheckers) {
        if (!checker || !checker->isGrounded) continue;
        leftmostContact = std::max(leftmostContact, checker->collisionPosition.z);
        rightmostContact = std::min(rightmostContact, checker->collisionPosition.z);
    }
    if (leftmostContact < rightmostContact || !mainRig) return 0;
    float torsoPosition = mainRig->get_object()->get_position().z;
    return torsoPosition - Clamp(torsoPosition, rightmostContact, leftmostContact);
}

bool CharacterInformation::get_isLying() {
    constexpr float kCosineOf60Degrees = 0.5f;
    // The up vector has length 1, so its y is the cosine of the tilt. The time limit lets a
    // fighter that bounces briefly still count as lying.
    return sinceGrounded < 0.3f && mainRig && mainRig->get_object()->get_up().y < kCosineOf60Degrees;
}

// Update counts this up: after Fall(2), the value rises from -2 and passes 0 two seconds later.
void CharacterInformation::Fall(float time) { sinceFallen = -time; }

void CharacterInformation::SetCharMaterial(Ref<Material> mat) {
    if (mat == myMaterial) return;
    myMaterial = mat;
    if (GameEntry::Event)
        GameEntry::Event->Fire(this, ReferencePool::Acquire<GameRuntime::CharacterMaterialChangeEventArgs>());
    CSCallback::CallIfDefined("OnSetCharMaterial", get_globld_id(), mat);
}

Ref<Material> CharacterInformation::GetCharMaterial() { return myMaterial; }

// Returns 0 if the object has no Controller.
int CharacterInformation::get_globld_id() {
    Ref<Controller> controller = GetComponent<Controller>();
    return controller ? controller->global_id : 0;
}

}  // namespace brawl
