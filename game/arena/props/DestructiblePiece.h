#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class IceDestructionAudio;
class MultiplayerManager;

/// Determines how the devices of an online match identify a piece.
enum class ObjectDestructionType : uint8_t {
    Spawned,  ///< part of the map; identified by its initial position
    Runtime   ///< created during the match; identified by a number
};

/// A piece of a wall or crate that breaks off when it is hit hard enough. Nearby pieces with the same parent object
/// break off, too. In an online match, the hit is sent to all devices, this one included, and the piece breaks when the
/// message arrives.
class SCRIPT DestructiblePiece : public Component {
public:
    /// Strength of the piece. Collisions break it above ten times this speed: a crate with a value of 1.45 breaks at
    /// about 15 units/s. For colliding bodies with a mass above 300, a tenth of this speed is enough, and above 1000 a
    /// fiftieth.
    float forceThreshold = 0;
    SCRIPT Ref<Controller> damager;  ///< the fighter whose shot, explosion or thrown blade hit the piece last
    bool simpleDestruction = false;  ///< true: when the piece breaks, only its joints and colliders are removed
    bool eventDestruction = false;   ///< true: when the piece breaks, only "destructionEvent" is invoked
    engine::EventList destructionEvent;
    Ref<IceDestructionAudio> iceDestructionAudio;

    void Created() override;
    void ContactBegin(const Contact& contact) override;

    /// Breaks the piece if the force, multiplied by "multiplier", is strong enough. In an online match, hits are only
    /// sent to all devices. "networkForce" is true for hits that were received in this way.
    SCRIPT void Collide(Vector3 force, float multiplier, bool networkForce);
    /// Registers the piece for online matches, so that messages from other devices can refer to it.
    void Init(bool runtimeObject, uint16_t spawnIndex);
    void NetworkForceDestruction(Vector3 force, float multiplier);
    SCRIPT void NetworkForceSimpleDestruction();
    SCRIPT void NetworkForceEvent();

private:
    void SendHitToAllDevices(Vector3 force, float impactFactor);
    bool DoesImpactBreakPiece(float impact);
    void BreakOffWithNeighbors(Vector3 force, float impactFactor);
    Vector2 GetIdentifyingPosition();

    Ref<Rigidbody> rig;
    Ref<MultiplayerManager> mNetworkManager;
    Vector2 mStartPos;
    uint16_t mSpawnIndex = 0;
    ObjectDestructionType mType = ObjectDestructionType::Spawned;
    bool mAssigned = false;  // true: the piece takes part in an online match
    bool mInited = false;    // true: Init has registered the piece
    bool mSentDestructionForThisPiece = false;
    int lastEventFrame = -1;  // number of the frame in which "destructionEvent" was last invoked
};

}  // namespace brawl
