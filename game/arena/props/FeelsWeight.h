#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;

/// Applies the weight of standing fighters to a seesaw, plank or bridge. The forces that keep a fighter upright don't
/// push the ground down, so the object would hardly move without this component.
class FeelsWeight : public Component {
public:
    float share = 1;  ///< fraction of the fighter's weight

    void Start() override;
    void FixedStep() override;
    void ContactBegin(const Contact& contact) override;
    void ContactStay(const Contact& contact) override;

private:
    struct Load {
        Ref<Controller> fighter;
        Vector3 position;  ///< position of the feet, in the object's local space
        int stepsLeft;     ///< fixed steps until the weight is removed; feet leave the ground briefly while running
    };
    Ref<Rigidbody> body;
    std::vector<Load> loads;
};

}  // namespace brawl
