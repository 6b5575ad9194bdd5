#pragma once
#include "engine/input/ActionSet.h"

namespace brawl {

/// The device with which a player controls a fighter. With "Any", the player can switch between gamepad and keyboard at
/// any time.
enum class SCRIPT InputType : uint8_t { Controller, Keyboard, Any };

/// The actions with which a player controls a fighter, such as jumping and punching. Each action can be triggered by
/// several keys and buttons.
class SCRIPT CharacterActions : public engine::ActionSet {
public:
    using Action = std::shared_ptr<engine::Action>;

    Action Left, Right, Up, Down, AimLeft, AimRight, AimUp, AimDown, Jump, Jump2;
    /// The key for attacks triggers both PunchOrFire and PunchOrFireWithKeyBoard, the mouse button only PunchOrFire. In
    /// this way, the scripts know whether the player aims with the mouse.
    SCRIPT Action PunchOrFire, PunchOrFireWithKeyBoard, Block, Throw;
    SCRIPT std::shared_ptr<engine::TwoAxisAction> Movement, Aiming;

    /// Creates the actions without any keys or buttons. To get actions that a player can use, call one of the functions
    /// below.
    CharacterActions();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithControllerBindings();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithKeyBoardMouseBindings();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithAnyBindings();

    SCRIPT bool get_JumpWasPressed();
    /// Returns the device that the player uses. If the player can switch between devices, this is the device that was
    /// used last. The result is never "Any".
    SCRIPT InputType get_InputType();
    void SetInputType(InputType type);

private:
    void BindKeyBoardMouse();

    InputType mInputType = InputType::Controller;
};

}  // namespace brawl
