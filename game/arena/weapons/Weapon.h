#pragma once
#include "engine/scene/Original.h"
#include "game/Engine.h"
#include "game/fighter/combat/Fighting.h"

namespace brawl {

class BossTimer;
class Controller;
class Standing;

/// Marks the muzzle of a weapon.
class Shoot : public Component {};

/// A weapon in a fighter's hand. An attack makes it shoot, or swings its body. `Fighting` holds and swings it;
/// what a shot does is the projectile's business.
class SCRIPT Weapon : public Component {
public:
    // --- What it is
    uint8_t m_Rarity = 0;         ///< how often it is in the list that drops are drawn from
    engine::Original weaponDrop;  ///< the pick-up that it becomes when it is let go; it knows the weapon's number

    // --- Guns. Times in seconds.
    SCRIPT bool isGun = false;  ///< others are swung
    float cd = 0.1f;            ///< from one attack to the next
    bool fullAuto = false;
    bool isSpamming = false;  ///< shoots by itself until it reloads
    engine::Original projectile;
    bool fixAim = false;          ///< shoots where the fighter aims, not where the weapon points
    float recoil = 0;             ///< speed that a shot gives to the weapon …
    float torsoRecoil = 0;        ///< … and to the shooter
    float screenShakeAmount = 5;  ///< a pistol 0.15, a shotgun 0.5; 1 moves the picture by an eighth of a unit
    engine::EventList readyToShootEvent;
    engine::EventList swingEvent;  ///< at every shot and swing
    bool shootAnyway = false;      ///< a swing shoots as well
    float shoodDelay = 0;          ///< of `ShootAfterDelay`

    int shotsBeforeReload = 0;  ///< 0: never reloads
    float reloadTime = 0;
    bool loseWeaponOnReload = false;

    SCRIPT bool isCharged = false;   ///< a shot is as strong as the weapon is charged
    SCRIPT float maxChargeTime = 1;  ///< until it is as strong as can be
    SCRIPT float currentCharge = 0;

    SCRIPT bool isEnergyBased = false;  ///< works while it is switched on
    SCRIPT bool isActive = false;       ///< switched on
    float secondsOfUse = 5;             ///< while it is switched on
    Ref<AudioSource> loopSound;

    // --- Phases of a boss
    float loseWeaponAfter = 0;         ///< seconds in which it could attack; 0: never
    float cantShootNextFor = 0;        ///< seconds that the next phase begins with: time to run
    int switchToWeaponOnDisable = -1;  ///< that phase, by its weapon's number; -1: none
    std::string phaseName;
    bool isBossOnly = false;  ///< while a boss flies, its shots hit nobody else
    Ref<Material> ghostMat;

    // --- In the hand
    float positionForce = 20000;         ///< pull towards the hand; less, and a heavy weapon lags behind
    float rotationForce = 100000;        ///< the same for where it points
    float gradualRotationSpeed = 10001;  ///< degrees per second that the aim turns; above 10000 it turns at once
    float swingForceMultiplier = 1;      ///< how hard hand and torso are thrown forwards
    float swingTime = 0;                 ///< seconds
    float swingTorque = 0;               ///< turns it as it swings: 0 thrusts, 300000 cuts a wide arc
    Curve curve;                         ///< of a swing; below 0 it winds up
    bool inverseDirectionDuringWindup = false;
    std::vector<MoveTheseAsWell> moveTheseAsWelk;
    float movementMultiplier = 1;  ///< how fast one runs with it; heavy ones 0.7
    bool spinWhenThrown = true;

    // --- Looks and sounds
    std::vector<Ref<AudioClip>> clips;       ///< one for each shot or swing
    std::vector<Ref<AudioClip>> drawSounds;  ///< when it is taken in hand
    std::vector<Ref<AudioClip>> dropSound;   ///< when it is put away
    float volumeFix = 1;
    float pitchFix = 1;
    bool canNoChangePitch = false;
    std::vector<Ref<SceneObject>> neededObjects;  ///< shown while it is in hand

    void Created() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;
    void Destroyed() override;

    uint8_t get_Rarity();
    /// -1 when its drop is no pick-up.
    SCRIPT int get_WeaponId();
    /// Looks anew for whoever holds it.
    void SetRootParams();
    /// Shows this phase on the timer given, or on that of the flying boss who holds it.
    void ConnectWeapon(Ref<BossTimer> timer = nullptr);
    float get_usedTime() const;

    /// Gets the muzzle and the direction of a shot, which is the shorter the less the weapon was charged.
    using Record = Callback<Vector3, Vector3>;
    /// One shot, now. With `networkForce` it repeats another device's, from and to where that one went.
    void Shoot(const Record& callback, bool networkForce, Vector3 shootVectorOverride, Vector3 shootPositionOverride);
    Routine ShootAfterDelay(Record callback, bool networkForce, Vector3 shootVectorOverride,
                            Vector3 shootPositionOverride);
    void PlaySound();
    void CallSwingEvent();
    /// Off everybody's hands, and off any glue. Or they would tear at it when it is put elsewhere or comes back.
    void BreakFree();
    /// Ends its use; a boss goes on with the next weapon.
    void Disarm();

    float GetGradualRotationSpeedScale();
    void SetGradualRotationSpeedScale(float to);
    void SetTorsoRecoilScale(float to);

private:
    struct DistAngleParam;  // a fighter whom the shot may be bent towards

    void ActuallyShoot(const Record& callback, bool networkForce, Vector3 vectorOverride, Vector3 positionOverride);
    Vector3 FindMuzzle();
    void UseMagazine();
    Vector3 Assist(Vector3 from, Vector3 direction);
    void Kick(Vector3 direction);
    void Release(Vector3 from, Vector3 direction, float charge);
    bool HitsOnlyBosses();
    void ShowNeeded(bool on);

    float sinceShot = 5;  // below 0 it reloads
    bool canShoot = true;
    int currentShots = 0;
    float secondsOfUseLeft = 5;
    float loseWeaponCurrentTime = 0;
    float torso_recoil_scale_ = 1;
    float gradual_rotation_speed_scale_ = 1;
    Ref<ParticleSystem> part;
    Ref<SceneObject> shootPosition, aimTarget;
    Ref<Rigidbody> rig, rigTorso;
    Ref<Standing> stand;
    Ref<Controller> controller;
    Ref<Fighting> fighting;
    Ref<BossTimer> bossTimer;
};

}  // namespace brawl
