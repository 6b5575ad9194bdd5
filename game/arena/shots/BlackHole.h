#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Pulls fighters and objects towards the center of the parent object, and kills fighters that come too close. The
/// force grows with the x scale of this object, which the template animates.
class SCRIPT BlackHole : public Component {
public:
    Ref<ParticleSystem> suck;

    void Start() override;
    void FixedStep() override;
    void Destroyed() override;

    /// Stores a weapon or item that appeared after the black hole. The black hole doesn't pull it.
    void AddRunTimeWeapon(Ref<Rigidbody> body);
    void OnMatchEnded();
    void OnDisabled();

private:
    void PullFighter(Controller& fighter, float holeSize, Vector3 holeCenter);
    void PullObjects(float holeSize, Vector3 holeCenter);
    bool TryBreakOffPiece(const Rigidbody& body, float maxDistance, Vector3 holeCenter);

    Ref<Controller> damager;
    std::vector<Ref<Rigidbody>> objects;          // the bodies that existed when the black hole appeared
    std::vector<Ref<Rigidbody>> mSpawnedWeapons;  // only stored; the black hole pulls the bodies in "objects"
    Ref<AudioSource> au;
};

}  // namespace brawl
