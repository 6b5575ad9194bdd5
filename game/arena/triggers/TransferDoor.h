#pragma once
#include "game/Engine.h"

namespace brawl {

/// A door to another scene. When a player's fighter touches the door, the scripts are called with the name of its
/// object, and change the scene. Opponents of the horde can't use the door.
class TransferDoor : public Component {
public:
    float t = 0;  ///< seconds since the door was created or last used

    void Update() override;
    void ContactBegin(const Contact& contact) override;
};

}  // namespace brawl
