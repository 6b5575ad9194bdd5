#pragma once
#include "game/Engine.h"

namespace brawl {

/// Asks the scripts to change the scene when a player touches it, by the name of its object. Opponents of the horde
/// stay here.
class TransferDoor : public Component {
public:
    float t = 0;  ///< seconds since somebody last went through

    void Update() override;
    void ContactBegin(const Contact& contact) override;
};

}  // namespace brawl
