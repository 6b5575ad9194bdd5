#pragma once
#include <functional>
#include <memory>

#include "game/Engine.h"

namespace brawl::engine {
class Gamepad;
class Menu;
}  // namespace brawl::engine

namespace brawl {

class CodeStateAnimation;
class OptionsButton;

/// Controls the pause menu and its panels. A panel is hidden while "state1" of its animation is true. Its content is
/// inactive then.
class SCRIPT PauseManager : public Component {
public:
    SCRIPT static bool isPaused;
    /// True if the player used the keyboard or the mouse last, false for a controller.
    SCRIPT static bool usedKeyboard;

    Ref<Camera> cam;
    int blur = 3, standard = 0;  ///< the camera's blur during a pause, and otherwise
    SCRIPT Ref<SceneObject> pauseMenu, optionsMenu, weaponSelection, mapSelection;
    Ref<CodeStateAnimation> weaponAnim, mapAnim, pauseAnim, optionsAnim;
    SCRIPT bool isInOptionsMenu = false;
    SCRIPT float sinceTransition = 0;  ///< real seconds since the focus changed
    /// Returns whether the player with this controller may pause the game. If empty, everybody may.
    SCRIPT std::function<bool(std::shared_ptr<engine::Gamepad>)> mayPause;

    void Start() override;
    void Update() override;

    SCRIPT void Pause();
    /// Opens the pause menu and stops the game. An online match continues.
    SCRIPT void PauseGame();
    SCRIPT void Resume();
    /// Closes the panel that is open, or returns to the fight if it was the last one.
    SCRIPT void StepBack();
    /// Closes all panels immediately. Use this if the player doesn't return to the fight.
    SCRIPT void LeavePause();
    SCRIPT void Options();
    SCRIPT void BackToPause();
    SCRIPT void OpenWeaponSelect();
    SCRIPT void CloseWeaponSelect();
    /// Opens the selection of maps. In an online match, only the host may do this.
    SCRIPT void OpenMapSelect();
    SCRIPT void CloseMapSelect();
    SCRIPT void AddOnMapSelectOpenAction(Callback<> action);
    SCRIPT void AddOnMapSelectCloseAction(Callback<> action);
    SCRIPT bool get_isMapOpen();
    SCRIPT void GoToLevelEditor();
    SCRIPT void Restart();
    SCRIPT void Quit();

private:
    void CheckKeyboardInput();
    void CheckControllerInput();
    /// Closes the panel in front of the pause panel. Returns false if there is none.
    bool GoBack();
    /// Returns the open menu if it doesn't belong to the pause menu. Such a menu decides itself what "back" does.
    Ref<engine::Menu> FindOtherMenu() const;
    void Show(const Ref<CodeStateAnimation>& panel, bool isShown);
    bool IsShown(const Ref<CodeStateAnimation>& panel);
    void DeactivateIfHidden(const Ref<CodeStateAnimation>& panel);
    /// Selects a button on the panel if the player uses a controller.
    void FixShit(Ref<SceneObject> selectObject);
    Routine EndPause();
    Routine LowerSoundThen(std::function<void()> a);
    void CountFailureToPlayOnline();

    std::vector<Ref<OptionsButton>> mOptionButtons;
    CallbackList<> m_OnOpenMapSelectAction, m_OnCloseMapSelectAction;
};

}  // namespace brawl
