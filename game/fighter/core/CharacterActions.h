#pragma once
#include "engine/input/ActionSet.h"

namespace brawl {

/// What a set listens to. `Any` follows whatever the player used last.
enum class SCRIPT InputType : uint8_t { Controller, Keyboard, Any };

/// The input of one player's fighter.
class SCRIPT CharacterActions : public engine::ActionSet {
public:
    using Action = std::shared_ptr<engine::Action>;

    Action Left, Right, Up, Down, AimLeft, AimRight, AimUp, AimDown, Jump, Jump2;
    SCRIPT Action PunchOrFire, PunchOrFireWithKeyBoard, Block, Throw;
    SCRIPT std::shared_ptr<engine::TwoAxisAction> Movement, Aiming;

    /// Without bindings.
    CharacterActions();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithControllerBindings();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithKeyBoardMouseBindings();
    SCRIPT static std::shared_ptr<CharacterActions> CreateWithAnyBindings();

    SCRIPT bool get_JumpWasPressed();
    /// `Any` never comes out: it is what the player used last.
    SCRIPT InputType get_InputType();
    void SetInputType(InputType type);

private:
    void BindKeyBoardMouse();

    InputType mInputType = InputType::Controller;
};

}  // namespace brawl
