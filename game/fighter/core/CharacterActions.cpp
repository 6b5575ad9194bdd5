/*
 * Creates the actions with which a player controls a fighter and ties them to gamepad, keyboard
 * and mouse inputs. The constructor only creates the actions; a factory function then binds them
 * and, unless the set is for gamepads only, sets the input type. The input type later decides
 * whether get_InputType returns a fixed device or follows the last input.
 */
#include "game/fighter/core/CharacterActions.h"

namespace brawl {

using engine::InputKind;
using engine::Key;
using Mouse = engine::MouseControl;
using Pad = engine::GamepadControl;

CharacterActions::CharacterActions() {
    Left = CreateAction("Move Left");
    Right = CreateAction("Move Right");
    Up = CreateAction("Move Up");
    Down = CreateAction("Move Down");
    Jump = CreateAction("Jump");
    Jump2 = CreateAction("Jump2");
    PunchOrFireWithKeyBoard = CreateAction("PunchWithKeyBoard");
    PunchOrFire = CreateAction("Fire");
    Block = CreateAction("Block");
    Throw = CreateAction("Throw");
    // The four directions must exist before they are combined here. Their order is left, right,
    // down, up, so exchanging the last two would turn the vertical axis upside down.
    Movement = CreateTwoAxisAction(Left, Right, Down, Up);
    AimLeft = CreateAction("AimLeft");
    AimRight = CreateAction("AimRight");
    AimUp = CreateAction("AimUp");
    AimDown = CreateAction("AimDown");
    Aiming = CreateTwoAxisAction(AimLeft, AimRight, AimDown, AimUp);
}

/// Assigns the sticks and buttons of a gamepad to the actions.
static void BindGamepad(CharacterActions& set) {
    set.Bind(*set.Left, {Pad::LeftStickLeft, Pad::PadLeft});
    set.Bind(*set.Right, {Pad::LeftStickRight, Pad::PadRight});
    set.Bind(*set.Up, {Pad::LeftStickUp, Pad::PadUp});
    set.Bind(*set.Down, {Pad::LeftStickDown, Pad::PadDown});
    set.Bind(*set.Jump, {Pad::BottomFace, Pad::LeftBumper});
    set.Bind(*set.Block, {Pad::LeftTrigger});
    set.Bind(*set.Throw, {Pad::TopFace});
    set.Bind(*set.PunchOrFire, {Pad::RightTrigger, Pad::LeftFace});
    set.Bind(*set.AimDown, {Pad::RightStickDown});
    set.Bind(*set.AimLeft, {Pad::RightStickLeft});
    set.Bind(*set.AimRight, {Pad::RightStickRight});
    set.Bind(*set.AimUp, {Pad::RightStickUp});
}

void CharacterActions::BindKeyBoardMouse() {
    Bind(*Left, {Key::A, Key::LeftArrow});
    Bind(*Right, {Key::D, Key::RightArrow});
    Bind(*Up, {Key::W, Key::UpArrow});
    Bind(*Down, {Key::S, Key::DownArrow});
    Bind(*Jump, {Key::Space});
    // W triggers Up, AimUp and Jump2 together. Because get_JumpWasPressed also checks Jump2, W
    // makes the fighter jump just as Space does, while Jump itself stays untouched.
    Bind(*Jump2, {Key::W});
    Bind(*Block, {Mouse::Right, Key::V});
    Bind(*Throw, {Key::F, Key::B});
    Bind(*PunchOrFire, {Mouse::Left, Key::C});
    Bind(*PunchOrFireWithKeyBoard, {Key::C});
    Bind(*AimDown, {Mouse::MoveDown, Key::S});
    Bind(*AimLeft, {Mouse::MoveLeft, Key::A});
    Bind(*AimRight, {Mouse::MoveRight, Key::D});
    Bind(*AimUp, {Mouse::MoveUp, Key::W});
}

// Needs no call of SetInputType, because mInputType starts as Controller.
std::shared_ptr<CharacterActions> CharacterActions::CreateWithControllerBindings() {
    auto set = std::make_shared<CharacterActions>();
    BindGamepad(*set);
    // These two bindings exist only in sets for gamepads; CreateWithAnyBindings doesn't make them.
    set->Bind(*set->Block, {Pad::RightFace});
    set->Bind(*set->Throw, {Pad::RightBumper});
    return set;
}

std::shared_ptr<CharacterActions> CharacterActions::CreateWithKeyBoardMouseBindings() {
    auto set = std::make_shared<CharacterActions>();
    set->BindKeyBoardMouse();
    set->SetInputType(InputType::Keyboard);
    return set;
}

std::shared_ptr<CharacterActions> CharacterActions::CreateWithAnyBindings() {
    auto set = std::make_shared<CharacterActions>();
    BindGamepad(*set);
    set->BindKeyBoardMouse();
    set->SetInputType(InputType::Any);
    return set;
}

bool CharacterActions::get_JumpWasPressed() { return Jump->get_wasPressed() || Jump2->get_wasPressed(); }

InputType CharacterActions::get_InputType() {
    // A fixed type is returned as it is. With Any, a last input from a gamepad gives Controller,
    // and every other kind of input gives Keyboard.
    if (mInputType != InputType::Any) return mInputType;
    return get_lastInput() == InputKind::Gamepad ? InputType::Controller : InputType::Keyboard;
}

void CharacterActions::SetInputType(InputType type) { mInputType = type; }

}  // namespace brawl
