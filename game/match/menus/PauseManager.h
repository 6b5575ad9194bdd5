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

/// The pause menu with its panels. In state 1 of its animation a panel is hidden, and what it holds sleeps.
class SCRIPT PauseManager : public Component {
public:
    SCRIPT static bool isPaused;
    SCRIPT static bool usedKeyboard;  ///< or the pointer; otherwise a controller

    Ref<Camera> cam;
    int blur = 3, standard = 0;  ///< the camera's softness in a pause and in play
    SCRIPT Ref<SceneObject> pauseMenu, optionsMenu, weaponSelection, mapSelection;
    Ref<CodeStateAnimation> weaponAnim, mapAnim, pauseAnim, optionsAnim;
    SCRIPT bool isInOptionsMenu = false;
    SCRIPT float sinceTransition = 0;  ///< real seconds since the focus changed
    /// Whether the holder of a controller plays and may pause; empty: all may.
    SCRIPT std::function<bool(std::shared_ptr<engine::Gamepad>)> mayPause;

    void Start() override;
    void Update() override;

    SCRIPT void Pause();
    /// And stops the game behind the menu; one online goes on.
    SCRIPT void PauseGame();
    SCRIPT void Resume();
    /// Out of whatever is open, one step, and from the last one into the fight.
    SCRIPT void StepBack();
    /// At once, and whatever is open, for who doesn't go back into the fight.
    SCRIPT void LeavePause();
    SCRIPT void Options();
    SCRIPT void BackToPause();
    SCRIPT void OpenWeaponSelect();
    SCRIPT void CloseWeaponSelect();
    /// Online only the host chooses the maps.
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
    /// Closes the panel in front of the others; false when there is none but the pause panel.
    bool GoBack();
    /// The menu in front, if it is none of the pause's own: it has its own way back.
    Ref<engine::Menu> FindOther() const;
    void Show(const Ref<CodeStateAnimation>& panel, bool isShown);
    bool IsShown(const Ref<CodeStateAnimation>& panel);
    void LetHiddenSleep(const Ref<CodeStateAnimation>& panel);
    /// Gives a controller something to begin with.
    void FixShit(Ref<SceneObject> selectObject);
    Routine EndPause();
    Routine LowerSoundThen(std::function<void()> a);
    void CountFailureToPlayOnline();

    std::vector<Ref<OptionsButton>> mOptionButtons;
    CallbackList<> m_OnOpenMapSelectAction, m_OnCloseMapSelectAction;
};

}  // namespace brawl
