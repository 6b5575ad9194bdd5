#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class IceDestructionAudio;
class MultiplayerManager;

/// By what other devices know a piece.
enum class ObjectDestructionType : uint8_t {
    Spawned,  ///< it came with the map: by its place
    Runtime   ///< made during the match: by a number
};

/// Holds until something hits it hard enough. Then it comes loose, together with the pieces near it: those that hang
/// below the same parent. Online it breaks on all devices at once, when the host has heard of it.
class SCRIPT DestructiblePiece : public Component {
public:
    /// A tenth of the speed that breaks it: a crate with 1.45 falls apart at some 15 units/s. What weighs more than 300
    /// needs a tenth of that speed, more than 1000 a fiftieth.
    float forceThreshold = 0;
    SCRIPT Ref<Controller> damager;  ///< whose shot or blast hit it last
    bool simpleDestruction = false;  ///< only loses its joints and colliders
    bool eventDestruction = false;   ///< only tells `destructionEvent`
    engine::EventList destructionEvent;
    Ref<IceDestructionAudio> iceDestructionAudio;

    void Created() override;
    void ContactBegin(const Contact& contact) override;

    /// Every hit comes here: speed or force, and how heavily it counts.
    SCRIPT void Collide(Vector3 force, float multiplier, bool networkForce);
    /// Other devices may speak of it from now on.
    void Init(bool runtimeObject, uint16_t spawnIndex);
    void NetworkForceDestruction(Vector3 force, float multiplier);
    SCRIPT void NetworkForceSimpleDestruction();
    SCRIPT void NetworkForceEvent();

private:
    void TellOthers(Vector3 force, float multiplier);
    bool Breaks(float impact);
    void BreakLoose(Vector3 force, float multiplier);
    Vector2 KeyPlace();

    Ref<Rigidbody> rig;
    Ref<MultiplayerManager> mNetworkManager;
    Vector2 mStartPos;
    uint16_t mSpawnIndex = 0;
    ObjectDestructionType mType = ObjectDestructionType::Spawned;
    bool mAssigned = false;  // may be known to others
    bool mInited = false;    // is known to them
    bool mSentDestructionForThisPiece = false;
    int lastEvent = -1;  // in which frame
};

}  // namespace brawl
