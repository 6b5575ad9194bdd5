#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Lets fighters weigh on their object. What holds a standing fighter up pushes nothing back, so that a seesaw, a plank
/// or a bridge would hardly feel him.
class FeelsWeight : public Component {
public:
    float share = 1;  ///< of the fighter's weight

    void Start() override;
    void FixedStep() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    struct Load {
        Ref<Controller> fighter;
        Vector3 at;     ///< where the feet are, in the object's space
        int stepsLeft;  ///< feet leave the ground for a moment while running
    };
    Ref<Rigidbody> body;
    std::vector<Load> loads;
};

}  // namespace brawl
