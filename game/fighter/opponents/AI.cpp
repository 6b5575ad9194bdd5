/*
 * Controls a computer fighter by giving its Controller the same commands that a player would. In
 * each frame, Update either chooses a target, with weapons before opponents, or aims at the
 * current one, moves towards it and attacks. A behaviourTarget takes precedence over the chosen
 * target, and is followed but not attacked. Two timers keep the choice fresh: counter forces a new
 * search, and weaponSearchTime ends a futile chase. The small components at the end remove dead
 * fighters, let body parts grab at the target, and switch objects or layers.
 */
#include "game/fighter/opponents/AI.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Loop.h"
#include "game/arena/Damage.h"
#include "game/arena/weapons/Weapon.h"
#include "game/arena/weapons/WeaponPickUp.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/body/Movement.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/Controller.h"
#include "game/fighter/opponents/HoardHandler.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/Layer.h"
#include "game/match/flow/ControllerHandler.h"

namespace brawl {

// Collects the parts that the other methods use without checking. SetStats comes last because it
// changes the movement component found here. The aimer is the parent of the aim target, so turning
// it swings the target around the fighter.
void AI::Start() {
    controller = GetComponent<Controller>();
    info = GetComponent<CharacterInformation>();
    movement = GetComponent<Movement>();
    fighting = GetComponent<Fighting>();
    head = FindPart<Head>(get_object());
    torso = FindPart<Torso>(get_object());
    aimer = FindPart<AimTarget>(get_object())->get_parent();
    SetStats();
}

/// Chooses a random running strength for this fighter, from 50 % to 100 % of a player's strength.
void AI::SetStats() {
    // The factor is kept because Disabled divides by the same number. It is at least 0.5, so this
    // division can't be by zero.
    strength = Random::Range(0.5f, 1);
    movement->forceMultiplier *= strength;
}

void AI::Enabled() {
    // Before Start has run, movement is empty and nothing happens; SetStats then applies the
    // strength. Later calls restore what Disabled undid: with strength 0.8, a multiplier of 100
    // goes to 80, back to 100, and to 80 again.
    if (movement) movement->forceMultiplier *= strength;
}

/// Restores the full running strength, in case a player takes over the fighter.
void AI::Disabled() {
    if (movement) movement->forceMultiplier /= strength;
}

void AI::Update() {
    // A custom handler replaces the entire update, including the timers.
    if (onUpdate) return onUpdate();
    startAttackDelay -= Time::get_deltaTime();
    // Reset before the call, so that the built-in attacks take over if the script fails or the
    // fighter has no weapon.
    scriptAttacks = false;
    // Only log errors of the scripts. Otherwise, they would also prevent the bot from moving.
    engine::Loop::CallAndLogErrors(*this, "UseBotWeapon", [this] {
        scriptAttacks = fighting->weapon && CSCallback::CallIfDefined<bool>("UseBotWeapon", controller);
    });
    // Must run before the target's position is read, because it may clear the target.
    GiveUpUnreachableWeapon();
    Vector3 walkTarget;
    if (behaviourTarget)
        walkTarget = behaviourTarget->get_position();
    else if (target)
        walkTarget = target->get_object()->get_position();
    // The counter restarts between -0.5 and 0.5, so the next check follows after about 0.5 to 1.5
    // seconds of approaching, at different times for different bots. The position copied above
    // still serves for this frame; the next one finds no target and chooses.
    if (counter > 1) {  // check again which target is the nearest
        counter = Random::Range(-0.5f, 0.5f);
        target = nullptr;
    }
    // For a weapon, targetInformation is empty, so a weapon never counts as dead.
    bool isTargetDead = !behaviourTarget && targetInformation && targetInformation->isDead;
    if (walkTarget == Vector3::zero || isTargetDead)
        ChooseTarget();
    else
        ApproachAndAttack(walkTarget);
}

void AI::ChooseTarget() {
    if (behaviourTarget) return;
    if (Ref<Rigidbody> weapon = FindNearestWeapon()) {
        target = weapon;
        // Otherwise, a dead former opponent would make Update treat the weapon as a dead target
        // and choose again in each frame instead of walking.
        targetInformation = nullptr;
        return;
    }
    // Also the search limit: opponents at a distance of 100 or more are ignored.
    float nearestDistance = 100;
    for (const Ref<Controller>& player : ControllerHandler::get_players()) {
        if (!player || player == controller || !player->info || player->info->isDead || !player->get_Torso()) continue;
        float distance = Distance(player->get_Torso()->get_position(), head->get_position());
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        target = player->get_Torso()->GetComponent<Rigidbody>();
        targetInformation = player->info;
    }
}

/// Returns the nearest weapon that the fighter can pick up, or an empty reference if there is none.
Ref<Rigidbody> AI::FindNearestWeapon() {
    constexpr float kMaxHeight = 10, kMinHeight = -8, kMaxSecondsUntilPickUp = 2;
    // A negative weaponSearchTime marks the pause after a weapon was given up.
    if (!goForGuns || weaponSearchTime < 0 || fighting->weapon) return nullptr;
    Ref<Rigidbody> nearestWeapon;
    float nearestDistance = 100;
    for (const Ref<WeaponPickUp>& pickUp : Scene::FindAll<WeaponPickUp>()) {
        Vector3 weaponPosition = pickUp->get_object()->get_position();
        float distance = Distance(weaponPosition, head->get_position());
        Ref<Rigidbody> body = pickUp->GetComponent<Rigidbody>();
        // A weapon that can be picked up in less than 2 seconds already counts, since the fighter
        // needs time to get there.
        bool isReachable = weaponPosition.y < kMaxHeight && weaponPosition.y > kMinHeight &&
                           pickUp->cantBePickledUpFor < kMaxSecondsUntilPickUp;
        if (!isReachable || distance >= nearestDistance || !body) continue;
        nearestDistance = distance;
        nearestWeapon = body;
    }
    return nearestWeapon;
}

/// Gives up on a weapon that the fighter hasn't reached after some time, for example because of a gap in the ground.
/// For the next seconds, the fighter attacks others instead.
void AI::GiveUpUnreachableWeapon() {
    constexpr float kMaxSeconds = 6;  // some weapons take this long to reach
    if (!target) return;              // don't reset weaponSearchTime, because the next target may be the same weapon
    bool wantsWeapon = bool(target->GetComponent<WeaponPickUp>());
    // Time adds up while the target is a weapon, and also during the pause, whatever the target
    // is. After 6 seconds the timer jumps to -6 and climbs back to 0, when weapons are allowed
    // again. With an opponent as target and no pause, it stays at 0.
    weaponSearchTime = wantsWeapon || weaponSearchTime < 0 ? weaponSearchTime + Time::get_deltaTime() : 0;
    if (weaponSearchTime < kMaxSeconds) return;
    target = nullptr;
    weaponSearchTime = -kMaxSeconds;
}

bool AI::get_mayAttack() const { return canAttack && startAttackDelay < 0; }

void AI::ApproachAndAttack(Vector3 targetPosition) {
    info->paceState = 0;
    if (!dontAimWhenAttacking || !fighting->isSwinging) Aim(targetPosition);
    counter += Time::get_deltaTime();
    MoveToTarget(targetPosition);
    // Set even if a script handles the attacks, because EnableIfAttacking reads it.
    attacking = !behaviourTarget && get_mayAttack();
    if (attacking && !scriptAttacks) TryAttack(targetPosition);
}

void AI::Aim(Vector3 targetPosition) {
    Vector3 direction = targetPosition - head->get_position(), currentDirection = aimer->get_forward();
    if (targetingSmoothing != 0) {  // turn around the x axis only
        // Turns by a share of the remaining angle. With a smoothing of 0.5 and a frame of 0.02
        // seconds, the share is 0.2, so 90 degrees shrink by 18. The clamp prevents turning past
        // the target in long frames.
        float turnFactor = Clamp01(Time::get_deltaTime() * 5 / targetingSmoothing);
        direction = Quaternion::AngleAxis(SignedAngle(currentDirection, direction, Vector3::right) * turnFactor,
                                          Vector3::right) *
                    currentDirection;
    }
    aimer->set_rotation(Quaternion::LookRotation(direction));
    // Without a direction, this function only copies the aim. Throws of heavy weapons and messages to other devices use
    // this copy.
    controller->UserAimForLua(0, 0, false);
}

void AI::TryAttack(Vector3 targetPosition) {
    reactionTime = 0.4f;
    float reach = range;
    if (fighting->weapon) {
        reactionTime = 0.25f;
        reach = fighting->weapon->isGun ? 25 : 2;
    }
    Vector3 from = head->get_position();
    // The height check only limits targets above the head; lower ones need only be within reach.
    if (Distance(from, targetPosition) < reach && targetPosition.y - from.y < heightRange) {
        // The target must stay in reach for longer than the reaction time. Unarmed, with frames of
        // 0.15 seconds, the counter goes 0.15, 0.3, 0.45, and the third frame attacks. Out of
        // reach, it drains gradually instead of dropping to zero.
        reactionCounter += Time::get_deltaTime();
        if (reactionCounter <= reactionTime) return;
        reactionCounter = 0;
        controller->Attack();
    } else if (reactionCounter > 0) {
        reactionCounter -= Time::get_deltaTime();
    }
}

bool AI::IsOutOfRange(Vector3 targetPosition) {
    Vector3 from = head->get_position();
    // Height matters only to fighters that can jump. With a preferred range of 3, a target 1 to
    // the side and 5 above is out of range for them, but in range for the others, which couldn't
    // get closer by walking.
    return (canJump && Distance(from, targetPosition) > preferredRange) ||
           std::abs(from.z - targetPosition.z) > preferredRange;
}

void AI::MoveToTarget(Vector3 targetPosition) {
    Vector3 from = head->get_position();
    bool outOfRange = rangeHandler ? rangeHandler(from, targetPosition) : IsOutOfRange(targetPosition);
    if (!outOfRange) return m_InRangeCallBack();
    if (controller->canFly)
        controller->Fly((targetPosition - from).get_normalized(), controller->flySpeed);
    else
        Walk(from, targetPosition);
    m_OutOfRangeCallBack();
}

void AI::Walk(Vector3 from, Vector3 to) {
    if (to.z != from.z) {
        // Right is -z, so -1 walks right. With smoothing, the velocity approaches this value step
        // by step: at a share of 0.1, it goes from -1 to -0.8 on the way to 1. If both z are
        // equal, the last velocity is kept.
        float direction = to.z < from.z ? -1 : 1;
        velocity = velocitySmoothnes != 0 ? Lerp(velocity, direction, Time::get_deltaTime() * 5 / velocitySmoothnes)
                                          : direction;
    }
    // Don't walk while the body is tilted. If the fighter leans against a wall, walking would keep it from getting up.
    constexpr float kMaxTilt = 60;
    if (Angle(torso->get_up(), Vector3::up) < kMaxTilt) controller->Move(velocity);
    if (canJump && to.y > from.y + jumpOffset) controller->Jump();
}

void AI::Die() {
    if (onDie) return onDie();
    // Leave the hordes right away, since the object itself exists for another four seconds.
    for (const Ref<HoardHandler>& horde : Scene::FindAll<HoardHandler>()) horde->RemoveAI(controller);
    get_object()->AddComponent<RemoveAI>();
}

// --- Helper components

void RemoveAI::Start() { StartRoutine(Remove()); }

Routine RemoveAI::Remove() {
    co_await Seconds{2};
    // The body stays solid for two seconds, then stops colliding, and disappears two seconds
    // later.
    for (const Ref<Collider>& collider : get_object()->GetComponentsInChildren<Collider>(true))
        collider->set_enabled(false);
    co_await Seconds{2};
    Scene::Destroy(get_object());
}

void ReachForPlayer::Start() {
    rig = GetComponent<Rigidbody>();
    ai = GetComponentInParent<AI>();
    info = GetComponentInParent<CharacterInformation>();
}

void ReachForPlayer::FixedStep() {
    if (info->isDead || !ai->target) return;
    using engine::ForceMode;
    float step = Time::get_fixedDeltaTime();
    Vector3 away = get_object()->get_position() - ai->target->get_object()->get_position();
    Vector3 direction = away.get_normalized();
    // "away" points from the target to this body part, so the negative direction pulls the part
    // towards the target. Below, the positive direction drags the target towards the part, and
    // also down.
    rig->AddForce(-direction * (step * selfForce * 0.5f), ForceMode::Acceleration);
    if (away.get_magnitude() >= range) {
        // Only uninterrupted contact hurts: leaving the range for one step restarts the 0.3
        // seconds.
        dmgCounter = 0;
        return;
    }
    dmgCounter += step;
    ai->target->AddForce((direction + Vector3::down) * (step * force * 0.5f), ForceMode::Acceleration);
    if (dmgCounter > 0.3f && damage > 0) DamageTarget();
}

void ReachForPlayer::DamageTarget() {
    dmgCounter = 0;
    // The target is a single body such as the torso, so the health is looked up at the root.
    // Targets without health, such as weapons, take no damage.
    Ref<HealthHandler> health = ai->target->get_object()->get_root()->GetComponent<HealthHandler>();
    if (health) DealDamage(health, {.damage = damage, .damager = ai->GetComponent<Controller>()});
}

void EnableIfAttacking::Start() { ai = get_object()->get_root()->GetComponent<AI>(); }
void EnableIfAttacking::Update() { obj->SetActive(ai->attacking); }

// Remembers the original layer, so that Update can restore it when the object rises to -11 or
// higher again.
void IgnorePlayerWhenOffScreen::Start() { layer = get_object()->get_layer(); }
void IgnorePlayerWhenOffScreen::Update() {
    get_object()->set_layer(get_object()->get_position().y < -11 ? GetLayerNumber(Layer::OffScreen) : layer);
}

}  // namespace brawl
