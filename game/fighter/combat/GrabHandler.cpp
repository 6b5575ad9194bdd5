#include "game/fighter/combat/GrabHandler.h"

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/Strike.h"
#include "game/arena/shots/ThrownWeapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkSyncableObject.h"
#include "game/presentation/camera/ScreenshakeHandler.h"
#include "game/presentation/sound/AudioManager.h"

namespace brawl {

using engine::ForceMode;

void GrabHandler::Start() {
    grabbers = GetComponentsInChildren<Grabber>();
    aim = FindPart<AimTarget>(get_object());
    torso = FindOn<Rigidbody, Torso>(get_object());
    ourInfo = GetComponent<CharacterInformation>();
}

void GrabHandler::StartNewGrab() {
    if (counter > 0.25f) isGrabbing = true;
}

void GrabHandler::StopGrabbing() { EndGrab(); }

/// Returns true for everything from which a fighter can hang: the ground, moving platforms, and things that a joint
/// connects to the ground.
static bool IsAnchored(const Ref<Rigidbody>& rig) {
    if (!rig || rig->isKinematic) return true;
    Ref<engine::Joint> joint = rig->GetComponent<engine::Joint>();
    return joint && !joint->connectedBody;
}

/// Makes remote fighters and things follow the hands that hold them, although another device controls their movement.
static void KeepInHand(const Ref<Rigidbody>& rig) {
    if (!rig || !MatchmakingHandler::get_IsNetworkMatch()) return;
    if (Ref<NetworkPlayer> fighter = rig->get_object()->get_root()->GetComponent<NetworkPlayer>())
        fighter->KeepInHand();
    else if (auto thing = rig->GetComponentInParent<NetworkSyncableObject>())
        thing->KeepInHand();
}

bool GrabHandler::PreventsGettingUp(const Ref<Rigidbody>& held) { return IsAnchored(held) && ourInfo->get_isLying(); }

void GrabHandler::StartGrab(Ref<Rigidbody> rig) {
    heldBody = rig;
    KeepInHand(rig);
    for (const Ref<Collider>& collider : collidersToDisable)
        if (collider) collider->set_enabled(false);
    isHoldingSomethingAnchored = IsAnchored(rig);
    info = rig ? rig->get_object()->get_root()->GetComponent<CharacterInformation>() : nullptr;
    if (info) info->isBeingGrabbed = true;
    isHoldingSomething = hasGrabbed = true;
    PlayGrabEffects();
}

void GrabHandler::PlayGrabEffects() { AudioManager::PlayFrom(get_object(), grabClips, 0.4f); }
void GrabHandler::PlayThrowEffects() {
    AudioManager::PlayFrom(get_object(), throwClips);
    ScreenshakeHandler::Shake(aim->get_forward() * 0.5f);
}

void GrabHandler::EndGrab() {
    if (!isGrabbing && !isHoldingSomething && !isHoldingSomethingAnchored && !isCarryingSomething) return;
    for (const Ref<Collider>& collider : collidersToDisable)
        if (collider) collider->set_enabled(true);
    if (isHoldingSomethingAnchored) ourInfo->sinceWall = 0;  // lets the fighter jump for a moment, as from a wall
    isGrabbing = isHoldingSomething = isHoldingSomethingAnchored = isCarryingSomething = false;
    for (const Ref<Grabber>& hand : grabbers)
        if (hand) hand->LetItGo();
    heldRig = heldBody = nullptr;
    if (info) info->isBeingGrabbed = false;
    info = nullptr;
}

void GrabHandler::BreakFree() {
    auto isOurs = [this](const Component& part) { return part.get_object()->get_root() == get_object(); };
    for (const Ref<engine::Joint>& joint : Scene::FindAll<engine::Joint>())
        if (isOurs(*joint) != (joint->connectedBody && isOurs(*joint->connectedBody))) Scene::Destroy(joint);
    throwing.Stop();
    EndGrab();
}

void GrabHandler::FixedStep() {
    float step = Time::get_fixedDeltaTime();
    grabStrength = Clamp(grabStrength + 0.3f * step, -0.5f, 1);
    auto holds = [](const Ref<Grabber>& hand) { return hand && hand->get_isHolding(); };
    for (const Ref<Grabber>& hand : grabbers)
        if (hand && !holds(hand)) hand->LetItGo();  // the joint broke, or the thing was destroyed
    bool isEmpty = isHoldingSomething && std::none_of(grabbers.begin(), grabbers.end(), holds);
    if (grabStrength < 0 || isEmpty || (isHoldingSomething && PreventsGettingUp(heldBody))) EndGrab();
    KeepInHand(heldBody);
    if (isCarryingSomething && !info && heldRig) CarryAboveHead();
    counter = isHoldingSomething ? 0 : counter + step;
}

/// Holds a thing above the fighter's head. The counterforce on the torso is necessary, because the fighter would
/// otherwise rise together with the thing.
void GrabHandler::CarryAboveHead() {
    Vector3 from = heldRig->get_object()->get_position(), body = torso->get_object()->get_position();
    if (from.y > body.y - 0.3f) {
        Vector3 force = (Vector3(from.x, body.y + 1.7f, from.z) - from) * 30000;
        heldRig->AddForce(force);
        torso->AddForce(-force);
    }
    heldRig->set_velocity(heldRig->get_velocity() * 0.85f);
}

void GrabHandler::Throw() {
    if (heldRig && throwing.get_done()) throwing = StartRoutine(ThrowObject(heldRig));
}

void GrabHandler::SlowDown(const CharacterInformation& character, float drag) {
    if (Ref<RigidbodySettings> settings = character.GetComponent<RigidbodySettings>())
        for (const Ref<DragHandler>& handler : settings->dragHandlers)
            if (handler) handler->setDragNow(drag);
}

/// Notes who has thrown a fighter, so that it counts as a kill if the fighter falls out of the arena. The fighter's own
/// device is notified, too, because it decides whether the fighter falls.
void GrabHandler::RecordThrower(const CharacterInformation& character) {
    Ref<Controller> thrown = character.GetComponent<Controller>();
    if (!thrown) return;
    thrown->damager = GetComponent<Controller>();
    if (MatchmakingHandler::get_IsNetworkMatch())
        thrown->get_NetworkPlayer()->UnitWasDamaged(0, false, DamageType::Thrown, false, {}, {});
}

/// Changes the velocity of a body. Uses an impulse, because messages to other devices round pushes to multiples of 100,
/// and most velocities are smaller.
static void ChangeVelocity(const Ref<Rigidbody>& body, Vector3 velocity) {
    if (body) Push(body, velocity * body->mass, ForceMode::Impulse);
}

Routine GrabHandler::ThrowObject(Ref<Rigidbody> target) {
    constexpr float kSpeed = 2;
    Vector3 direction = aim->get_forward();
    Ref<CharacterInformation> character = info;
    if (character) {
        character->Fall(0.5f);
        SlowDown(*character, 3);
        RecordThrower(*character);
    }
    for (float t = 0; t < 1;) {
        t += Time::get_deltaTime() * kSpeed / animationLength;
        Vector3 push = direction * animationCurve.Evaluate(t);
        if (character) {
            Push(character->mainRig, push * (Time::get_deltaTime() * 25000), ForceMode::Acceleration);
            engine::AddForce(target, push * (Time::get_deltaTime() * 700), ForceMode::Acceleration);
        } else if (target) {
            Vector3 force = push * (Time::get_deltaTime() * 3000000);
            Push(target, force / target->mass, ForceMode::Acceleration);
            torso->AddForce(-force);  // prevents the thing from dragging the fighter along
        }
        co_await NextFrame{};
    }
    if (character) {
        ChangeVelocity(character->mainRig, direction * 40);
        ChangeVelocity(target, direction * 70);
        SlowDown(*character, 2);
        character->sinceThrown = 0;
    } else {
        constexpr float kThrowSpeed = 10;  // speed in units/s that a throw adds, whatever the mass
        if (target) Push(target, direction * (1000 + kThrowSpeed * target->mass), ForceMode::Impulse);
        if (target)
            VentrelExtension::GetOrAddComponent<IsBeingThrown>(target->get_object())->owner =
                GetComponent<Controller>();
    }
    hasThrown = true;
    PlayThrowEffects();
    for (const Ref<Grabber>& hand : grabbers) hand->LetItGo();
    EndGrab();
}

// --- Grabber

void Grabber::Start() { grabHandler = get_object()->get_root()->GetComponent<GrabHandler>(); }

void Grabber::LetItGo() {
    Scene::Destroy(joint);
    joint = nullptr;
}

/// Returns whether the hand still holds something. A joint to the ground stays when that part of the ground disappears,
/// such as a ghost platform, so this checks the ground as well.
bool Grabber::get_isHolding() {
    if (!joint) return false;
    if (joint->connectedBody) return joint->connectedBody->get_isActiveAndEnabled();
    return touched && touched->get_isActiveAndEnabled();
}

Ref<Rigidbody> Grabber::get_held() { return joint ? joint->connectedBody : nullptr; }

void Grabber::ContactBegin(const Contact& contact) {
    if (!grabHandler || grabHandler->grabStrength < 0.5f || !grabHandler->isGrabbing || joint || !contact.hasPoint)
        return;
    if (IsDebris(*contact.collider->get_object()) || grabHandler->PreventsGettingUp(contact.rigidbody)) return;
    for (const Ref<Grabber>& hand : grabHandler->grabbers)  // both hands must hold the same thing
        if (hand->get_isHolding() && hand->get_held() && hand->get_held() != contact.rigidbody) return;
    grabHandler->StartGrab(contact.rigidbody);
    touched = contact.collider;
    joint = get_object()->AddComponent<FixedJoint>();
    joint->anchor = get_object()->InverseTransformPoint(contact.point);
    joint->connectedBody = contact.rigidbody;
}

}  // namespace brawl
