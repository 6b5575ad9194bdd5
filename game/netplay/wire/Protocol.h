#pragma once
#include <cstdint>

#include "engine/types/Script.h"

namespace brawl::Network {

/// Numbers with a special meaning in the messages of online matches. The game, the relay and the scripts use them.
struct SCRIPT Protocol {
    /// As the damage of a hit: the victim has died. The relay then notifies all devices of the death.
    SCRIPT static constexpr float kKillingBlow = 666.666f;
    /// As the number of a weapon: the fighter holds no weapon.
    SCRIPT static constexpr uint8_t kNoWeapon = 255;
    /// As the slot of a player: nobody. The real slots are 0 to 3.
    SCRIPT static constexpr uint8_t kNobody = 255;
    /// Fighter ids from this value on belong to bosses, snakes and the horde, which the host's device controls. Smaller
    /// ids belong to players and bots, and are assigned by the relay.
    SCRIPT static constexpr int kFirstOpponentId = 0x4000;
};

}  // namespace brawl::Network
