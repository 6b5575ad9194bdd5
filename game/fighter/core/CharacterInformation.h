#pragma once
#include "game/Engine.h"

namespace brawl {

class CheckForGroundCollision;

/// What a fighter's parts know of each other: timers and flags. Times count in game seconds.
class SCRIPT CharacterInformation : public Component {
public:
    SCRIPT Ref<Material> myMaterial;  ///< the fighter's colour, see SetCharMaterial
    SCRIPT Ref<Rigidbody> mainRig;
    SCRIPT bool isGrounded = false;
    SCRIPT int maxMultiJumpTimes = 2;  ///< the first jump included
    SCRIPT bool canMultiJump = false;
    SCRIPT bool isDead = false;
    SCRIPT float sinceGrounded = 0;
    SCRIPT float sinceWall = 1;
    SCRIPT float sinceJumped = 0;
    SCRIPT int jumpedTimes = 0;
    SCRIPT float shortestDistanceFromHeadToGround = 0;
    SCRIPT float sinceFallen = 2;  ///< negative while it lies on the ground: the time until it gets up
    SCRIPT bool leftSideForward = false;
    SCRIPT bool isBeingGrabbed = false;
    SCRIPT float sinceGrabbed = 0;  ///< runs twice as fast as the others
    SCRIPT float sinceThrown = 1;
    SCRIPT int paceState = 0;  ///< 1 after a run command
    SCRIPT bool alwaysStand = false;
    SCRIPT Vector3 wallNormal;  ///< of the last wall touched; zero = none
    SCRIPT Ref<SceneObject> headTransform;
    SCRIPT std::vector<Ref<AudioClip>> landClips;

    void Start() override;
    void Update() override;

    /// How far the body stands out over the ground that it touches, to the left; 0 while the feet are on both sides of
    /// it.
    float get_overhang();
    /// On the ground, but not on the feet: then hands and legs have to help it up, whatever buttons are held.
    SCRIPT bool get_isLying();
    /// The fighter lies for so long.
    void Fall(float time);
    SCRIPT void SetCharMaterial(Ref<Material> mat);
    SCRIPT Ref<Material> GetCharMaterial();
    SCRIPT int get_globld_id();

private:
    void CheckIfGrounded();
    void Land();

    std::vector<Ref<CheckForGroundCollision>> groundCheckers;
    Ref<SceneObject> landParts;
    Vector3 landPosition;
};

}  // namespace brawl
