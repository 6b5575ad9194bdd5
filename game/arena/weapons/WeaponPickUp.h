#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// A weapon that lies, falls or flies, for whoever touches it.
class SCRIPT WeaponPickUp : public Component {
public:
    SCRIPT int id = 0;                ///< the weapon's number
    float upForce = 0;                ///< lifts it off the ground, the stronger the nearer that is
    float flyUpAfter = 7;             ///< "never" for those that belong to a map
    int sendTheMovementAbility = -1;  ///< goes to whoever takes it; -1: none
    bool unEnding = false;            ///< stays when somebody takes it, and springs back to its place
    Ref<AudioClip> specialMusic;
    Ref<AudioClip> soundEffect;

    float counter = 0;             ///< its age. Nobody takes it before 0.3
    float cantBePickledUpFor = 1;  ///< nobody takes it while this is above 0
    bool isThrown = false;         ///< and has touched nothing yet
    bool canDealDamage = false;    ///< thrown, and still fast
    bool wasDroppped = false;      ///< and doesn't touch who let it go yet …
    float sinceDropCounter = 0;    ///< … for so long
    Ref<Controller> damager;       ///< who threw it
};

}  // namespace brawl
