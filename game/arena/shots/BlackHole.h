#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Pulls everything towards the middle of its parent, the harder the larger it is (by its own x scale, which its
/// template animates), and swallows fighters who come too near.
class BlackHole : public Component {
public:
    Ref<ParticleSystem> suck;

    void Start() override;
    void FixedStep() override;
    void Destroyed() override;

    void AddRunTimeWeapon(Ref<Rigidbody> body);
    void OnMatchEnded();
    void OnDisabled();

private:
    void PullFighter(Controller& fighter, float size, Vector3 center);
    void PullThings(float size, Vector3 center);
    bool TearsOff(const Rigidbody& body, float reach, Vector3 center);

    Ref<Controller> damager;
    std::vector<Ref<Rigidbody>> objects;  // those that were there when it opened
    std::vector<Ref<Rigidbody>> mSpawnedWeapons;
    Ref<AudioSource> au;
};

}  // namespace brawl
