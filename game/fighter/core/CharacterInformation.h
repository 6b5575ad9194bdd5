#pragma once
#include "game/Engine.h"

namespace brawl {

class CheckForGroundCollision;

/// The state of a fighter that its components share. Fields named "sinceX" count the game seconds since X happened
/// last.
class SCRIPT CharacterInformation : public Component {
public:
    SCRIPT Ref<Material> myMaterial;  ///< the fighter's colour; change it with SetCharMaterial
    SCRIPT Ref<Rigidbody> mainRig;    ///< the torso
    SCRIPT bool isGrounded = false;
    SCRIPT int maxMultiJumpTimes = 2;  ///< number of jumps without touching the ground, including the first
    SCRIPT bool canMultiJump = false;
    SCRIPT bool isDead = false;
    SCRIPT float sinceGrounded = 0;
    SCRIPT float sinceWall = 1;
    SCRIPT float sinceJumped = 0;
    SCRIPT int jumpedTimes = 0;
    SCRIPT float shortestDistanceFromHeadToGround = 0;
    SCRIPT float sinceFallen = 2;  ///< below 0, the fighter lies on the ground and gets up when this reaches 0
    SCRIPT bool leftSideForward = false;
    SCRIPT bool isBeingGrabbed = false;
    SCRIPT float sinceGrabbed = 0;  ///< seconds since another fighter let go of this one, counted at double speed
    SCRIPT float sinceThrown = 1;
    SCRIPT int paceState = 0;  ///< 1 while the fighter runs, otherwise 0
    SCRIPT bool alwaysStand = false;
    SCRIPT Vector3 wallNormal;  ///< points away from the last wall touched; zero after a jump from the ground
    SCRIPT Ref<SceneObject> headTransform;
    SCRIPT std::vector<Ref<AudioClip>> landClips;

    void Start() override;
    void Update() override;

    /// Returns how far the torso is beside the ground that the fighter touches: positive if it is too far left,
    /// negative if it is too far right, and 0 while there is a ground contact on both sides.
    float get_overhang();
    /// Returns true if the fighter touches the ground with its torso tilted by more than 60 degrees. In that state it
    /// can't duck, and its hands don't move to block or grab, because it needs its arms and legs to get up.
    SCRIPT bool get_isLying();
    /// Makes the fighter fall, and lie on the ground for the given number of seconds.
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
