#pragma once
#include "engine/scene/Original.h"
#include "game/arena/shots/Owner.h"

namespace brawl {

namespace engine {
struct Hit;
}

class Blink;

/// A blade or spear in flight. It looks ahead, sticks where it hits, and who blocks it in time has caught it. A pick-up
/// may carry one that is switched off: it takes over when somebody throws that weapon, until it sticks in the ground.
class ThrownWeapon : public Owned {
public:
    float speed = 0;          ///< with which it starts, forwards; 0: somebody throws it
    float damage = 55;        ///< to whom it hits
    float length = 0;         ///< from its middle to the point
    int mask = -1;            ///< of the layers that it hits
    bool pierce = false;      ///< stays in whom it hit; otherwise it breaks
    int weaponID = -1;        ///< what the one who catches it gets
    engine::Original debris;  ///< of one that breaks
    Ref<SceneObject> effect;

    void Enabled() override;
    void Start() override;
    void LateUpdate() override;
    void Destroyed() override;
    void Stick(const engine::Hit& hit);

private:
    void FollowAnchor();
    void BecomeSolid();
    bool IsCaught(const SceneObject& fighter, Vector3 flight);
    bool HitBody(const engine::Hit& hit, Vector3 flight);

    Ref<Rigidbody> rig;
    Ref<Blink> blink;
    Vector3 lastPos;
    bool done = false;
    bool hasCollision = false;  // it sticks in the ground and is solid
    Ref<Collider> ground;
    Ref<SceneObject> stickObject;  // what it follows
};

/// On a thing that somebody grabbed and threw: knocks over the first one whom it hits.
class IsBeingThrown : public Component {
public:
    Ref<Controller> owner;
    void ContactBegin(const Contact& contact) override;

private:
    bool done = false;  // a body is touched by several limbs in one step
};

/// A thing that means something to the scripts: they hear who touches it, and may let it fly to somebody.
class SCRIPT ItemPickUp : public Component {
public:
    SCRIPT int type = 0;
    SCRIPT int id = 0;
    float force = 5000;          ///< pull towards the one it flies to, stronger from afar
    float upForce = 5000;        ///< with which it rises before
    SCRIPT float maxDrop = 0;    ///< seconds until it rises …
    SCRIPT float maxPickup = 0;  ///< … and for how long, before it flies to
    SCRIPT Ref<SceneObject> autoPickupTarget;
    SCRIPT Callback<Ref<Controller>> collisionEnterCB;
    SCRIPT Callback<> onUpdate;

    void Created() override;
    void Start() override;
    void Update() override;
    void ContactBegin(const Contact& contact) override;
    SCRIPT void AddForce(Vector3 push);
    void InsertIntoBlackHole();

private:
    Ref<Rigidbody> rig;
    float sinceCollided = 0;
    float sinceDrop = 0;
    float sincePickup = 0;
};

}  // namespace brawl
