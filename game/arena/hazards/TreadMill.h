#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// A running belt. What lies on it travels along its forward axis, what hangs below it the other way.
class TreadMill : public Component {
public:
    float scale = 1;  ///< speed; negative = backwards

    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    /// A fighter goes along with all limbs for a moment after each touch.
    struct TreadmillPerson {
        Ref<CharacterInformation> info;
        std::vector<Ref<Rigidbody>> rigs;
        float time = 0;
    };
    float SideOf(Vector3 point);
    void Push(const Ref<Rigidbody>& body, float side);

    std::vector<TreadmillPerson> treadmillPeople;
};

}  // namespace brawl
