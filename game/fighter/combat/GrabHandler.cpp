#include "game/fighter/combat/GrabHandler.h"

#include <algorithm>

#include "engine/audio/AudioClip.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/Damage.h"
#include "game/arena/shots/ThrownWeapon.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/props/NetworkShot.h"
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

/// Returns whether a fighter can hang from this body. It can hang from the ground, from moving platforms, and from
/// objects that a joint connects to the ground.
static bool IsAnchored(const Ref<Rigidbody>& rig) {
    if (!rig || rig->isKinematic) return true;
    Ref<engine::Joint> joint = rig->GetComponent<engine::Joint>();
    return joint && !joint->connectedBody;
}

/// Makes a remote fighter or object follow the hands that hold it. Otherwise, the device that controls it would
/// determine its position.
static void KeepInHand(const Ref<Rigidbody>& rig) {
    if (!rig || !MatchmakingHandler::get_IsNetworkMatch()) return;
    if (Ref<NetworkPlayer> fighter = rig->get_object()->get_root()->GetComponent<NetworkPlayer>())
        fighter->FollowHolder();
    else if (auto object = rig->GetComponentInParent<NetworkSyncableObject>())
        object->FollowHolder();
    else if (auto shot = rig->GetComponent<NetworkShot>())
        shot->TakeControl();
}

bool GrabHandler::PreventsGettingUp(const Ref<Rigidbody>& grabbedBody) {
    return IsAnchored(grabbedBody) && ourInfo->get_isLying();
}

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

void GrabHandler::DetachFromEverything() {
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
        if (hand && (!isGrabbing || !holds(hand))) hand->LetItGo();  // the held object may have disappeared
    bool isEmpty = isHoldingSomething && std::none_of(grabbers.begin(), grabbers.end(), holds);
    if (grabStrength < 0 || isEmpty || (isHoldingSomething && PreventsGettingUp(heldBody))) EndGrab();
    KeepInHand(heldBody);
    if (isCarryingSomething && !info && heldRig) LiftObjectAboveHead();
    counter = isHoldingSomething ? 0 : counter + step;
}

bool GrabHandler::IsHeldObjectLifted() {
    return heldRig && heldRig->get_object()->get_position().y > torso->get_object()->get_position().y - 0.3f;
}

/// Pushes the held object to a position above the fighter's head. The torso is pushed in the opposite direction.
/// Otherwise, the fighter would rise together with the object.
void GrabHandler::LiftObjectAboveHead() {
    if (IsHeldObjectLifted()) {
        Vector3 objectPosition = heldRig->get_object()->get_position(),
                torsoPosition = torso->get_object()->get_position();
        Vector3 force = (Vector3(objectPosition.x, torsoPosition.y + 1.7f, objectPosition.z) - objectPosition) * 30000;
        heldRig->AddForce(force);
        torso->AddForce(-force);
    }
    heldRig->set_velocity(heldRig->get_velocity() * 0.85f);
}

void GrabHandler::Throw() {
    if (heldRig && throwing.get_done()) throwing = StartRoutine(ThrowObject(heldRig));
}

void GrabHandler::SetDragOfBodyParts(const CharacterInformation& fighter, float drag) {
    if (Ref<RigidbodySettings> settings = fighter.GetComponent<RigidbodySettings>())
        for (const Ref<DragHandler>& handler : settings->dragHandlers)
            if (handler) handler->setDragNow(drag);
}

/// Stores who has thrown a fighter, so that the thrower gets the kill if the fighter falls out of the arena. In an
/// online match, this also notifies the device that controls the thrown fighter, because that device detects the fall.
void GrabHandler::MarkFighterAsThrown(const CharacterInformation& thrownFighter) {
    Ref<Controller> thrown = thrownFighter.GetComponent<Controller>();
    if (!thrown) return;
    thrown->damager = GetComponent<Controller>();
    if (MatchmakingHandler::get_IsNetworkMatch())
        thrown->get_NetworkPlayer()->UnitWasDamaged(0, false, DamageType::Thrown, false, {}, {});
}

/// Changes the velocity of a body on all devices. This sends an impulse, because network messages round each value to a
/// multiple of 100. Velocities are too small for that.
static void ChangeVelocity(const Ref<Rigidbody>& body, Vector3 velocity) {
    if (body) PushOnAllDevices(body, velocity * body->mass, ForceMode::Impulse);
}

Routine GrabHandler::ThrowObject(Ref<Rigidbody> target) {
    constexpr float kSpeed = 2;
    Vector3 direction = aim->get_forward();
    Ref<CharacterInformation> thrownFighter = info;
    if (thrownFighter) {
        thrownFighter->Fall(0.5f);
        SetDragOfBodyParts(*thrownFighter, 3);
        MarkFighterAsThrown(*thrownFighter);
    }
    for (float t = 0; t < 1 && isHoldingSomething;) {  // a jump ends the grip
        t += Time::get_deltaTime() * kSpeed / animationLength;
        Vector3 push = direction * animationCurve.Evaluate(t);
        if (thrownFighter) {
            PushOnAllDevices(thrownFighter->mainRig, push * (Time::get_deltaTime() * 25000), ForceMode::Acceleration);
            engine::AddForce(target, push * (Time::get_deltaTime() * 700), ForceMode::Acceleration);
        } else if (target) {
            Vector3 force = push * (Time::get_deltaTime() * 3000000);
            PushOnAllDevices(target, force / target->mass, ForceMode::Acceleration);
            torso->AddForce(-force);  // prevents the object from dragging the fighter along
        }
        co_await NextFrame{};
    }
    if (thrownFighter) {
        ChangeVelocity(thrownFighter->mainRig, direction * 40);
        ChangeVelocity(target, direction * 70);
        SetDragOfBodyParts(*thrownFighter, 2);
        thrownFighter->sinceThrown = 0;
    } else {
        constexpr float kThrowSpeed = 10;  // speed in units/s that a throw adds, whatever the mass
        if (target) PushOnAllDevices(target, direction * (1000 + kThrowSpeed * target->mass), ForceMode::Impulse);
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

/// Returns whether the hand still holds something. If a part of the ground disappears, the joint to it remains.
/// Therefore, this also checks whether that part still exists.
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
    for (const Ref<Grabber>& hand : grabHandler->grabbers)  // the hands can't hold two different objects
        if (hand->get_isHolding() && hand->get_held() && hand->get_held() != contact.rigidbody) return;
    grabHandler->StartGrab(contact.rigidbody);
    touched = contact.collider;
    joint = get_object()->AddComponent<FixedJoint>();
    joint->anchor = get_object()->InverseTransformPoint(contact.point);
    joint->connectedBody = contact.rigidbody;
}

}  // namespace brawl
