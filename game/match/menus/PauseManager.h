#pragma once
#include <functional>
#include <memory>

#include "game/Engine.h"

namespace brawl::engine {
class ActionSet;
class Gamepad;
class Menu;
}  // namespace brawl::engine

namespace brawl {

class CodeStateAnimation;
class OptionsButton;

/// Controls the pause menu and its panels.
class SCRIPT PauseManager : public Component {
public:
    SCRIPT static bool isPaused;
    /// True after a click or the Escape key, false after a gamepad has opened or controlled the menu.
    SCRIPT static bool usedKeyboard;

    Ref<Camera> cam;
    int blur = 3, standard = 0;  ///< strength of the camera's blur, during a pause and otherwise
    SCRIPT Ref<SceneObject> pauseMenu, optionsMenu, weaponSelection, mapSelection;
    Ref<CodeStateAnimation> weaponAnim, mapAnim, pauseAnim, optionsAnim;
    SCRIPT float sinceTransition = 0;  ///< real seconds since the focus changed
    /// Returns the player who may pause the game with this gamepad, or an empty pointer if nobody may. Without a
    /// gamepad, returns the player who uses the keyboard. If this function isn't set, every gamepad can pause the game.
    SCRIPT std::function<std::shared_ptr<engine::ActionSet>(std::shared_ptr<engine::Gamepad>)> findPausingPlayer;

    void Start() override;
    void Update() override;

    /// Opens the pause menu without stopping the game.
    SCRIPT void Pause();
    /// Opens the pause menu and stops the game. Online matches continue. For one second, only the player with the
    /// keyboard can use the menu. This method has no parameters because buttons in templates call it.
    SCRIPT void PauseGame();
    SCRIPT void Resume();
    /// Closes the open panel. If only the pause menu itself is open, this ends the pause.
    SCRIPT void CloseCurrentPanel();
    /// Closes the pause menu and all of its panels, and continues the game. Use this if the player leaves the match.
    SCRIPT void ClosePauseMenu();
    /// Hides the pause menu and all of its panels, but doesn't continue the game.
    SCRIPT void HidePanels();
    SCRIPT void Options();
    SCRIPT void BackToPause();
    SCRIPT void OpenWeaponSelect();
    SCRIPT void CloseWeaponSelect();
    /// Opens the panel in which players select maps. In an online match, only the host can open it.
    SCRIPT void OpenMapSelect();
    SCRIPT void CloseMapSelect();
    SCRIPT void AddOnMapSelectOpenAction(Callback<> action);
    SCRIPT void AddOnMapSelectCloseAction(Callback<> action);
    SCRIPT bool get_isMapOpen();
    /// Returns whether the options are open, and neither the weapons nor the maps.
    SCRIPT bool get_isInOptionsMenu();
    SCRIPT void GoToLevelEditor();
    SCRIPT void Restart();
    SCRIPT void Quit();

private:
    void CheckKeyboardInput();
    void CheckControllerInput();
    /// Closes the open panel, and returns to the previous one. Returns false if only the pause menu is open.
    bool GoBack();
    /// Returns the open menu, or an empty reference if it belongs to the pause menu. Other menus define their own
    /// action for "back".
    Ref<engine::Menu> GetOpenNonPauseMenu() const;
    void Show(const Ref<CodeStateAnimation>& panel, bool isShown);
    bool IsShown(const Ref<CodeStateAnimation>& panel);
    /// Selects a button on the panel if the player uses a gamepad.
    void FixShit(Ref<SceneObject> selectObject);
    Routine EndPause();
    Routine LowerSoundThen(std::function<void()> action);
    void LogFailureToPlayOnline();

    std::vector<Ref<OptionsButton>> mOptionButtons;
    CallbackList<> m_OnOpenMapSelectAction, m_OnCloseMapSelectAction;
};

}  // namespace brawl
