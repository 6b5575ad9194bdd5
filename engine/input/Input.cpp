#include "engine/input/Input.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <array>
#include <optional>
#include <stdexcept>
#include <utility>

#include "engine/input/ActionSet.h"

namespace brawl::engine {

constexpr int kMouseButtons = 5;
// Moving the mouse by 20 window units in a frame equals a fully pushed stick.
constexpr float kPushPerWindowUnit = 0.05f;

struct Listener {
    int id;
    std::function<void(const SDL_Event&)> call;
};

static struct {
    SDL_Window* window = nullptr;
    std::vector<Listener> listeners;
    int lastListenerId = 0;

    std::array<Control, SDL_NUM_SCANCODES> keys;
    std::array<Control, kMouseButtons + 4> mouse;  // by MouseControl
    Vector2 mousePosition, mouseMovement, wheel;
    Vector2 simulatedMousePosition;  // the last one; its event may not have arrived yet
    std::string text, composition;
    std::string textAfterComposition;  // typed text of this frame that belongs behind the finished composition
    std::string clearedComposition;    // the unfinished text that `get_text` ignores, see `ClearComposition`
    SDL_Event previousEvent{};         // the previous event of this frame
    // Simulated events aren't added to SDL's event queue, because newer versions of SDL crash if a program adds text.
    std::vector<SDL_Event> simulatedEvents;
    std::array<bool, SDL_NUM_SCANCODES> keysWithoutText{};  // their text is ignored until they are pressed again
    std::vector<Touch> touches;
    std::optional<int64_t> mouseFinger;  // the first finger, for which SDL also sends mouse events
    std::optional<int> firstSimulatedFinger;
    /// Fingers that touched the screen and were lifted again in the same frame. Their touches end one frame later.
    std::vector<int64_t> brieflyTouchedFingers;
    std::vector<std::shared_ptr<Gamepad>> gamepads;  // all gamepads since the start, including disconnected ones
    std::shared_ptr<Gamepad> lastUsedGamepad;
    bool usesFingers = false, pointerConfined = false, quitRequested = false;
} state;

// --- Positions. SDL counts from the top of the window, in units that can contain several pixels.

struct Screen {
    float width = 0, height = 0;   // pixels
    float scaleX = 1, scaleY = 1;  // pixels per unit
};

static Screen GetScreen() {
    Screen screen;
    if (!state.window) return screen;
    int width, height, unitsX, unitsY;
    SDL_GetWindowSizeInPixels(state.window, &width, &height);
    SDL_GetWindowSize(state.window, &unitsX, &unitsY);
    screen.width = static_cast<float>(width);
    screen.height = static_cast<float>(height);
    if (unitsX > 0 && unitsY > 0) screen.scaleX = screen.width / unitsX, screen.scaleY = screen.height / unitsY;
    return screen;
}

static Vector2 WindowToPixels(float x, float y) {
    Screen screen = GetScreen();
    return {x * screen.scaleX, screen.height - y * screen.scaleY};
}

static Vector2 FingerToPixels(const SDL_TouchFingerEvent& finger) {
    Screen screen = GetScreen();
    return {finger.x * screen.width, (1 - finger.y) * screen.height};
}

// --- Events

static void UpdateTouch(const SDL_TouchFingerEvent& finger) {
    auto touch = std::find_if(state.touches.begin(), state.touches.end(),
                              [&](const Touch& known) { return known.id == finger.fingerId; });
    if (finger.type == SDL_FINGERDOWN && touch == state.touches.end()) {
        if (!state.mouseFinger) state.mouseFinger = finger.fingerId;
        bool movesMouse = state.mouseFinger == finger.fingerId;
        state.touches.push_back({finger.fingerId, TouchPhase::Began, FingerToPixels(finger), movesMouse});
        return;
    }
    if (finger.type == SDL_FINGERUP && state.mouseFinger == finger.fingerId) state.mouseFinger.reset();
    if (touch == state.touches.end()) return;
    touch->position = FingerToPixels(finger);
    bool began = touch->phase == TouchPhase::Began;
    if (finger.type == SDL_FINGERUP) {
        if (began)
            state.brieflyTouchedFingers.push_back(touch->id);
        else
            touch->phase = TouchPhase::Ended;
    } else if (finger.type == SDL_FINGERMOTION && !began) {
        touch->phase = TouchPhase::Moved;
    }
}

/// Adds typed text. SDL sends the text of a key directly after the key, and the text of input methods after all keys of
/// the frame. If the last of these keys has no text, such as Control, the text of the input method also follows a key.
static void UpdateText(const char* typed) {
    if (state.previousEvent.type != SDL_KEYDOWN || typed == state.composition) {  // from an input method
        if (typed != std::exchange(state.clearedComposition, {})) state.text += typed;
        state.composition.clear();
    } else if (!state.composition.empty()) {
        // The key has ended the composition, for example the space bar in Korean. The finished text arrives later.
        state.textAfterComposition += typed;
    } else {
        // With some keyboard layouts, such as Russian, keys also have a text while Control is held.
        const SDL_Keysym& key = state.previousEvent.key.keysym;
        bool isShortcut = key.mod & KMOD_CTRL;
        if (!isShortcut && !state.keysWithoutText[key.scancode]) state.text += typed;
    }
}

static void UpdateComposition(const char* unfinishedText) {
    state.composition = unfinishedText;
    if (*unfinishedText) state.clearedComposition.clear();
}

void Input::UpdateFromEvent(const SDL_Event& event) {
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (event.key.keysym.scancode < SDL_NUM_SCANCODES) {
                state.keys[event.key.keysym.scancode].Set(event.key.state == SDL_PRESSED);
                if (!event.key.repeat) state.keysWithoutText[event.key.keysym.scancode] = false;
            }
            break;
        case SDL_TEXTINPUT: UpdateText(event.text.text); break;
        case SDL_TEXTEDITING: UpdateComposition(event.edit.text); break;
        case SDL_TEXTEDITING_EXT:
            UpdateComposition(event.editExt.text);
            SDL_free(event.editExt.text);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            static constexpr MouseControl kByNumber[] = {MouseControl::Left, MouseControl::Middle, MouseControl::Right,
                                                         MouseControl::Back, MouseControl::Forward};
            int number = event.button.button - SDL_BUTTON_LEFT;
            if (number >= 0 && number < kMouseButtons)
                state.mouse[static_cast<int>(kByNumber[number])].Set(event.button.state == SDL_PRESSED);
            state.mousePosition = WindowToPixels(event.button.x, event.button.y);
            break;
        }
        case SDL_MOUSEMOTION:
            state.mousePosition = WindowToPixels(event.motion.x, event.motion.y);
            state.mouseMovement += {static_cast<float>(event.motion.xrel), -static_cast<float>(event.motion.yrel)};
            break;
        case SDL_MOUSEWHEEL: state.wheel += {event.wheel.preciseX, event.wheel.preciseY}; break;
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION: UpdateTouch(event.tfinger); break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
                // SDL releases the keys, but not the mouse buttons. Under X11, it doesn't notice if a button is
                // released over another window.
                for (int i = 0; i < kMouseButtons; ++i) state.mouse[i].Set(0);
                // Some input methods forget their unfinished text when the player activates another window.
                state.text += state.composition;
                ClearComposition();
            }
            break;
        case SDL_QUIT: state.quitRequested = true; break;
        case SDL_CONTROLLERDEVICEREMOVED:
            if (auto pad = FindGamepad(event.cdevice.which)) pad->Disconnect();
            [[fallthrough]];  // SDL doesn't report a gamepad that was connected just before another one was removed
        case SDL_CONTROLLERDEVICEADDED:
        case SDL_JOYDEVICEADDED: ConnectNewGamepads(); break;  // also reports gamepads that SDL doesn't know
        case SDL_CONTROLLERAXISMOTION:
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            if (auto pad = FindGamepad(event.cdevice.which)) pad->UpdateFromEvent(event);
            break;
    }
}

std::shared_ptr<Gamepad> Input::FindGamepad(int connectionId) {
    for (const auto& pad : state.gamepads)
        if (pad->id == connectionId) return pad;
    return nullptr;
}

void Input::ConnectNewGamepads() {
    // SDL can report a new gamepad before it reports that the old one was removed. Disconnect the old one first, so
    // that the new one can replace it.
    for (const auto& pad : state.gamepads)
        if (pad->device && !SDL_GameControllerGetAttached(pad->device)) pad->Disconnect();
    for (int i = 0; i < SDL_NumJoysticks(); ++i)
        if (!FindGamepad(SDL_JoystickGetDeviceInstanceID(i)) && Gamepad::IsGamepad(i)) ConnectGamepad(i);
}

void Input::ConnectGamepad(int deviceIndex) {
    for (bool acceptsOtherConnection : {false, true})
        for (const auto& pad : state.gamepads)
            if (pad->TryConnect(deviceIndex, acceptsOtherConnection)) return;
    auto pad = std::make_shared<Gamepad>(deviceIndex);
    if (pad->get_isAttached()) state.gamepads.push_back(std::move(pad));
}

// --- Reading the input of a game frame

static void UpdateTouchPhases() {
    std::erase_if(state.touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
    for (Touch& touch : state.touches)
        touch.phase = std::erase(state.brieflyTouchedFingers, touch.id) ? TouchPhase::Ended : TouchPhase::Stationary;
}

void Input::ReadEvents() {
    static const bool ready = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    (void)ready;  // if this fails, there are no gamepads, but everything else works

    state.text.clear();
    state.wheel = state.mouseMovement = {};
    state.quitRequested = false;
    state.previousEvent = {};
    UpdateTouchPhases();
    std::vector<SDL_Event> events;
    auto addEvent = [&](const SDL_Event& event) {
        UpdateFromEvent(event);
        state.previousEvent = event;
        events.push_back(event);
    };
    for (SDL_Event event; SDL_PollEvent(&event);) addEvent(event);
    std::ranges::for_each(std::exchange(state.simulatedEvents, {}), addEvent);
    state.text += std::exchange(state.textAfterComposition, {});

    for (Control& key : state.keys) key.UpdateFrameValue();
    for (int i = 0; i < kMouseButtons; ++i) state.mouse[i].UpdateFrameValue();
    Vector2 push = state.mouseMovement * kPushPerWindowUnit;
    int direction = static_cast<int>(MouseControl::MoveLeft);
    for (float amount : {-push.x, push.x, push.y, -push.y})
        state.mouse[direction++].UpdateFrameValue(std::max(amount, 0.0f));
    for (const auto& pad : state.gamepads) {
        pad->UpdateFrameValues();
        if (pad->get_isUsed()) state.lastUsedGamepad = pad;
    }
    bool usesOtherDevice = get_anyHeld() || state.mouseMovement != Vector2();
    state.usesFingers = !state.touches.empty() || (state.usesFingers && !usesOtherDevice);
    ActionSet::UpdateAllSets();

    // Copy the list of listeners, because they may add and remove others.
    for (const SDL_Event& event : events)
        for (const Listener& listener : std::vector(state.listeners)) listener.call(event);
}

int Input::AddEventListener(std::function<void(const SDL_Event&)> listener) {
    state.listeners.push_back({++state.lastListenerId, std::move(listener)});
    return state.lastListenerId;
}

void Input::RemoveEventListener(int listenerId) {
    std::erase_if(state.listeners, [&](const Listener& known) { return known.id == listenerId; });
}

void Input::SetWindow(SDL_Window* window) {
    state.window = window;
    set_pointerConfined(state.pointerConfined);
    // SDL begins with text input switched on. Input methods, for example for Chinese, would take the keys for running.
    SDL_StopTextInput();
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // without it, only the end of a long composition arrives
}

// --- The current state

const ControlState& Input::Get(Key key) { return state.keys.at(static_cast<size_t>(key)); }

const ControlState& Input::Get(MouseControl control) { return state.mouse.at(static_cast<size_t>(control)); }

std::string Input::GetKeyLabel(Key key) {
    constexpr SDL_Keycode kLastLatin = 0x24f;  // keyboards with other alphabets also have these letters
    auto scancode = static_cast<SDL_Scancode>(key);
    SDL_Keycode code = SDL_GetKeyFromScancode(scancode);
    return code > 0 && code <= kLastLatin ? SDL_GetKeyName(code) : SDL_GetScancodeName(scancode);
}

Key Input::FindKeyByLabel(const std::string& label) {
    SDL_Scancode scancode = SDL_GetScancodeFromKey(SDL_GetKeyFromName(label.c_str()));
    return static_cast<Key>(scancode != SDL_SCANCODE_UNKNOWN ? scancode : SDL_GetScancodeFromName(label.c_str()));
}

bool Input::get_anyKeyPressed() {
    return std::any_of(state.keys.begin(), state.keys.end(),
                       [](const ControlState& key) { return key.get_wasPressed(); });
}

const std::string& Input::get_text() { return state.text; }
void Input::IgnoreTextOfHeldKeys() {
    for (size_t i = 0; i < state.keys.size(); ++i) state.keysWithoutText[i] = state.keys[i].get_isHeld();
}

const std::string& Input::get_composition() { return state.composition; }

void Input::ClearComposition() {
    if (!state.composition.empty()) state.clearedComposition = std::exchange(state.composition, {});
}

void Input::PlaceInputMethodWindow(Rect cursorArea) {
    Screen screen = GetScreen();
    SDL_Rect windowArea{static_cast<int>(cursorArea.x / screen.scaleX),
                        static_cast<int>((screen.height - cursorArea.y - cursorArea.height) / screen.scaleY),
                        static_cast<int>(cursorArea.width / screen.scaleX),
                        static_cast<int>(cursorArea.height / screen.scaleY)};
    SDL_SetTextInputRect(&windowArea);
}

Vector2 Input::get_mousePosition() { return state.mousePosition; }

Vector2 Input::get_wheel() { return state.wheel; }

void Input::set_pointerConfined(bool isConfined) {
    state.pointerConfined = isConfined;
    if (state.window) SDL_SetWindowMouseGrab(state.window, isConfined ? SDL_TRUE : SDL_FALSE);
}

bool Input::get_pointerConfined() { return state.pointerConfined; }

const std::vector<Touch>& Input::get_touches() { return state.touches; }

bool Input::get_usesFingers() { return state.usesFingers; }

std::vector<std::shared_ptr<Gamepad>> Input::get_gamepads() {
    std::vector<std::shared_ptr<Gamepad>> attached;
    std::copy_if(state.gamepads.begin(), state.gamepads.end(), std::back_inserter(attached),
                 [](const auto& pad) { return pad->get_isAttached(); });
    return attached;
}

std::shared_ptr<Gamepad> Input::get_activeGamepad() {
    if (state.lastUsedGamepad && state.lastUsedGamepad->get_isAttached()) return state.lastUsedGamepad;
    auto attached = get_gamepads();
    return attached.empty() ? nullptr : attached.front();
}

bool Input::get_anyHeld() {
    auto held = [](const ControlState& push) { return push.get_isHeld(); };
    return std::any_of(state.keys.begin(), state.keys.end(), held) ||
           std::any_of(state.mouse.begin(), state.mouse.begin() + kMouseButtons, held) || !state.touches.empty() ||
           std::any_of(state.gamepads.begin(), state.gamepads.end(),
                       [](const auto& pad) { return pad->get_anyButton(); });
}

bool Input::get_quitRequested() { return state.quitRequested; }

const std::vector<std::shared_ptr<Gamepad>>& Input::GetAllGamepads() { return state.gamepads; }

ControlState Input::GetBindingState(const Binding& binding) {
    if (auto* key = std::get_if<Key>(&binding)) return Get(*key);
    if (auto* control = std::get_if<MouseControl>(&binding)) return Get(*control);
    auto control = std::get<GamepadControl>(binding);
    float now = 0, before = 0;
    for (const auto& pad : state.gamepads) {
        now = std::max(now, pad->Get(control).get_value());
        before = std::max(before, pad->Get(control).get_before());
    }
    return {now, before};
}

// --- Simulated input

static uint32_t GetWindowId() { return state.window ? SDL_GetWindowID(state.window) : 0; }

void Input::SendKey(Key key, bool isDown) {
    if (int code = static_cast<int>(key); code < 0 || code >= SDL_NUM_SCANCODES)
        throw std::invalid_argument("there is no key " + std::to_string(code));
    SDL_Event event{};
    event.key.type = isDown ? SDL_KEYDOWN : SDL_KEYUP;
    event.key.windowID = GetWindowId();
    event.key.state = isDown ? SDL_PRESSED : SDL_RELEASED;
    event.key.keysym.scancode = static_cast<SDL_Scancode>(key);
    event.key.keysym.sym = SDL_GetKeyFromScancode(event.key.keysym.scancode);
    state.simulatedEvents.push_back(event);
}

void Input::SendUnfinishedText(const std::string& text) {
    SDL_Event event{};
    event.edit.type = SDL_TEXTEDITING;
    event.edit.windowID = GetWindowId();
    text.copy(event.edit.text, sizeof event.edit.text - 1);
    state.simulatedEvents.push_back(event);
}

void Input::SendText(const std::string& text) {
    // Divide the text into events with at most 31 bytes each, but never in the middle of a character.
    for (size_t index = 0; index < text.size();) {
        size_t count = std::min(text.size() - index, sizeof(SDL_TextInputEvent::text) - 1);
        while (index + count < text.size() && count > 1 && (text[index + count] & 0xc0) == 0x80) --count;
        SDL_Event event{};
        event.text.type = SDL_TEXTINPUT;
        event.text.windowID = GetWindowId();
        text.copy(event.text.text, count, index);
        state.simulatedEvents.push_back(event);
        index += count;
    }
}

static Vector2 PixelsToWindow(Vector2 position) {
    Screen screen = GetScreen();
    return {position.x / screen.scaleX, (screen.height - position.y) / screen.scaleY};
}

void Input::SendMouseButton(int button, bool isDown) {
    static constexpr Uint8 kNumbers[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE, SDL_BUTTON_X1,
                                         SDL_BUTTON_X2};
    Vector2 windowPosition = PixelsToWindow(state.simulatedMousePosition);
    SDL_Event event{};
    event.button.type = isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
    event.button.windowID = GetWindowId();
    event.button.button = kNumbers[std::clamp(button, 0, kMouseButtons - 1)];
    event.button.state = isDown ? SDL_PRESSED : SDL_RELEASED;
    event.button.clicks = 1;
    event.button.x = static_cast<int>(windowPosition.x);
    event.button.y = static_cast<int>(windowPosition.y);
    state.simulatedEvents.push_back(event);
}

void Input::SendMousePosition(Vector2 position) {
    Vector2 windowPosition = PixelsToWindow(position), before = PixelsToWindow(state.simulatedMousePosition);
    SDL_Event event{};
    event.motion.type = SDL_MOUSEMOTION;
    event.motion.windowID = GetWindowId();
    event.motion.x = static_cast<int>(windowPosition.x);
    event.motion.y = static_cast<int>(windowPosition.y);
    event.motion.xrel = static_cast<int>(windowPosition.x - before.x);
    event.motion.yrel = static_cast<int>(windowPosition.y - before.y);
    state.simulatedEvents.push_back(event);
    state.simulatedMousePosition = position;
}

void Input::SendWheel(Vector2 notches) {
    SDL_Event event{};
    event.wheel.type = SDL_MOUSEWHEEL;
    event.wheel.windowID = GetWindowId();
    event.wheel.x = static_cast<int>(notches.x);
    event.wheel.y = static_cast<int>(notches.y);
    event.wheel.preciseX = notches.x;
    event.wheel.preciseY = notches.y;
    state.simulatedEvents.push_back(event);
}

void Input::SendTouch(int fingerId, TouchPhase phase, Vector2 position) {
    bool begins = phase == TouchPhase::Began, ends = phase >= TouchPhase::Ended;
    if (begins && !state.firstSimulatedFinger) state.firstSimulatedFinger = fingerId;
    if (state.firstSimulatedFinger == fingerId) {
        SendMousePosition(position);
        if (begins || ends) SendMouseButton(0, begins);
        if (ends) state.firstSimulatedFinger.reset();
    }
    Screen screen = GetScreen();
    SDL_Event event{};
    event.tfinger.type = begins ? SDL_FINGERDOWN : ends ? SDL_FINGERUP : SDL_FINGERMOTION;
    event.tfinger.windowID = GetWindowId();
    event.tfinger.fingerId = fingerId;
    event.tfinger.x = position.x / screen.width;
    event.tfinger.y = 1 - position.y / screen.height;
    state.simulatedEvents.push_back(event);
}

}  // namespace brawl::engine
