#pragma once
#include "game/Engine.h"

namespace brawl {

/// Shakes the camera. Each shake pushes this object, which carries the camera, and a spring pulls it back.
class SCRIPT ScreenshakeHandler : public Component {
public:
    SCRIPT static Ref<ScreenshakeHandler> get_Instance();
    /// Shakes the camera in a direction. The length of the vector is the strength. Does nothing if the scene has no
    /// ScreenshakeHandler.
    static void Shake(Vector3 direction);

    float stiffness = 260;  ///< stiffness of the spring
    float damping = 15;

    void Created() override;
    void FixedStep() override;

    SCRIPT void AddShake(Vector3 direction);
    /// Lets all gamepads vibrate briefly, if TurnOnPhoneShake has enabled this.
    SCRIPT void PhoneShake();
    SCRIPT void TurnOnScreenShake(bool isOn);
    SCRIPT void TurnOnPhoneShake(bool isOn);

private:
    static Ref<ScreenshakeHandler> instance;
    bool isScreenOnShake = true;
    bool isPhoneOnShake = false;
    Vector3 velocity, offset;
};

}  // namespace brawl
