#pragma once
#include "game/Engine.h"

namespace brawl {

class CheckForGroundCollision;

/// Stores the state of a fighter for all of its components. Fields such as "sinceJumped" contain the seconds since the
/// last event of this kind, in game time.
class SCRIPT CharacterInformation : public Component {
public:
    SCRIPT Ref<Material> myMaterial;  ///< the fighter's color; change it with SetCharMaterial
    SCRIPT Ref<Rigidbody> mainRig;    ///< the torso
    SCRIPT bool isGrounded = false;
    /// Maximum number of jumps, including the first, until the fighter touches the ground or a wall. Values below 2
    /// count as 2.
    SCRIPT int maxMultiJumpTimes = 2;
    SCRIPT bool canMultiJump = false;
    SCRIPT bool isDead = false;
    SCRIPT float sinceGrounded = 0;
    SCRIPT float sinceWall = 1;
    SCRIPT float sinceJumped = 0;
    SCRIPT int jumpedTimes = 0;
    SCRIPT float shortestDistanceFromHeadToGround = 0;
    SCRIPT float sinceFallen = 2;  ///< seconds since the fighter got up; below 0, it still lies on the ground
    SCRIPT bool leftSideForward = false;
    SCRIPT bool isBeingGrabbed = false;
    SCRIPT float sinceGrabbed = 0;  ///< seconds since another fighter released this one, counted at double speed
    SCRIPT float sinceThrown = 1;
    SCRIPT int paceState = 0;  ///< 1 while the fighter runs, otherwise 0
    SCRIPT bool alwaysStand = false;
    SCRIPT Vector3 wallNormal;  ///< points away from the last wall touched; zero after a jump from the ground
    SCRIPT Ref<SceneObject> headTransform;
    SCRIPT std::vector<Ref<AudioClip>> landClips;
    Vector3 landPosition;  ///< where the fighter last touched the ground

    void Start() override;
    void Update() override;

    /// Returns the horizontal distance from the torso to the ground that the fighter touches. It is positive if the
    /// torso is left of all ground contacts, negative if it is right of them, and 0 if it is between them.
    float get_overhang();
    /// Returns whether the fighter lies on the ground, with its torso tilted by more than 60 degrees. A lying fighter
    /// doesn't stretch its arms to block or grab, because it needs them to get up.
    SCRIPT bool get_isLying();
    /// Makes the fighter fall and lie on the ground for this number of seconds.
    void Fall(float time);
    SCRIPT void SetCharMaterial(Ref<Material> mat);
    SCRIPT Ref<Material> GetCharMaterial();
    SCRIPT int get_globld_id();

private:
    void CheckIfGrounded();
    void PlayLandingEffects();

    std::vector<Ref<CheckForGroundCollision>> groundCheckers;
    Ref<SceneObject> landParts;  // parent of the particles that are shown when the fighter lands
};

}  // namespace brawl
