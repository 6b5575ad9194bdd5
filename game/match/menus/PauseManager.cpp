/*
 * Turns the Escape key and gamepad buttons into opening, stepping back through and closing the
 * pause menu. Each Update first notes which kind of device is in use, then checks the keyboard,
 * then the gamepads. A panel counts as shown while "state1" of its animation is false, so there is
 * no separate record of which panel is open. The static flags isPaused and usedKeyboard link the
 * steps: the first decides whether a press opens or closes, the second whether FixShit selects a
 * button. Time and blur are set apart from the panels, so each way out of the menu has to restore
 * both.
 */
#include "game/match/menus/PauseManager.h"

#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Menu.h"
#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Application.h"
#include "game/framework/lua/CSCallback.h"
#include "game/framework/util/TimeHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/match/menus/LoadingScreenManager.h"
#include "game/match/menus/MenuFocus.h"
#include "game/match/menus/OptionsButton.h"
#include "game/match/menus/SlidingPanel.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/presentation/motion/CodeStateAnimation.h"
#include "game/presentation/sound/MusicHandler.h"

namespace brawl {

using engine::EventSystem, engine::GamepadControl, engine::Input, engine::Key;

// Start resets neither flag, so their values carry over to the next PauseManager.
bool PauseManager::isPaused = false;
bool PauseManager::usedKeyboard = false;

void PauseManager::Start() {
    cam = Camera::get_main();
    weaponAnim = weaponSelection ? weaponSelection->GetComponent<CodeStateAnimation>() : nullptr;
    mapAnim = mapSelection ? mapSelection->GetComponent<CodeStateAnimation>() : nullptr;
    if (optionsMenu)
        optionsMenu->VisitComponentsInTree(true, [this](Component& component) {
            // The cast also accepts subclasses such as WindowButton and LanguageButton. Options()
            // goes through this list each time the panel opens.
            if (auto* button = dynamic_cast<OptionsButton*>(&component)) mOptionButtons.push_back(button);
            return false;
        });
}

void PauseManager::Update() {
    sinceTransition += Time::get_unscaledDeltaTime();
    if (Input::IsMouseHeld(0)) usedKeyboard = true;
    // Runs after the mouse check, so a gamepad wins if both are used in the same frame. A gamepad
    // that the menu currently ignores doesn't change the flag.
    for (const std::shared_ptr<engine::Gamepad>& pad : Input::get_gamepads())
        if (isPaused && pad->get_isUsed() && !engine::Menu::IsIgnoring(pad)) usedKeyboard = false;
    Ref<EventSystem> events = EventSystem::get_current();
    if (events && events->get_hasHandledBack()) return;  // the key press has just closed a chat or another menu
    CheckKeyboardInput();
    CheckControllerInput();
}

// --- Panels

bool PauseManager::IsShown(const Ref<CodeStateAnimation>& panel) { return panel && !panel->state1; }

void PauseManager::Show(const Ref<CodeStateAnimation>& panel, bool isShown) {
    if (panel) panel->GetComponent<SlidingPanel>()->Show(isShown);
}

void PauseManager::HidePanels() {
    for (const Ref<CodeStateAnimation>& panel : {pauseAnim, optionsAnim, weaponAnim, mapAnim}) Show(panel, false);
}

// Reads usedKeyboard, so callers must update that flag before they open a panel.
void PauseManager::FixShit(Ref<SceneObject> selectObject) {
    if (usedKeyboard || !selectObject) return;
    for (const Ref<SelectMe>& button : selectObject->GetComponentsInChildren<SelectMe>()) button->Select();
}

void PauseManager::Pause() {
    Show(pauseAnim, true);
    Show(optionsAnim, false);
    FixShit(pauseMenu);
    isPaused = true;
}

void PauseManager::PauseGame() {
    constexpr int kClick = 0;
    if (findPausingPlayer) engine::Menu::ReserveFor(findPausingPlayer(nullptr));
    if (Ref<MusicHandler> music = MusicHandler::get_Instance()) music->PlayerUISoundEffect(kClick);
    Pause();
    if (cam) cam->blur = blur;
    // An online match can't stop for one player, so only the menu and the blur appear there.
    if (!MatchmakingHandler::get_IsNetworkMatch()) TimeHandler::pauseTime = 0;
}

void PauseManager::Resume() {
    if (!isPaused || get_isInOptionsMenu()) return;
    Show(pauseAnim, false);
    Show(optionsAnim, false);
    StartRoutine(EndPause());
    // The game counts as resumed at once, but blur and stopped time last until EndPause has waited
    // 0.3 seconds.
    isPaused = false;
}

Routine PauseManager::EndPause() {
    // Real seconds, because game time may be stopped during the pause.
    co_await RealSeconds{0.3f};
    // The player may have paused again during the wait. Continuing here would restart time behind
    // the open menu.
    if (isPaused) co_return;
    if (cam) cam->blur = standard;
    TimeHandler::pauseTime = 1;
}

void PauseManager::Options() {
    // While another menu replaces the pause menu, the buttons of the pause menu stay visible for a moment.
    if (!isPaused || GetOpenNonPauseMenu()) return;
    // Repeated at every opening, because whether the buttons are locked depends on the current
    // match.
    for (const Ref<OptionsButton>& button : mOptionButtons) button->Init();
    Show(pauseAnim, false);
    Show(optionsAnim, true);
    FixShit(optionsMenu);
}

void PauseManager::BackToPause() {
    if (!isPaused) return;
    Show(optionsAnim, false);
    Show(pauseAnim, true);
    FixShit(pauseMenu);
}

// The options panel isn't hidden. If it is open underneath, closing the weapons returns to it.
void PauseManager::OpenWeaponSelect() {
    Show(weaponAnim, true);
    FixShit(weaponSelection);
}

void PauseManager::CloseWeaponSelect() { Show(weaponAnim, false); }

void PauseManager::OpenMapSelect() {
    // A client leaves here, so the callbacks for opening don't run either.
    if (!MultiplayerManager::IsHostOrOffline()) return;
    Show(mapAnim, true);
    FixShit(mapSelection);
    m_OnOpenMapSelectAction();
}

void PauseManager::CloseMapSelect() {
    Show(mapAnim, false);
    m_OnCloseMapSelectAction();
}

void PauseManager::AddOnMapSelectOpenAction(Callback<> action) { m_OnOpenMapSelectAction.Add(std::move(action)); }
void PauseManager::AddOnMapSelectCloseAction(Callback<> action) { m_OnCloseMapSelectAction.Add(std::move(action)); }

bool PauseManager::get_isMapOpen() { return IsShown(mapAnim); }

bool PauseManager::get_isInOptionsMenu() { return IsShown(optionsAnim) && !IsShown(weaponAnim) && !IsShown(mapAnim); }

// --- Leaving the menu

void PauseManager::ClosePauseMenu() {
    // Unlike Resume, this also works while the options are open, and it restores blur and time
    // without a delay.
    HidePanels();
    isPaused = false;
    if (cam) cam->blur = standard;
    TimeHandler::pauseTime = 1;
}

void PauseManager::GoToLevelEditor() {
    if (!isPaused && !GameManager::stillInMenu) return;
    ClosePauseMenu();
    if (MatchmakingHandler::get_IsNetworkMatch()) MatchmakingHandler::get_Instance()->Disconnect(false);
    StartRoutine(LowerSoundThen([this] {
        ClosePauseMenu();  // another player may have paused the game while the sound faded out
        CSCallback::CallIfDefined("OnLeaveMatch");
        Scene::Load("LevelEditor");
    }));
}

// Tries the fade once per frame until it reports that it is finished. Without music, the action
// runs immediately. The action is passed by value so that the coroutine keeps its own copy while
// it waits.
Routine PauseManager::LowerSoundThen(std::function<void()> action) {
    Ref<MusicHandler> music = MusicHandler::get_Instance();
    while (music && !music->FadeOutVolume()) co_await NextFrame{};
    action();
}

void PauseManager::Restart() {
    if (!isPaused) return;
    ClosePauseMenu();
    GameManager::get_Instance()->RestartGame();
}

void PauseManager::LogFailureToPlayOnline() {
    if (MatchmakingHandler::get_HasTriedJoiningOnline() && !MatchmakingHandler::HasSuccededJoining)
        engine::Log::Info("NeverGotToPlayOnline: Success = 0, Error = {}",
                          LoadingScreenManager::GetMostFrequentError());
}

void PauseManager::Quit() {
    if (!isPaused) return;
    LogFailureToPlayOnline();
    engine::Application::Quit();
}

// --- Keys and buttons

void PauseManager::CloseCurrentPanel() {
    if (Ref<engine::Menu> other = GetOpenNonPauseMenu())
        other->onBack.Invoke();
    else if (!GoBack())
        Resume();
}

// Closes one level per call, and checks maps and weapons first because they can lie above the
// options. With the weapons open over the options, the first Escape closes the weapons, the second
// returns to the pause menu and the third resumes the game.
bool PauseManager::GoBack() {
    if (IsShown(mapAnim))
        CloseMapSelect();
    else if (IsShown(weaponAnim))
        CloseWeaponSelect();
    else if (get_isInOptionsMenu())
        BackToPause();
    else
        return false;
    return true;
}

Ref<engine::Menu> PauseManager::GetOpenNonPauseMenu() const {
    Ref<engine::Menu> open = engine::Menu::get_current();
    // The Menu component of a panel is on the same object as its animation, so comparing the
    // objects is enough.
    for (const Ref<CodeStateAnimation>& own : {pauseAnim, optionsAnim, weaponAnim, mapAnim})
        if (open && own && own->get_object() == open->get_object()) return nullptr;
    return open;
}

void PauseManager::CheckKeyboardInput() {
    if (EventSystem::get_isDebuggerOpen() || !Input::WasPressed(Key::Escape) || engine::Menu::IsIgnoring(nullptr))
        return;
    // Set before GoBack, so that FixShit doesn't select a button for a keyboard player.
    usedKeyboard = true;
    if (GoBack()) {
        EventSystem::get_current()->set_selected(nullptr);
    } else if (isPaused) {
        Resume();
    } else {
        PauseGame();
    }
}

/// Opens the pause menu or goes back if a player presses the corresponding gamepad button. Only one button press per
/// frame counts, because a second player's press would undo the first.
void PauseManager::CheckControllerInput() {
    // The keyboard check has already handled this frame. A gamepad press could otherwise close the
    // menu that Escape has just opened.
    if (Input::WasPressed(Key::Escape)) return;
    // In other menus, only the player who has opened the menu can go back. The others can open the pause menu.
    Ref<engine::Menu> other = GetOpenNonPauseMenu();
    for (const std::shared_ptr<engine::Gamepad>& pad : Input::get_gamepads()) {
        bool menu = pad->Get(GamepadControl::Menu).get_wasPressed();
        bool back = menu || pad->Get(GamepadControl::RightFace).get_wasPressed();
        if (!back || engine::Menu::IsIgnoring(pad)) continue;
        // During the game, only the Menu button counts, and only from a gamepad whose player may
        // pause. "continue" still gives the other gamepads a chance.
        if (!isPaused && (!menu || (findPausingPlayer && !findPausingPlayer(pad)))) continue;
        // Must precede PauseGame and CloseCurrentPanel, so that the panel they show gets a
        // selected button.
        usedKeyboard = false;
        if (!isPaused && !(other && other->UsesGamepad(pad))) {
            PauseGame();
            // PauseGame has just reserved the menu for the keyboard player, so the reservation for
            // this gamepad's player has to follow it.
            if (findPausingPlayer) engine::Menu::ReserveFor(findPausingPlayer(pad));
            return;
        }
        // The event system plays the sound of a closing menu only for Escape and the right face button.
        if (menu && !EventSystem::get_isDebuggerOpen()) EventSystem::get_current()->onBack.Invoke();
        return CloseCurrentPanel();
    }
}

}  // namespace brawl
