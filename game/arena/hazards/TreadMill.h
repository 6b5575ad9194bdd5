#pragma once
#include "game/Engine.h"

namespace brawl {

class CharacterInformation;

/// A conveyor belt. Bodies on the belt move along its forward axis. Bodies that touch the belt from below move in the
/// opposite direction.
class TreadMill : public Component {
public:
    float scale = 1;  ///< factor for the speed; negative values reverse the direction

    void Update() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    /// A fighter on the belt. The belt pushes all of its body parts for 0.3 seconds. A fighter who still touches the
    /// belt after that is added again.
    struct TreadmillPerson {
        Ref<CharacterInformation> info;
        std::vector<Ref<Rigidbody>> rigs;
        float time = 0;  ///< seconds since the fighter was added
    };
    float GetBeltDirectionSign(Vector3 point);
    void PushAlongBelt(const Ref<Rigidbody>& body, float directionSign);

    std::vector<TreadmillPerson> treadmillPeople;
};

}  // namespace brawl
