/*
 * Simulates keys, text, mouse, touches and gamepads, and checks what a game sees of them. The
 * tests queue input through the Send functions, SDL events or virtual devices, call
 * Input::ReadEvents to begin a frame, and then read the state of this frame. Presses and releases
 * are visible for a single frame, so the number and place of these calls matter. Input and SDL are
 * shared by the whole suite, which is why tests release what they hold and SetUp runs a few empty
 * frames.
 */
#include "engine/input/Input.h"

#include <SDL2/SDL.h>
#include <gmock/gmock.h>

#include "engine/input/ActionSet.h"
#include "engine/input/VirtualGamepad.h"
#include "engine/script/Lua.h"

namespace brawl::engine {
namespace {

using testing::ElementsAre;

/// The state of a key, button or stick direction in one frame.
struct FrameState {
    bool held, pressed, released;
    bool operator==(const FrameState&) const = default;
};

// Reads the three properties together, so that a whole sequence of frames can be compared at once.
FrameState GetFrameState(const ControlState& control) {
    return {control.get_isHeld(), control.get_wasPressed(), control.get_wasReleased()};
}

class InputTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // The dummy driver needs no display. SDL reads this hint while it starts, so it must come
        // before SDL_Init.
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
        ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0) << SDL_GetError();
        // The height of 600 matters below, where positions are converted between the upper and the
        // lower edge.
        window = SDL_CreateWindow("test", 0, 0, 800, 600, SDL_WINDOW_HIDDEN);
        Input::SetWindow(window);
    }
    void SetUp() override {
        // One frame isn't enough, because a quick press can leave its release for a later frame.
        for (int i = 0; i < 4; ++i) Input::ReadEvents();  // clears the input of the previous test
    }
    static inline SDL_Window* window = nullptr;
};

TEST_F(InputTest, ShortPressesBetweenFramesAreNoticed) {
    struct Case {
        const char* name;
        std::vector<std::vector<bool>> events;  // whether the key is pressed or released, for each event of each frame
        std::vector<FrameState> seen;
    };
    const FrameState rest{false, false, false}, press{true, true, false}, hold{true, false, false},
        release{false, false, true};
    // A key changes at most once in a frame, and later changes wait. In the third case the key is
    // held when a release and a press arrive together: the second frame shows the release, the
    // third the press, and the fourth, without new events, shows it held.
    const Case cases[] = {
        {"press, hold, release", {{true}, {}, {false}, {}}, {press, hold, release, rest}},
        {"tap within one frame", {{true, false}, {}, {}}, {press, release, rest}},
        {"release and press within one frame", {{true}, {false, true}, {}, {}}, {press, release, press, hold}},
        {"key repeat", {{true}, {true}, {true}, {false}}, {press, hold, hold, release}},
    };
    for (const Case& c : cases) {
        std::vector<FrameState> seen;
        for (const auto& frame : c.events) {
            // An empty list stands for a frame without events, in which only postponed changes can
            // appear.
            for (bool down : frame) Input::SendKey(Key::Space, down);
            Input::ReadEvents();
            seen.push_back(GetFrameState(Input::Get(Key::Space)));
        }
        EXPECT_EQ(seen, c.seen) << c.name;
        // Some cases end with the key held. The first frame shows its release, and the second
        // returns it to rest for the next case.
        Input::SendKey(Key::Space, false);
        Input::ReadEvents();
        Input::ReadEvents();
    }
}

TEST_F(InputTest, ShortcutsHaveNoText) {
    // The event carries the modifier itself, since no separate press of Control is sent. The text
    // that follows belongs to the shortcut and must be dropped, although its letter isn't the
    // Latin A.
    SDL_Event event{.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_A, .mod = KMOD_LCTRL}}};
    SDL_PushEvent(&event);
    Input::SendText("\u0444");  // from a Russian keyboard
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), "");
}

TEST_F(InputTest, InputMethods) {
    EXPECT_FALSE(SDL_IsTextInputActive()) << "an input method would take the keys for running";

    // SDL sends these events when a player ends a Korean syllable with the space bar, and quickly presses another key.
    Input::SendUnfinishedText("\uae00");
    Input::ReadEvents();
    Input::SendKey(Key::Space, true);
    Input::SendText(" ");
    Input::SendKey(Key::Digit1, true);
    Input::SendText("1");
    Input::SendKey(Key::LeftShift, true);
    Input::SendText("\uae00");
    Input::SendKey(Key::Space, false);
    Input::SendKey(Key::Digit1, false);
    Input::ReadEvents();
    // The syllable arrives last but was written first, so it must be placed before the space and
    // the digit.
    EXPECT_EQ(Input::get_text(), "\uae00 1");

    // Control also ends a composition, for example when the player copies the text.
    Input::SendUnfinishedText("\uae00");
    Input::ReadEvents();
    // Control normally suppresses text, as for shortcuts. The end of a composition is the
    // exception, because the player has already written this text.
    SDL_Event control{.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_LCTRL, .mod = KMOD_LCTRL}}};
    SDL_PushEvent(&control);
    Input::SendText("\uae00");
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), "\uae00");

    // When the player activates another window, some input methods forget the unfinished text. Others send it later.
    Input::SendUnfinishedText("\uae00");
    Input::ReadEvents();
    SDL_Event focusLost{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
    SDL_PushEvent(&focusLost);
    // The empty text says that the composition is gone. The syllable must still appear, since the
    // player saw it before the window lost the focus.
    Input::SendUnfinishedText("");
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), "\uae00");
    // This is the input method that sends its text late. The syllable has already been delivered,
    // so it must not appear twice.
    Input::SendText("\uae00");
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), "");
}

TEST_F(InputTest, MousePositionsStartAtTheLowerLeftCorner) {
    Input::SendMousePosition({200, 150});
    Input::SendMouseButton(1, true);
    Input::SendWheel({0, -2});
    std::vector<Uint32> receivedEvents;
    // SDL counts from the upper edge, so the height of 150 arrives as 600 - 150 = 450. The
    // movement comes before the button in the queue, and yet the button must already count as
    // held: listeners run after the state of the frame is complete.
    int listener = Input::AddEventListener([&](const SDL_Event& event) {
        EXPECT_TRUE(Input::IsMouseHeld(1)) << "listeners must see the input of the new frame";
        if (event.type == SDL_MOUSEMOTION) {
            EXPECT_EQ(event.motion.y, 450);
        }
        receivedEvents.push_back(event.type);
    });
    Input::ReadEvents();
    // The listener refers to a local list. The release below must not reach it, so the number of
    // events stays at 3.
    Input::RemoveEventListener(listener);
    EXPECT_EQ(Input::get_mousePosition(), Vector2(200, 150));
    EXPECT_TRUE(Input::WasMousePressed(1));
    EXPECT_FALSE(Input::IsMouseHeld(0));
    EXPECT_EQ(Input::get_wheel(), Vector2(0, -2));
    EXPECT_THAT(receivedEvents, ElementsAre(SDL_MOUSEMOTION, SDL_MOUSEBUTTONDOWN, SDL_MOUSEWHEEL));

    Input::SendMouseButton(1, false);
    Input::ReadEvents();
    EXPECT_TRUE(Input::WasMouseReleased(1));
    // The wheel reports the movement of one frame, not a position, and returns to zero without new
    // events.
    EXPECT_EQ(Input::get_wheel(), Vector2());
    EXPECT_EQ(receivedEvents.size(), 3u);
}

// SDL is told only of the lost focus, not of any button. The release must be derived from this, or
// the buttons would stay held while the player uses another window.
TEST_F(InputTest, MouseButtonsAreReleasedWhenThePlayerActivatesAnotherWindow) {
    for (int button : {0, 1}) Input::SendMouseButton(button, true);
    Input::ReadEvents();
    SDL_Event focusLost{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_FOCUS_LOST}};
    SDL_PushEvent(&focusLost);
    Input::ReadEvents();
    for (int button : {0, 1}) EXPECT_TRUE(Input::WasMouseReleased(button)) << "button " << button;
}

TEST_F(InputTest, LongTextIsNotSplitWithinCharacters) {
    // The text exceeds the 32 bytes that a text event of SDL 2 can hold, so it is spread over
    // several events. Its umlauts take two bytes and its euro signs three in UTF-8, so a cut at a
    // fixed length could fall inside a character.
    const std::string text = "Prügelknäuel, größer als ein einzelnes Ereignis €€€€€€";
    Input::SendText(text);
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), text);
    Input::ReadEvents();
    EXPECT_EQ(Input::get_text(), "");
}

TEST_F(InputTest, TouchesGoThroughTheirPhases) {
    // Each call begins a new frame, so the order of the checks below is also the course of time.
    auto phases = [] {
        Input::ReadEvents();
        std::vector<TouchPhase> found;
        for (const Touch& touch : Input::get_touches()) found.push_back(touch.phase);
        return found;
    };
    Input::SendTouch(7, TouchPhase::Began, {200, 450});
    EXPECT_THAT(phases(), ElementsAre(TouchPhase::Began));
    EXPECT_EQ(Input::get_touches()[0].position, Vector2(200, 450));
    Input::SendTouch(7, TouchPhase::Moved, {400, 450});
    Input::SendTouch(8, TouchPhase::Began, {0, 600});
    Input::SendTouch(8, TouchPhase::Ended, {0, 600});  // touches the screen only briefly, between two frames
    // The second finger begins and ends within this frame. Only its beginning is shown, and its
    // end follows in the next frame, while the first finger rests.
    EXPECT_THAT(phases(), ElementsAre(TouchPhase::Moved, TouchPhase::Began));
    // Only the finger that came first moves the mouse and holds button 0. The second one must not
    // pull the pointer to its own position.
    EXPECT_TRUE(Input::get_touches()[0].movesMouse);
    EXPECT_FALSE(Input::get_touches()[1].movesMouse);
    EXPECT_EQ(Input::get_mousePosition(), Vector2(400, 450));
    EXPECT_TRUE(Input::IsMouseHeld(0));
    EXPECT_THAT(phases(), ElementsAre(TouchPhase::Stationary, TouchPhase::Ended));
    Input::SendTouch(7, TouchPhase::Ended, {400, 450});
    EXPECT_THAT(phases(), ElementsAre(TouchPhase::Ended));
    // An ended touch is listed for one frame and then disappears.
    EXPECT_THAT(phases(), ElementsAre());
}

/// The actions of a simple game. Each test binds them to the devices that it needs.
class Actions : public ActionSet {
public:
    std::shared_ptr<Action> left = CreateAction("Left"), right = CreateAction("Right"), up = CreateAction("Up"),
                            down = CreateAction("Down"), jump = CreateAction("Jump");
    // Members are initialized in the order of their declaration, so this one must stay below the
    // four actions that it combines.
    std::shared_ptr<TwoAxisAction> move = CreateTwoAxisAction(left, right, down, up);

    // Bindings add up: a test can call this and BindGamepad on the same object to accept both
    // devices.
    void BindKeys() {
        Bind(*left, {Key::A, Key::LeftArrow});
        Bind(*right, {Key::D});
        Bind(*up, {Key::W});
        Bind(*down, {Key::S});
        Bind(*jump, {Key::Space});
    }
    void BindGamepad() {
        Bind(*left, {GamepadControl::LeftStickLeft, GamepadControl::PadLeft});
        Bind(*right, {GamepadControl::LeftStickRight});
        Bind(*up, {GamepadControl::LeftStickUp});
        Bind(*down, {GamepadControl::LeftStickDown});
        Bind(*jump, {GamepadControl::BottomFace, GamepadControl::RightTrigger});
    }
};

TEST_F(InputTest, GamepadsCanBeDisconnectedAndReconnected) {
    EXPECT_TRUE(Input::get_gamepads().empty());
    auto first = std::make_unique<VirtualGamepad>();
    Input::ReadEvents();
    ASSERT_EQ(Input::get_gamepads().size(), 1u);
    auto pad = Input::get_gamepads()[0];
    Actions player;
    player.BindGamepad();
    // The actions are tied to this Gamepad object, so the checks below only succeed if the object
    // itself survives the changes of devices.
    player.set_device(pad);

    first->Push(GamepadControl::BottomFace);
    Input::ReadEvents();
    EXPECT_TRUE(player.jump->get_wasPressed());

    // No release of the button is sent. It must follow from the loss of the device, or the
    // character would keep jumping.
    first.reset();  // disconnect the gamepad while the button is held
    Input::ReadEvents();
    EXPECT_FALSE(pad->get_isAttached());
    EXPECT_TRUE(player.jump->get_wasReleased());
    EXPECT_TRUE(Input::get_gamepads().empty());

    first = std::make_unique<VirtualGamepad>();
    Input::ReadEvents();
    first->Push(GamepadControl::RightTrigger);
    Input::ReadEvents();
    EXPECT_TRUE(pad->get_isAttached()) << "the same object must represent the gamepad again";
    EXPECT_TRUE(player.jump->get_wasPressed());

    // Connect one gamepad and disconnect another in the same frame, which happens when a map loads slowly.
    auto second = std::make_unique<VirtualGamepad>();
    // The new gamepad must take the place of the lost one. The actions still refer to the old
    // object, and nothing assigns them another device.
    first.reset();
    Input::ReadEvents();
    ASSERT_EQ(Input::get_gamepads().size(), 1u);
    second->Push(GamepadControl::BottomFace);
    Input::ReadEvents();
    EXPECT_TRUE(player.jump->get_wasPressed()) << "the player must continue with the new gamepad";
}

/// Connects a simulated joystick with the numbers of a real product.
int ConnectJoystick(SDL_JoystickType type, Uint16 buttons, Uint16 vendor, Uint16 product) {
    // Members that aren't set stay zero, so the device has no callbacks. The result of this
    // function is the index of the device, which the callers need to open and detach it.
    SDL_VirtualJoystickDesc device{};
    device.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    device.type = static_cast<Uint16>(type);
    device.naxes = 4;
    device.nbuttons = buttons;
    device.vendor_id = vendor;
    device.product_id = product;
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");  // the window of a test has no focus
    return SDL_JoystickAttachVirtualEx(&device);
}

TEST_F(InputTest, AGamepadCanSwitchFromBluetoothToCable) {
    std::shared_ptr<Gamepad> before;
    for (Uint16 product : {0x05c4, 0x09cc}) {  // the connection can change the number of the product
        int index = ConnectJoystick(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_BUTTON_MAX, 0x054c, product);
        Input::ReadEvents();
        auto pads = Input::get_gamepads();
        ASSERT_EQ(pads.size(), 1u);
        // Newer versions of SDL report simulated gamepads with a type of their own.
        if (SDL_GameControllerTypeForIndex(index) != SDL_CONTROLLER_TYPE_VIRTUAL) {
            EXPECT_EQ(pads[0]->get_style(), GamepadStyle::Sony);
        }
        // There is nothing to compare in the first round. In the second, another product number
        // must lead to the object from the first.
        EXPECT_TRUE(!before || before == pads[0]) << "the same object must represent the gamepad again";
        before = pads[0];
        SDL_JoystickDetachVirtual(index);
        Input::ReadEvents();
    }
}

TEST_F(InputTest, UnknownGamepadsHaveTheUsualOrderOfButtons) {
    // Neither device says that it is a gamepad, so the number of buttons decides: 101 suggest a
    // keyboard, 12 a gamepad.
    int keyboard = ConnectJoystick(SDL_JOYSTICK_TYPE_UNKNOWN, 101, 0x1234, 1);
    Input::ReadEvents();
    EXPECT_TRUE(Input::get_gamepads().empty()) << "some keyboards pretend to be joysticks";
    SDL_JoystickDetachVirtual(keyboard);

    int index = ConnectJoystick(SDL_JOYSTICK_TYPE_UNKNOWN, 12, 0x1234, 2);
    // The test opens the device itself, because buttons are set through a handle and not through
    // the index.
    SDL_Joystick* device = SDL_JoystickOpen(index);
    Input::ReadEvents();
    ASSERT_EQ(Input::get_gamepads().size(), 1u);
    SDL_JoystickSetVirtualButton(device, 9, SDL_PRESSED);
    Input::ReadEvents();
    EXPECT_TRUE(Input::get_gamepads()[0]->Get(GamepadControl::Menu).get_wasPressed());
    SDL_JoystickClose(device);
    SDL_JoystickDetachVirtual(index);
}

TEST_F(InputTest, SticksHaveARoundDeadZone) {
    VirtualGamepad device;
    Input::ReadEvents();
    auto pad = Input::get_gamepads().at(0);
    struct Case {
        Vector2 pushed, seen;
    };
    // The values fit a dead zone with a radius of 0.2 and full deflection at 0.95. For 0.575 this
    // gives (0.575 - 0.2) / 0.75 = 0.5. The second case has a length of about 0.18 and stays at
    // rest, and the last one is shortened to length 1.
    const Case cases[] = {
        {{0.15f, 0}, {0, 0}},
        {{0.13f, -0.13f}, {0, 0}},
        {{1, 0}, {1, 0}},
        {{0, -0.575f}, {0, -0.5f}},
        // If a stick is pushed diagonally, its smaller component isn't set to 0.
        {{0.8f, 0.15f}, {0.8045f, 0.1509f}},
        {{-1, 1}, {-0.707f, 0.707f}},
    };
    for (const Case& c : cases) {
        device.SetLeftStick(c.pushed);
        Input::ReadEvents();
        Vector2 seen = pad->get_leftStick();
        EXPECT_NEAR(seen.x, c.seen.x, 0.002) << c.pushed.x << ", " << c.pushed.y;
        EXPECT_NEAR(seen.y, c.seen.y, 0.002) << c.pushed.x << ", " << c.pushed.y;
        EXPECT_EQ(pad->get_rightStick(), Vector2());
    }
}

TEST_F(InputTest, TwoPlayersCanUseDifferentDevices) {
    VirtualGamepad one, two;
    Input::ReadEvents();
    auto pads = Input::get_gamepads();
    ASSERT_EQ(pads.size(), 2u);
    Actions keyboard, padOne, padTwo, anyDevice;
    keyboard.BindKeys();
    padOne.BindGamepad();
    padOne.set_device(pads[0]);
    padTwo.BindGamepad();
    padTwo.set_device(pads[1]);
    anyDevice.BindGamepad();
    anyDevice.BindKeys();

    two.SetLeftStick({-1, 0});
    Input::SendKey(Key::D, true);
    Input::SendKey(Key::W, true);
    Input::ReadEvents();
    // Two keys together must not be faster than one, so the direction (1, 1) is shortened to
    // length 1, or about 0.707 on each axis.
    EXPECT_NEAR(keyboard.move->get_X(), 0.707f, 0.001f);
    EXPECT_NEAR(keyboard.move->get_Y(), 0.707f, 0.001f);
    EXPECT_EQ(padOne.move->get_Value(), Vector2());
    EXPECT_EQ(padTwo.move->get_Value(), Vector2(-1, 0));
    EXPECT_NEAR(anyDevice.move->get_Y(), 1, 0.001f) << "left and right must cancel each other";
    EXPECT_EQ(Input::get_activeGamepad(), pads[1]);
    EXPECT_EQ(anyDevice.get_lastGamepad(), pads[1]);
    // Without this gamepad, its push to the left no longer cancels the key D. The change takes
    // effect with the next frame.
    anyDevice.ignored = {pads[1]};
    Input::ReadEvents();
    EXPECT_NEAR(anyDevice.move->get_X(), 0.707f, 0.001f) << "the gamepad of the other player must be ignored";
    two.SetLeftStick({});
    Input::ReadEvents();
    // This query names no device, so it covers the gamepad that one of the players uses.
    EXPECT_TRUE(Input::GetBindingState(GamepadControl::LeftStickLeft).get_wasReleased());
    Input::SendKey(Key::D, false);
    Input::SendKey(Key::W, false);
}

TEST_F(InputTest, MouseMovementsCanControlAStick) {
    Actions player;
    player.Bind(*player.left, {MouseControl::MoveLeft});
    player.Bind(*player.right, {MouseControl::MoveRight});
    player.Bind(*player.up, {MouseControl::MoveUp});
    player.Bind(*player.down, {MouseControl::MoveDown});
    // The first position only sets a starting point. Its own movement is used up by the frame that
    // follows.
    Input::SendMousePosition({400, 300});
    Input::ReadEvents();
    Input::SendMousePosition({408, 306});
    Input::ReadEvents();
    // The mouse moved by 8 and 6 pixels, and 20 pixels correspond to a full push: 8 / 20 = 0.4 and
    // 6 / 20 = 0.3.
    EXPECT_NEAR(player.move->get_X(), 0.4f, 0.001f);
    EXPECT_NEAR(player.move->get_Y(), 0.3f, 0.001f);
    Input::SendMousePosition({408, 6});
    Input::ReadEvents();
    // A movement of 300 pixels would be 15 full pushes, and is limited to 1.
    EXPECT_EQ(player.move->get_Value(), Vector2(0, -1));
    Input::ReadEvents();
    EXPECT_EQ(player.move->get_Value(), Vector2());
}

TEST_F(InputTest, RumbleReachesTheMotors) {
    // SDL takes a plain function pointer, so the lambda below can't capture anything. Static
    // variables are visible to it without a capture.
    static int heavy, light;
    SDL_VirtualJoystickDesc device{};
    device.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    device.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    device.naxes = SDL_CONTROLLER_AXIS_MAX;
    device.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    // The commas store both strengths and then return 0, which means success to SDL.
    device.Rumble = [](void*, Uint16 low, Uint16 high) { return heavy = low, light = high, 0; };
    int index = SDL_JoystickAttachVirtualEx(&device);
    Input::ReadEvents();
    ASSERT_EQ(Input::get_gamepads().size(), 1u);
    Input::get_gamepads()[0]->Rumble(0.5f, 7, 1);
    // Half strength is 0.5 * 65535, rounded down to 32767. The 7 is beyond the range and counts as
    // full strength.
    EXPECT_EQ(heavy, 0x7fff);
    EXPECT_EQ(light, 0xffff);
    SDL_JoystickDetachVirtual(index);
}

TEST_F(InputTest, ActionSetsKnowTheLastUsedDevice) {
    VirtualGamepad device;
    Input::ReadEvents();
    Actions player;
    player.BindKeys();
    player.BindGamepad();
    EXPECT_EQ(player.get_lastInput(), InputKind::None);
    device.Push(GamepadControl::BottomFace);
    Input::ReadEvents();
    EXPECT_EQ(player.get_lastInput(), InputKind::Gamepad);
    Input::SendKey(Key::S, true);
    Input::ReadEvents();
    EXPECT_EQ(player.get_lastInput(), InputKind::Keyboard);
    // The key is released for the next test, whose SetUp reads this event.
    Input::SendKey(Key::S, false);
}

TEST_F(InputTest, CodeCanSetAnAxisForOneFrame) {
    Actions player;
    player.BindKeys();
    // The value is visible at once, without a new frame. The next ReadEvents computes it from the
    // keys again, and none is held.
    player.move->set_X(-0.5f);
    EXPECT_EQ(player.move->get_Value(), Vector2(-0.5f, 0));
    Input::ReadEvents();
    EXPECT_EQ(player.move->get_Value(), Vector2());
}

TEST_F(InputTest, AKeyHeldBeforeBindingDoesNotCountAsPressed) {
    Input::SendKey(Key::Space, true);
    Input::ReadEvents();
    Actions player;
    player.BindKeys();
    // New bindings take over the current state of a key without a press. Otherwise a key that
    // closes a menu could also make the character jump.
    EXPECT_TRUE(player.jump->get_isHeld());
    EXPECT_FALSE(player.jump->get_wasPressed());
    Input::ReadEvents();
    EXPECT_FALSE(player.jump->get_wasPressed());
    Input::SendKey(Key::Space, false);
}

TEST_F(InputTest, ScriptsCanSimulateInput) {
    Lua lua;
    // The variable pad is global, so that the gamepad still exists when the second script uses it.
    lua.Run("pad = engine.VirtualGamepad() engine.Input.SendKey('W', true)");
    Input::ReadEvents();
    lua.Run("pad:Push('Menu') pad:SetRightStick(engine.Vector2(0, -1)) engine.Input.SendKey('W', false)");
    Input::ReadEvents();
    EXPECT_TRUE(lua.Load("return engine.Input.Get('W').wasReleased").Call<bool>());
    // Lua counts from 1, so this is the first gamepad.
    EXPECT_TRUE(lua.Load("return engine.Input.gamepads[1]:Get('Menu').wasPressed").Call<bool>());
    EXPECT_EQ(lua.Load("return engine.Input.activeGamepad.rightStick.y").Call<float>(), -1);
}

}  // namespace
}  // namespace brawl::engine
