/*
 * Pulls bodies inwards in each fixed step, using explosion forces with a negative sign. Start
 * takes a snapshot of the existing bodies and subscribes to the end of the match. FixedStep
 * derives size and center once and hands them to PullFighter for the players and to PullObjects
 * for the snapshot. Fighters that get too close take fatal damage, while fixed destructible pieces
 * are first broken loose. The subscription has to be removed before the component goes away.
 */
#include "game/arena/shots/BlackHole.h"

#include <algorithm>

#include "engine/audio/AudioSource.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/Damage.h"
#include "game/arena/props/DestructiblePiece.h"
#include "game/arena/shots/DamageSource.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/core/Controller.h"
#include "game/match/flow/ControllerHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/presentation/camera/ScreenshakeHandler.h"

namespace brawl {

using engine::ForceMode;

// Used for both adding and removing, so that the two calls describe the same target and name. The
// lambda holds a plain reference to the hole and must not outlive it.
static Callback<> CreateMatchEndCallback(BlackHole& hole) {
    return Callback<>(&hole, "OnMatchEnded", [&hole] { hole.OnMatchEnded(); });
}

void BlackHole::Start() {
    if (Ref<DamagerHolder> owner = GetComponentInParent<DamagerHolder>()) damager = owner->damager;
    au = GetComponentInParent<AudioSource>();
    objects = Scene::FindAll<Rigidbody>();
    if (Ref<GameManager> match = GameManager::get_Instance()) {
        mSpawnedWeapons = match->get_SpawnedWeapons();
        match->OnMatchEnded.Add(CreateMatchEndCallback(*this));
    }
}

void BlackHole::FixedStep() {
    float size = get_object()->get_localScale().x;
    Ref<SceneObject> parent = get_object()->get_parent();
    // The size comes from this object, but the center from its parent if there is one.
    Vector3 center = (parent ? parent : get_object())->get_position();
    if (suck) suck->rate = size * 200;
    // Reaches full volume at a size of 2.
    if (au) au->volume = Clamp01(size * 0.5f);
    ScreenshakeHandler::Shake(Random::GetPointInUnitSphere() * (size * Time::get_fixedDeltaTime() * 4));
    for (const Ref<Controller>& fighter : ControllerHandler::get_players())
        if (fighter) PullFighter(*fighter, size, center);
    PullObjects(size, center);
}

void BlackHole::PullFighter(Controller& fighter, float holeSize, Vector3 holeCenter) {
    float step = Time::get_fixedDeltaTime();
    // This factor scales only the wide pull below, not the strong one close to the center.
    float attraction = Corvale::ISceneManager::Get().GetBlackHoleAttraction(fighter.global_id);
    bool inside = false;
    for (const Ref<Rigidbody>& body : fighter.get_Rigidbodies()) {
        if (!body) continue;
        float distance = Distance(holeCenter, body->get_object()->get_position());
        // Example for size 2: the strong pull acts within 6.4 units, the wide one has a radius of
        // 60, and a fighter is killed within 5 units.
        if (distance < 3.2f * holeSize) body->AddExplosionForce(-1000000 * step, holeCenter, 500);
        body->AddExplosionForce((holeSize + 1) * -10000 * step * attraction, holeCenter, 30 * holeSize);
        // One body part within the limit is enough.
        inside = inside || distance < 2.5f * holeSize;
        // Removes a fifth of the speed in each step, so that the repeated forces don't build up
        // without limit. Bodies with a high drag are already slowed down by it.
        if (body->drag < 1) body->set_velocity(body->get_velocity() * 0.8f);
    }
    Ref<HealthHandler> health = fighter.get_HeaderHandler();
    // The health check prevents further damage in later steps, when the dead fighter is still
    // inside.
    if (inside && health->health > 0 && fighter.get_HasControl())
        DealDamage(health, {.damage = 500,
                            .damager = damager,
                            .cause = RecordAttack::blackHole,
                            .type = DamageType::LocalDamage,
                            .isFixed = true});
}

void BlackHole::PullObjects(float holeSize, Vector3 holeCenter) {
    float step = Time::get_fixedDeltaTime();
    for (const Ref<Rigidbody>& body : objects) {
        // References can become empty, because the snapshot is never updated. Fighters are
        // skipped, since PullFighter handles them.
        if (!body || body->get_object()->get_root()->GetComponent<Controller>()) continue;
        // The call also breaks the piece. At size 1, pieces closer than 5 units are pulled with
        // five times the force, and the radius grows from 30 to 150.
        float forceFactor = TryBreakOffPiece(*body, 4 * holeSize + 1, holeCenter) ? 5 : 1;
        // As an acceleration, the pull doesn't depend on mass, so heavy crates move as readily as
        // light ones.
        body->AddExplosionForce((holeSize + 1) * -500 * step * forceFactor, holeCenter, 30 * holeSize * forceFactor, 0,
                                ForceMode::Acceleration);
        body->set_velocity(body->get_velocity() * 0.9f);
    }
}

/// Breaks off a destructible piece if it is close to the black hole. Returns false if the body isn't a destructible
/// piece, or is too far away.
bool BlackHole::TryBreakOffPiece(const Rigidbody& body, float maxDistance, Vector3 holeCenter) {
    Ref<DestructiblePiece> piece = body.GetComponent<DestructiblePiece>();
    if (!piece) return false;
    Ref<engine::MeshRenderer> renderer = body.GetComponent<engine::MeshRenderer>();
    // The visible center is preferred, because the origin of a piece may lie away from its mesh.
    Vector3 position = renderer ? renderer->get_bounds().center : body.get_object()->get_position();
    if (Distance(position, holeCenter) >= maxDistance) return false;
    Vector3 direction = (holeCenter - body.get_object()->get_position()).get_normalized();
    // The force is just above the threshold: 16 for a piece with 15. A fixed piece breaks at this
    // value regardless of its strength. In an online match, this call only sends the hit, so the
    // piece can stay fixed for some more steps.
    if (body.isKinematic) piece->Collide(direction * (piece->forceThreshold + 1), 1, false);
    // If the hole has a collider itself, the piece loses its own, so that it can't bump into the
    // hole on its way in.
    if (GetComponent<Collider>())
        if (Ref<Collider> collider = body.GetComponent<Collider>()) collider->set_enabled(false);
    return true;
}

void BlackHole::AddRunTimeWeapon(Ref<Rigidbody> body) {
    // A body that is already in the list isn't added again.
    if (std::find(mSpawnedWeapons.begin(), mSpawnedWeapons.end(), body) == mSpawnedWeapons.end())
        mSpawnedWeapons.push_back(body);
}

void BlackHole::OnDisabled() {
    // This runs twice if the match ends first: once from OnMatchEnded and once from Destroyed.
    // Removing the callback a second time must therefore stay harmless.
    if (Ref<GameManager> match = GameManager::get_Instance()) match->OnMatchEnded.Remove(CreateMatchEndCallback(*this));
}

/// Removes this component, so that the black hole stops pulling. The particles remain visible.
void BlackHole::OnMatchEnded() {
    OnDisabled();
    Scene::Destroy(this);
}

void BlackHole::Destroyed() { OnDisabled(); }

}  // namespace brawl
