/*
 * Moves, turns and scales objects a little in each frame or fixed step. Where colliders or
 * kinematic bodies require it, the change goes through a Mover, which applies it in its next fixed
 * step; otherwise the object is changed directly. Translate and Spin share the delay and
 * acceleration of SlowStart, whose UpdateSpeedFactor also advances the time and must therefore run
 * once per step. ScaleRandomGameObjects adds Spin and Scaler to parts of the arena during a fight.
 */
#include "game/arena/movers/Motions.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "game/arena/movers/Mover.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/GameManager.h"
#include "game/match/maps/MapInfo.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {
namespace {

/// Returns whether the object must be moved by a Mover, which carries along the fighters that stand on it. This isn't
/// necessary for objects without colliders, and not possible for bodies that move freely or are parts of another body.
bool NeedsMover(const SceneObject& object) {
    // The search begins at the object itself. After a Mover was added, its kinematic body is found
    // here, so later calls return true again.
    Ref<Rigidbody> body = object.GetComponentInParent<Rigidbody>();
    return body ? body->isKinematic && body->get_object() == &object : bool(object.GetComponentInChildren<Collider>());
}

void MoveBy(const Ref<SceneObject>& object, Vector3 offset) {
    if (NeedsMover(*object))
        Mover::GetOrAdd(object)->Move(offset);
    else
        object->set_position(object->get_position() + offset);
}

}  // namespace

void MoveObject::Update() { MoveBy(get_object(), get_object()->get_forward() * (Time::get_deltaTime() * speed)); }

void MoveTransform::Created() {
    get_object()->set_position(get_object()->get_position() + get_object()->get_forward() * amount);
}

float SlowStart::UpdateSpeedFactor(float elapsedSeconds) {
    // The call that ends the delay still returns 0. With a delay of 0.05 and steps of 0.02, three
    // calls return 0, and the fourth starts the movement.
    if (secondsBeforeStarting > 0) {
        secondsBeforeStarting -= elapsedSeconds;
        return 0;
    }
    if (secondsToStart == 0) return multiplier;
    // With 2 seconds and steps of 0.02, each call adds 0.01, so full progress takes 100 calls. The
    // check above prevents a division by zero.
    startMultiplier = std::min(startMultiplier + elapsedSeconds / secondsToStart, 1.0f);
    return startCurve.Evaluate(startMultiplier) * multiplier;
}

void Translate::FixedStep() {
    float seconds = Time::get_fixedDeltaTime();
    MoveBy(get_object(), get_object()->TransformDirection(moveVector) * (seconds * UpdateSpeedFactor(seconds)));
}

void Spin::Start() {
    // Without "fighting", Update leaves "multiplier" at its configured value, so attacks have no
    // influence.
    if (ignoreCharacterStuff) return;
    fighting = GetComponentInParent<Fighting>();
    weapon = GetComponentInParent<Weapon>();
}

void Spin::Update() {
    // A long frame counts as 0.02 seconds at most, so the object turns more slowly instead of
    // jumping. At 90 degrees per second and factor 1, a frame turns it by no more than 1.8
    // degrees.
    float seconds = Clamp(Time::get_deltaTime(), 0, 0.02f);
    if (fighting && secondsBeforeStarting <= 0) AccelerateDuringAttacks(seconds);
    Vector3 rotationStep = spinVector * (seconds * UpdateSpeedFactor(seconds));
    if (NeedsMover(*get_object()))
        Mover::GetOrAdd(get_object())->Turn(rotationStep);
    else
        get_object()->Rotate(rotationStep);
}

void Spin::AccelerateDuringAttacks(float elapsedSeconds) {
    bool inUse = fighting->counter < 0.2f || (weapon && weapon->isActive);
    // Since a frame counts as 0.02 seconds at most, the factor covers up to a tenth of the
    // remaining difference per frame, for example 1, 0.9, 0.81 after an attack.
    multiplier = whenShoot ? Lerp(multiplier, inUse ? 1 : 0, elapsedSeconds * 5) : 0;
}

void Scaler::Update() {
    Vector3 step = Vector3::one * (Time::get_deltaTime() * speed), next = get_object()->get_localScale() + step;
    // Skip the scale 0, which many speeds reach exactly, because all frames last equally long.
    if (next.get_sqrMagnitude() < 1e-10f) next += step;
    // Only x is compared, and without its sign, because a shrinking object continues into negative
    // scales. A step that would reach the limit is dropped: at 1.39 with the limit 1.4, a step of
    // 0.02 changes nothing.
    if (std::abs(next.x) < maxScale) get_object()->set_localScale(next);
}

void MovePlayers::Start() { lastPosition = get_object()->get_position(); }

void MovePlayers::FixedStep() {
    Vector3 position = get_object()->get_position(), offset = position - lastPosition;
    // This is also updated outside of fights. Otherwise, the whole distance moved before a fight
    // would be added to the fighters in its first step.
    lastPosition = position;
    if (!GameManager::inFight || offset == Vector3::zero) return;
    for (const Ref<Controller>& fighter : Scene::FindAll<Controller>())
        fighter->get_object()->set_position(fighter->get_object()->get_position() + offset);
}

void ShrinkOverTime::Start() { localScale = get_object()->get_localScale(); }

void ShrinkOverTime::Update() {
    counter -= Time::get_deltaTime() / secondsToShrink;
    // The fraction can fall below 0 in the last frame, which would turn the object inside out.
    get_object()->set_localScale(localScale * std::max(counter, 0.0f));
    if (counter < 0) Scene::Destroy(get_object());
}

void ScaleRandomGameObjects::Start() {
    gameman = GameManager::get_Instance();
    bool online = MatchmakingHandler::get_IsNetworkMatch();
    randomState = online ? static_cast<uint64_t>(MultiplayerManager::get_CurBattleCount()) : Random::get_state();
}

void ScaleRandomGameObjects::Update() {
    counter += Time::get_deltaTime();
    // The counter stays at 0 for the first 2 seconds, so the first part is chosen after about 2.3
    // seconds of the match.
    if (!gameman || gameman->matchTime < 2) counter = 0;
    if (!gameman || !gameman->currentMapInfo) return;
    if (gameman->matchTime == 0)
        parts.clear();
    else if (parts.empty())
        AddObjectAndChildrenToParts(gameman->currentMapInfo->get_object());
    if (counter <= 0.3f) return;
    counter = 0;
    // The global state is put back afterwards, so that random numbers drawn elsewhere don't change
    // this sequence, and this sequence doesn't change them.
    uint64_t globalState = Random::get_state();
    Random::set_state(randomState);
    ScaleRandomPart();
    randomState = Random::get_state();
    Random::set_state(globalState);
}

// Parents come before their children, and an inactive child is left out with its whole subtree.
// The order matters, because parts are chosen by index.
void ScaleRandomGameObjects::AddObjectAndChildrenToParts(const Ref<SceneObject>& object) {
    parts.push_back(object);
    for (const Ref<SceneObject>& child : object->get_children())
        if (child->get_activeSelf()) AddObjectAndChildrenToParts(child);
}

void ScaleRandomGameObjects::ScaleRandomPart() {
    constexpr float kMaxScale = 1.4f;  // parent scales multiply: with 2, one object could fill the screen
    // The list isn't empty here: the counter only passes 0.3 after the match time has reached 2,
    // and Update fills an empty list before that check. All three random numbers are drawn before
    // the test for a missing part, so that a part destroyed on one device doesn't shift the
    // sequence there.
    Ref<SceneObject> part = parts[Random::RangeInt(0, static_cast<int>(parts.size()))];
    auto rotationSpeed = static_cast<float>(Random::RangeInt(-10, 10));
    float growthSpeed = Random::Range(-0.3f, 0.3f);
    if (!part) return;
    part->AddComponent<Spin>()->spinVector.x = rotationSpeed;
    Ref<Scaler> scaler = part->AddComponent<Scaler>();
    scaler->speed = growthSpeed;
    scaler->maxScale = kMaxScale;
}

}  // namespace brawl
