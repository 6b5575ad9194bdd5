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

/// A weapon in a fighter's hand, either a gun or a weapon that is swung. Fighting holds and swings the weapon, and
/// ProjectileCollision determines what happens when a shot hits.
class SCRIPT Weapon : public Component {
public:
    // --- Drops
    uint8_t m_Rarity = 0;         ///< a weapon with 2 drops twice as often as a weapon with 1
    engine::Original weaponDrop;  ///< the pick-up that appears when the weapon is dropped; it contains the weapon's id

    // --- Guns. All times are in seconds.
    SCRIPT bool isGun = false;  ///< false: the weapon is swung
    float cd = 0.1f;            ///< time between two attacks
    bool fullAuto = false;
    bool isSpamming = false;  ///< true: shoots automatically until the magazine is empty
    engine::Original projectile;
    bool fixAim = false;          ///< true: shoots in the direction of the fighter's aim, not of the weapon
    float recoil = 0;             ///< speed that a shot gives to the weapon
    float torsoRecoil = 0;        ///< speed that a shot gives to the shooter's torso
    float screenShakeAmount = 5;  ///< 0.15 for a pistol, 0.5 for a shotgun; 1 moves the camera by 0.13 units
    engine::EventList readyToShootEvent;
    engine::EventList swingEvent;  ///< invoked at every shot and swing
    bool shootAnyway = false;      ///< true: a swing also fires a shot
    float shoodDelay = 0;          ///< delay of ShootAfterDelay

    int shotsBeforeReload = 0;  ///< number of shots in a magazine; 0 = no limit
    float reloadTime = 0;
    bool loseWeaponOnReload = false;

    SCRIPT bool isCharged = false;   ///< true: the longer the attack button is held, the stronger the shot
    SCRIPT float maxChargeTime = 1;  ///< time until the weapon is fully charged
    SCRIPT float currentCharge = 0;

    SCRIPT bool isEnergyBased = false;  ///< true: works continuously while it is active, like a flamethrower
    SCRIPT bool isActive = false;
    float secondsOfUse = 5;  ///< total time for which the weapon can be active
    Ref<AudioSource> loopSound;

    // --- Boss weapons. Each phase of a boss fight has its own weapon.
    float loseWeaponAfter = 0;         ///< duration of the phase in seconds; 0 = no limit
    float cantShootNextFor = 0;        ///< seconds without attacks at the start of the next phase
    int switchToWeaponOnDisable = -1;  ///< id of the weapon for the next phase; -1 = none
    std::string phaseName;
    bool isBossOnly = false;  ///< true: while a flying boss is alive, shots of this weapon hit only bosses
    Ref<Material> ghostMat;   ///< material for the trails of shots that hit only bosses

    // --- Holding and swinging the weapon
    float positionForce = 20000;         ///< force towards the AimTarget; if too small, a heavy weapon lags behind
    float rotationForce = 100000;        ///< force that turns the weapon in the direction of the aim
    float gradualRotationSpeed = 10001;  ///< maximum speed in degrees/s at which the aim turns; above 10000 = no limit
    float swingForceMultiplier = 1;      ///< strength of the push on weapon and torso
    float swingTime = 0;                 ///< duration of a swing in seconds
    float swingTorque = 0;               ///< 0 = straight thrust, 300000 = wide arc
    Curve curve;                         ///< force during a swing; the weapon winds up while the curve is below 0
    bool inverseDirectionDuringWindup = false;
    std::vector<MoveTheseAsWell> moveTheseAsWelk;
    float movementMultiplier = 1;  ///< factor for the fighter's running speed, for example 0.7 for heavy weapons
    bool spinWhenThrown = true;

    // --- Sounds and visible parts
    std::vector<Ref<AudioClip>> clips;       ///< a random sound is played for each shot or swing
    std::vector<Ref<AudioClip>> drawSounds;  ///< a random sound is played when a fighter picks up the weapon
    std::vector<Ref<AudioClip>> dropSound;   ///< a random sound is played when the weapon is put away
    float volumeFix = 1;
    float pitchFix = 1;
    bool canNoChangePitch = false;
    std::vector<Ref<SceneObject>> neededObjects;  ///< objects that are shown while a fighter holds the weapon

    void Created() override;
    void Enabled() override;
    void Update() override;
    void Disabled() override;
    void Destroyed() override;

    uint8_t get_Rarity();
    /// Returns the id of this weapon, or -1 if "weaponDrop" isn't a pick-up.
    SCRIPT int get_WeaponId();
    /// Finds the fighter who holds the weapon, and stores its components.
    void SetRootParams();
    /// Shows the name and the time of this phase on a timer. By default, this is the timer of the flying boss who holds
    /// the weapon.
    void ConnectWeapon(Ref<BossTimer> timer = nullptr);
    float get_usedTime() const;

    /// Called after a shot with its starting point and its direction. The length of the direction is the charge of the
    /// weapon, from 0 to 1.
    using ShotCallback = Callback<Vector3, Vector3>;
    /// Fires a shot immediately. If "networkForce" is true, this repeats the shot of a remote fighter, with the given
    /// direction and starting point.
    void Shoot(const ShotCallback& callback, bool networkForce, Vector3 shootVectorOverride,
               Vector3 shootPositionOverride);
    Routine ShootAfterDelay(ShotCallback callback, bool networkForce, Vector3 shootVectorOverride,
                            Vector3 shootPositionOverride);
    void PlaySound();
    void CallSwingEvent();
    /// Removes all joints that connect other objects to the weapon, such as hands. Otherwise they would pull at the
    /// weapon when it is moved or picked up again.
    void RemoveAttachedJoints();
    /// Takes the weapon away from the fighter. A boss gets its next weapon.
    void Disarm();

    float GetGradualRotationSpeedScale();
    void SetGradualRotationSpeedScale(float scale);
    void SetTorsoRecoilScale(float scale);

private:
    struct DistAngleParam;  // a possible target of the aim assist

    void ActuallyShoot(const ShotCallback& callback, bool networkForce, Vector3 vectorOverride,
                       Vector3 positionOverride);
    Vector3 FindShotOrigin();
    void CountShotAndReload();
    Vector3 ApplyAimAssist(Vector3 start, Vector3 direction);
    void PushShooterBack(Vector3 shotDirection);
    void CreateProjectile(Vector3 start, Vector3 direction, float charge);
    bool IsFlyingBossAlive();
    void ShowHeldWeaponObjects(bool isVisible);

    float sinceShot = 5;  // seconds since the last shot; negative while reloading
    bool canShoot = true;
    int currentShots = 0;  // shots since the last reload
    float secondsOfUseLeft = 5;
    float loseWeaponCurrentTime = 0;  // seconds for which a boss has used the weapon, see "loseWeaponAfter"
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
