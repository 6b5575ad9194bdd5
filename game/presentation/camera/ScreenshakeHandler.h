#pragma once
#include "game/Engine.h"

namespace brawl {

/// Shakes the camera: every shake kicks this object, and a spring pulls it back.
class SCRIPT ScreenshakeHandler : public Component {
public:
    SCRIPT static Ref<ScreenshakeHandler> get_Instance();
    /// A shake if the scene has a handler.
    static void Shake(Vector3 direction);

    float stiffness = 260;  ///< of the spring that holds it in place
    float damping = 15;

    void Created() override;
    void FixedStep() override;

    SCRIPT void AddShake(Vector3 direction);
    SCRIPT void PhoneShake();
    SCRIPT void TurnOnScreenShake(bool isOn);
    SCRIPT void TurnOnPhoneShake(bool isOn);

private:
    bool isScreenOnShake = true;
    bool isPhoneOnShake = false;
    Vector3 velocity, offset;
};

}  // namespace brawl
